/*
 * Scrolls a long list with few row objects: rows that leave at one end are put in again at the
 * other and filled anew. BetterListDragView turns drags, wheel notches and reveals into distances
 * and passes them to Drag(), which moves the CellScroll, reorders the rows, places the object and
 * sends "UpdateItems". The page is expected to answer with FillRows(), which relies on the order
 * that RecycleRows() has just made: child i shows entry index - 1 + i.
 */
#include "game/ui/widgets/RecycledList.h"

#include "game/garage/CameraRotate.h"
#include "platform/input/Input.h"
#include "platform/scene/Time.h"
#include "platform/ui/UICamera.h"

static const Register<BetterList> registerList;
static const Register<BetterListLayout> registerLayout;
static const Register<BetterListDragView> registerView;

void ScrolledRows::TakeFocusFrom(const Object& row) {
    if (row.Holds(UICamera::Selected())) UICamera::Select(nullptr);
}

void BetterList::Describe(Description<BetterList>& list) {
    using L = BetterList;
    list.Fields<&L::count, &L::rowsCount, &L::cellSize, &L::row, &L::UpdateItemsTarget>();
}

void BetterList::OnCreate() {
    MakeRows();
    // Places the rows without sending "UpdateItems", as Update() would.
    RecycleRows();
}

void BetterList::MakeRows() {
    // For 8 visible rows there are 10 children. Surplus ones are kept when the number falls. A
    // template that can't be spawned has to end the loop, as the count would never rise.
    while (!row.empty() && int(object.Children().size()) < rowsCount + 2)
        if (!Object::Spawn(row, &object)) break;
}

void BetterList::SetRowsCount(int rows) {
    // BetterListLayout calls this in each late frame, so an unchanged number must cost nothing.
    if (std::exchange(rowsCount, rows) == rows) return;
    MakeRows();
    Drag(0);
}

void BetterList::DoFilling(int totalItems) {
    count = totalItems;
    Drag(0);
}

void BetterList::SelectFirst() const {
    if (count > 0 && !UICamera::Selected()) UICamera::Select(object.Children()[1]); // one waits above it
}

void BetterList::SelectEntry(int entry) {
    if (entry < 0 || entry >= count || UICamera::Selected()) return;
    CellScroll::Reveal(entry);
    // Jumps there at once, whereas the other Reveal() leaves the offset to be covered softly.
    // Update() has to come before the row is picked: with index 40, entry 43 is then child 4.
    offset = 0;
    Update();
    UICamera::Select(object.Children()[std::size_t(entry - index + 1)]);
}

void BetterList::Drag(float distance) {
    Move(distance);
    Update();
}

float BetterList::Reveal(const Object& inRow) {
    const auto& rows = object.Children();
    const auto row = std::ranges::find_if(rows, [&](const Object* one) { return one->Holds(&inRow); });
    if (row == rows.end()) return -offset;
    // The reverse of the order above: with index 40, child 3 shows entry 42.
    CellScroll::Reveal(index - 1 + int(row - rows.begin()));
    Update();
    return -offset;
}

void BetterList::Update() {
    RecycleRows();
    const Vector3 place = object.LocalPosition();
    object.SetLocalPosition({place.x, offset, place.z});
    if (UpdateItemsTarget) UpdateItemsTarget->Send("UpdateItems", index, Object::Receiver::Required);
}

/// Those that have left at one end come in at the other. So the rest keep their entries, and with them the focus and
/// the player's finger.
void BetterList::RecycleRows() {
    const int rows = int(object.Children().size());
    // From index 20 to 22 the first two rows go to the end and the others keep their entries.
    // After a jump of 500 each row is moved just once.
    const int moved = index - std::exchange(arrangedIndex, index);
    for (int i = 0; i < std::min(std::abs(moved), rows); ++i) {
        Object& recycled = moved > 0 ? *object.Children().front() : *object.Children().back();
        TakeFocusFrom(recycled);
        recycled.SetChildIndex(moved > 0 ? rows - 1 : 0);
    }
    // With cells of 80 the children lie at 40, -40, -120 and so on, so the first one waits above
    // the object's origin.
    for (int i = 0; i < rows; ++i)
        if (UIArea* area = object.Children()[std::size_t(i)]->Get<UIArea>())
            area->offset.y = (0.5f - float(i)) * cellSize;
}

/// To the same button of another row, or to the row itself. Who has just answered there, so that the button is gone, goes
/// on with who takes that place.
static void PassFocus(const Object& from, Object& to) {
    const Object& focus = *UICamera::Selected();
    // Looks for the same path below the other row; the + 1 skips the separator. The row itself is
    // handled apart, because nothing follows its path and substr() would throw.
    Object* const next = &focus == &from ? &to : to.FindChild(focus.Path().substr(from.Path().size() + 1));
    if (!next || !next->IsActive()) return;
    UICamera::PassSelection(focus, *next);
    if (UICamera* const view = UICamera::Of(to)) view->object.Send("OnReveal", next); // it may lie beyond the edge now
}

