#pragma once

#include "game/ui/widgets/CellScroll.h"
#include "platform/ui/UIWidget.h"

/// Rows that a BetterListDragView moves. Lengths are screen units.
class ScrolledRows : public Component {
public:
    virtual void Drag(float distance) = 0;         // upwards
    virtual float Reveal(const Object& inRow) = 0; // returns how far to go on softly until it is seen whole
    virtual float NotchLength() const = 0;         // of the wheel

protected:
    static void TakeFocusFrom(const Object& row); // which will show something else
};

/// Shows thousands of entries with a handful of rows. Its object's children are the rows: two more than are seen at
/// once, for one waits above and one below. The page that owns the list fills them whenever the list has moved:
///
///     void Replays::UpdateItems(int) {
///         list->FillRows([this](Object& row, int entry) { row.Get<ReplayRow>()->Show(replays[entry]); });
///     }
///
/// and calls DoFilling() when its entries have changed. The template "ui/LongList" is a list with all that belongs to
/// it.
class BetterList final : public ScrolledRows, public CellScroll {
public:
    std::string row;               // the template that its rows are made from
    Ref<Object> UpdateItemsTarget; // the page: hears "UpdateItems" with the index of the first entry that is seen

    void DoFilling(int totalItems);
    void SetRowsCount(int rows);
    void SelectFirst() const;    // of those that are seen, unless the keys' focus is somewhere already
    void SelectEntry(int entry); // which is seen then; likewise

    /// Rows without an entry are hidden. Where others may come before an entry while the player looks, `nameOf` tells them
    /// apart, so that the focus of the keys goes along with it.
    void FillRows(const std::function<void(Object& row, int entry)>& fill,
                  const std::function<std::string(int entry)>& nameOf = {});

    void Drag(float distance) override;
    float Reveal(const Object& inRow) override;
    float NotchLength() const override { return 1.5f * cellSize; }

    static void Describe(Description<BetterList>& list);
    void OnCreate() override;

private:
    void MakeRows();
    void Update();
    void RecycleRows();

    int arrangedIndex = 0;
    std::map<const Object*, std::string> names; // of what the rows show
};

/// Beside a BetterList: gives it as many rows as its window has room for, so that upright screens show more.
class BetterListLayout final : public Component {
public:
    static void Describe(Description<BetterListLayout>&) {}
    void OnLateFrame() override;
};

/// Lets the player scroll a list that the UICamera on the same object shows: by dragging, with the wheel, and by moving
/// the focus.
class BetterListDragView final : public UITouch {
public:
    Ref<ScrolledRows> list;

    BetterListDragView() { takesFocus = false; }
    void FollowPageKeys(); // in each frame, where they are free to move the list

    static void Describe(Description<BetterListDragView>& view);

    // Messages of the UICamera
    void OnPress(bool down);
    void OnTouch();
    void OnDrag(Vector2 moved);
    void OnDragEnd() { isHeld = false; }
    void OnScroll(float notches);
    void OnReveal(Object* item);

    void OnFrame() override;
    void OnDisable() override { isHeld = false; } // whatever the finger does

private:
    float way = 0;   // still to go, softly
    float speed = 0; // of a flick that goes on, in screen units a second
    float dragged = 0;
    bool isHeld = false;
};
