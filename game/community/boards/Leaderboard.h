#pragma once

#include "platform/scene/Only.h"

/// The list of the best. The older one shows cones only.
class LeaderBoardView : public Component {
public:
    static inline Only<LeaderBoardView> instance;

    void HideRows(bool /*hide*/) {}
};

class LeaderBoardView2 : public Component {
public:
    static inline bool Visible = false;
};
