#pragma once

#include "platform/scene/Event.h"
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

/// Buttons of which one is chosen: its plate is white. The page that they stand on hears which:
///
///     kinds->onIndexChanged.Listen(*this, &CreateRoomPage::Show); // in OnCreate, so as to hear of the first, too
class TabButtonsGroup final : public Component {
public:
    int StartIndex = 0;
    Event<int> onIndexChanged;

    int Index() const { return index; }
    void SetIndex(int newIndex);
    void ChooseTab(); // the button that tells this

    static void Describe(Description<TabButtonsGroup>& tabs);
    void OnStart() override;

private:
    int index = -1;
};

int PressedAmong(const Object& buttons); // the index of the one whose message this is
