#pragma once

#include "platform/base/Describe.h"

/// For requests whose answer says only whether it worked.
struct Done {
    std::string error;

    static void Describe(Description<Done>& reply) { reply.Fields<&Done::error>(); }
};