void BetterList::FillRows(const std::function<void(Object& row, int entry)>& fill,
                          const std::function<std::string(int entry)>& nameOf) {
    const auto& rows = object.Children();
    const Object* const focus = UICamera::ShowsFocus() ? UICamera::Selected() : nullptr;
    const auto before = std::ranges::find_if(rows, [focus](const Object* row) { return row->Holds(focus); });
    // Read before the loop overwrites the names. If the focus is on the entry "b" in child 3 and a
    // new entry comes in above, "b" turns up in child 4 and the focus goes there.
    const std::string chosen = before == rows.end() ? "" : names[*before];
    Object* now = nullptr;
    // At the top of the list this is -1, so the row that waits above is hidden.
    int entry = index - 1;
    for (Object* shown : rows) {
        const bool exists = entry >= 0 && entry < count;
        shown->SetActive(exists);
        if (exists) fill(*shown, entry);
        names[shown] = exists && nameOf ? nameOf(entry) : "";
        if (!chosen.empty() && names[shown] == chosen) now = shown;
        ++entry;
    }
    // Filling may have moved the focus, so it is asked for again.
    if (now && now != *before && (*before)->Holds(UICamera::Selected())) PassFocus(**before, *now);
}

void BetterListLayout::OnLateFrame() {
    BetterList& list = *object.Get<BetterList>();
    const UIArea* const window = object.GetInParents<UIArea>();
    const float height = window ? window->Box().Size().y : 0;
    // Rounded to the nearest: a window of 730 with cells of 80 gets 9 rows, one of 770 gets 10.
    // Without a height the number stays as it is.
    if (height > 0 && list.cellSize > 0) list.SetRowsCount(std::max(int(std::lround(height / list.cellSize)), 1));
}

// ---- Scrolling ----

void BetterListDragView::Describe(Description<BetterListDragView>& view) {
    using V = BetterListDragView;
    view.Base<UITouch>();
    view.Fields<&V::list>();
    view.Messages<&V::OnPress, &V::OnTouch, &V::OnDrag, &V::OnDragEnd, &V::OnScroll, &V::OnReveal>();
}

void BetterListDragView::OnTouch() {
    constexpr float slow = 100; // screen units a second
    if (std::abs(speed) > slow) UICamera::TakeTouch();
    way = speed = 0;
}

void BetterListDragView::OnPress(bool down) {
    isHeld = down;
    CameraRotate::HoldStill(0.2f);
}

void BetterListDragView::OnDrag(Vector2 moved) {
    if (!list) return;
    isHeld = true;
    way = 0;
    // The list moves at once; this sum only serves OnFrame() to measure the speed, and several
    // drags in one frame add up.
    dragged += moved.y;
    list->Drag(moved.y);
    CameraRotate::HoldStill(0.1f);
}

void BetterListDragView::FollowPageKeys() {
    constexpr float page = 5; // notches
    if (Input::Take(Key::PageUp)) OnScroll(page);
    if (Input::Take(Key::PageDown)) OnScroll(-page);
}

void BetterListDragView::OnScroll(float notches) {
    if (!list) return;
    // Drag() counts upwards, hence the minus. Notches add to what is still to go, while OnReveal()
    // replaces it, since its distance is measured from the present place.
    way -= notches * list->NotchLength();
    speed = 0;
}

void BetterListDragView::OnReveal(Object* item) {
    if (!list || !item) return;
    way = list->Reveal(*item);
    speed = 0;
}

void BetterListDragView::OnFrame() {
    const float seconds = Time::RealDelta();
    if (!list || seconds <= 0) return;
    if (isHeld) {
        // Half old, half new: a steady 1000 units a second is measured as 500, then 750. A finger
        // that rests before it lets go brings the speed down again, so no flick follows.
        speed = Lerp(speed, std::exchange(dragged, 0.0f) / seconds, 0.5f);
        return;
    }
    // The last half unit goes in one step, so that the motion ends. The limit of 1 keeps a long
    // frame from overshooting.
    const float step = std::abs(way) < 0.5f ? way : way * std::min(seconds * 14, 1.0f);
    const float distance = step + speed * seconds;
    way -= step;
    // The lower limit of 0 keeps a long frame from turning the flick round.
    speed = std::abs(speed) < 5 ? 0 : speed * std::max(1 - 3 * seconds, 0.0f);
    if (distance != 0) list->Drag(distance);
}
