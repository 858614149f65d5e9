#pragma once

#include "platform/base/Describe.h"

/// For requests whose answer says only whether it worked.
struct Done {
    std::string error;

    static void Describe(Description<Done>& reply) { reply.Fields<&Done::error>(); }
};

/// The same, with words for the player.
struct Told {
    std::string message, error;

    static void Describe(Description<Told>& reply) { reply.Fields<&Told::message, &Told::error>(); }
};
struct ToldInCapitals {
    std::string Message, Error;

    static void Describe(Description<ToldInCapitals>& reply) {
        reply.Fields<&ToldInCapitals::Message, &ToldInCapitals::Error>();
    }
};
