#pragma once

#include "game/ui/widgets/ButtonBehaviours.h"
#include "game/ui/widgets/SelectableGrid.h"

/// Chooses an item of a grid when it is clicked. It sits on the item itself, or on a mark that stands for it.
class PaggingButtonClick final : public Component {
public:
    Ref<Object> targetObject; // the item; its own object when none
    Ref<UIGridSelected> grid; // the one that it is an item of when none

    void OnClick();
    void OnHover(bool on); // shows what the item is called, where there is a "Name" below it
    void Select() { ShowIconDown(object, true); }
    void DeSelect() { ShowIconDown(object, false); }

    static void Describe(Description<PaggingButtonClick>& button);
};

/// Marks for the items of a grid whose "forwardOnSelect" names this object. Items without a mark share the first one.
class Paging : public Component {
public:
    std::vector<Ref<PaggingButtonClick>> buttons;

    void OnSelectItem(Object* item);

    static void Describe(Description<Paging>& marks);
};

/// Makes these marks itself, in a row.
class UIGridPaging final : public Paging {
public:
    Ref<UIGridSelected> target;
    std::string page_icon; // the template of a mark
    Vector2 offset{40, 0}; // from one to the next, in the direction of reading

    void BuildPages();

    static void Describe(Description<UIGridPaging>& row);
    void OnLateFrame() override;

private:
    std::optional<Vector3> firstPosition;
};
