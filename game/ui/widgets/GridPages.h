#pragma once

#include "game/core/text/Translations.h"
#include "game/ui/widgets/SelectableGrid.h"

/// Chooses an item of a grid when it is clicked. It sits on the item itself, or on a mark that stands for it.
class PaggingButtonClick final : public Component {
public:
    Ref<Object> targetObject; // the item; its own object when none
    Ref<UIGridSelected> grid; // the one that it is an item of when none

    void OnClick();
    void Select() { Mark(true); }
    void DeSelect() { Mark(false); }

    static void Describe(Description<PaggingButtonClick>& button);

private:
    void Mark(bool chosen); // "icon_d" below it in place of "icon"
};

/// Marks that were placed by hand, one for each item of a grid whose "forwardOnSelect" names this object. Items without
/// a mark share the first one.
class Paging final : public Component {
public:
    std::vector<Ref<PaggingButtonClick>> buttons;

    void OnSelectItem(Object* item);

    static void Describe(Description<Paging>& marks);
};

/// The title of a grid's item, for the mark that stands for it.
class PageInfo final : public Component {
public:
    TextKey title;

    static void Describe(Description<PageInfo>& info) { info.Fields<&PageInfo::title>(); }
};

/// A row of marks, one for each item of a grid, which shows the chosen one.
class UIGridPaging final : public Component {
public:
    Ref<UIGridSelected> target;
    std::string page_icon, page_selected;               // templates: for an item, and for the chosen one
    std::string page_icon_locked, page_selected_locked; // the same for a car that the player doesn't have yet
    Vector2 offset{40, 0};                              // from one to the next

    void BuildPages();

    static void Describe(Description<UIGridPaging>& row);
    void OnEnable() override { shownTarget = nullptr; }
    void OnLateFrame() override;

private:
    struct Page {
        Ref<Object> icon, selected;
    };
    Vector2 Step() const; // in the direction of reading
    Object* Add(const std::string& icon, int index, bool isLocked);

    std::vector<Page> pages;
    Ref<UIGridSelected> shownTarget;
    std::optional<Vector3> firstPosition;
};
