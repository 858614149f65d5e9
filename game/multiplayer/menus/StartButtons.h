#pragma once

#include "platform/scene/Component.h"

/// Leads from the garage to other players. There is no server for rooms yet, so it only says that it can't.
class OnlineStartMultiPlayer : public Component {
public:
    void OnClick();

    static void Describe(Description<OnlineStartMultiPlayer>& button);
};
