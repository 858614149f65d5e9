#pragma once

#include "platform/scene/Object.h"

/// One of several pages, as a button. That of the open one is white.
class Tab final : public Component {
public:
    bool activateOnStart = false;             // whenever it is enabled
    std::vector<Ref<Object>> activateObjects; // the page

    void OnClick();
    void Show(bool open);

    static void Describe(Description<Tab>& tab);
    void OnEnable() override;
};

/// Stands above its tabs and opens the page of the chosen one.
class TabSelect final : public Component {
public:
    Ref<Tab> chosen;

    void Activate(Tab* newOne);

    static void Describe(Description<TabSelect>& tabs);
};
