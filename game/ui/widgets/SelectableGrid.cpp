/*
 * Keeps one item of a grid chosen and brings it into view. Choices go through Select(), which
 * tells the new item, the listeners and the old item, and passes the focus on. In each frame the
 * item nearest to the middle is chosen, so dragging chooses too, unless doScroll is set or
 * pcStyleScroll holds the choice; Follow() then moves the view or the grid. Indexes, also the
 * stored one, refer to SortedChilds, which is filled on enabling, so CalculatedSorted() has to run
 * again when items are added later.
 */
#include "game/ui/widgets/SelectableGrid.h"

#include "platform/base/Debug.h"
#include "platform/device/Preferences.h"
#include "platform/input/Input.h"
#include "platform/render/Camera.h"
#include "platform/ui/UICamera.h"
#include "platform/ui/UIDraggableCamera.h"
#include "platform/ui/UIGrid.h"
#include "platform/ui/UITween.h"

static const Register<UIGridSelected> registerGrid;
static const Register<UserDataCallBack> registerRelay;

void UIGridSelected::Describe(Description<UIGridSelected>& grid) {
    using G = UIGridSelected;
    grid.Fields<&G::nodesParent, &G::sortType, &G::alighn, &G::forwardOnSelect, &G::scrollStrength,
                &G::pcStyleScroll>();
    grid.Fields<&G::name, &G::saveSelected, &G::readSelected, &G::firstTimeSelected, &G::freez, &G::unfreezOnEnable>();
    grid.Messages<&G::OnUserDataChanged, &G::OnArrow, &G::OnScroll, &G::GoNext, &G::GoBack>();
}

void UIGridSelected::OnEnable() {
    // Follow() moves either the grid itself or the camera that looks at the items, so one of them
    // has to be here.
    if (!object.Get<UIGrid>() && !object.Get<UICamera>() && !object.Get<Camera>()) {
        Debug::LogError("no UIGrid for UIGridSelected on ", object.Path());
        return SetEnabled(false);
    }
    // Has to come before OnUserDataChanged(), which finds the stored item by its index in this
    // order.
    CalculatedSorted();
    if (unfreezOnEnable) freez = false;
    OnUserDataChanged();
}

void UIGridSelected::OnUserDataChanged() {
    for (const Ref<Object>& item : SortedChilds)
        if (item && item.Get() != Selected()) item->Send("OnUnSelectItem");
    if (readSelected) Restore();
}

// ---- Items ----

void UIGridSelected::CalculatedSorted() {
    SortedChilds.assign(Container().Children().begin(), Container().Children().end());
    // Items with the same x keep the order of the children, as all do with another sortType.
    if (sortType == SortType::x)
        std::ranges::stable_sort(SortedChilds, {}, [](const Ref<Object>& item) { return item->Position().x; });
}

UIGridSelected* UIGridSelected::Of(const Object& item) {
    for (UIGridSelected* grid : Object::FindAll<UIGridSelected>())
        if (grid->GetSelectedIndex(&item) >= 0) return grid;
    return nullptr;
}

int UIGridSelected::GetSelectedIndex(const Object* item) const {
    const auto found = std::ranges::find(SortedChilds, item, &Ref<Object>::Get);
    // A Ref that holds nothing would match a null item, so the item is checked as well.
    return item && found != SortedChilds.end() ? int(found - SortedChilds.begin()) : -1;
}

/// Where the row has its middle: a grid is moved so that the chosen item lies where the grid itself began.
static Vector3 Middle(const Object& host) {
    return host.Get<UIGrid>() && host.Parent() ? host.Parent()->Position() : host.Position();
}

Object* UIGridSelected::getNearest() const {
    const Vector3 middle = Middle(object);
    Object* nearest = nullptr;
    for (const Ref<Object>& item : SortedChilds) {
        // Hidden items don't count; if there are no others, the result is null. At equal distance
        // the earlier one stays.
        if (!item || !item->IsActiveItself()) continue;
        if (!nearest || Distance(item->Position(), middle) < Distance(nearest->Position(), middle))
            nearest = item.Get();
    }
    return nearest;
}

void UIGridSelected::Clear() {
    // A copy, because destroying items may change the list of children.
    const std::vector<Object*> items = Container().Children();
    for (Object* item : items) item->Destroy();
    SortedChilds.clear();
}

// ---- Choosing ----

void UIGridSelected::Select(Object* item) {
    // A frozen grid still accepts its first choice.
    if (freez && oldSelected) return;
    // Set before the next check, so that choosing the same item again scrolls back to it.
    doScroll = item != nullptr;
    if (item == oldSelected.Get()) return;
    selected = item;
    // Stored before anybody is told, so a listener that selects the same item again ends at the
    // check above.
    const Ref<Object> before = std::exchange(oldSelected, item);
    if (item) Tell(item);
    if (before) before->Send("OnUnSelectItem");
    if (selected && before) UICamera::PassSelection(*before, *selected);
}

void UIGridSelected::Tell(Object* item) {
    // What is stored is a place in the order, not the item. Restore() reads the same key.
    if (const int index = GetSelectedIndex(item); saveSelected && index >= 0)
        Preferences::Set(name + "_selected", index);
    // A hidden item isn't told, but the listeners are.
    if (item->IsActiveItself()) item->Send("OnSelectItem");
    for (const Ref<Object>& listener : forwardOnSelect)
        if (listener) listener->Send("OnSelectItem", item);
}

// Climbs from a part, such as a button in an item, to the item itself. The result is null when no
// item holds it.
Object* UIGridSelected::ItemWith(Object* part) const {
    while (part && GetSelectedIndex(part) < 0) part = part->Parent();
    return part;
}

void UIGridSelected::OnArrow(Object* focus) {
    Object* const item = ItemWith(focus);
    if (!item) return;
    // Focus that enters the grid from outside goes to the item already chosen, instead of choosing
    // the one the arrow happened to reach.
    const bool comesFromElsewhere = selected && !ItemWith(UICamera::Selected());
    if (!comesFromElsewhere || item != focus) return Select(item); // else he would be inside one that isn't chosen
    CallLater(0, [this, from = Ref(focus)] {                       // when it has the focus
        doScroll = true;                                           // the chosen one may lie beyond the edge
        if (from && selected) UICamera::PassSelection(*from, *selected);
    });
}

void UIGridSelected::ForceSelected(Object* item) {
    const bool wasFrozen = std::exchange(freez, false);
    // With oldSelected empty, Select() neither stops at the freeze nor at an unchanged item, so
    // the same one is told again. It then knows no earlier item, which is why the focus is passed
    // on here.
    const Ref<Object> before = std::exchange(oldSelected, nullptr);
    Select(item);
    if (selected && before) UICamera::PassSelection(*before, *selected);
    doScroll = true;
    freez = wasFrozen;
}

void UIGridSelected::Restore() {
    const int index = Preferences::Get(name + "_selected", firstTimeSelected);
    // An index beyond the end, as when there are fewer items than before, restores nothing.
    if (index < 0 || index >= int(SortedChilds.size())) return;
    if (Object* item = SortedChilds[std::size_t(index)].Get()) ForceSelected(item);
}

void UIGridSelected::Step(int by, bool loop) {
    const int count = int(SortedChilds.size());
    if (count == 0) return;
    // Without a choice the index is -1, so a step forward gives the first item. With 5 items, a
    // step on from index 4 gives 0 in a loop and stays at 4 otherwise.
    const int index = GetSelectedIndex(Selected()) + by;
    const int wanted = index >= count ? (loop ? 0 : count - 1) : index < 0 ? (loop ? count - 1 : 0) : index;
    Select(SortedChilds[std::size_t(wanted)].Get());
}

void UIGridSelected::FollowKeys() {
    const bool toLeft = Input::TakeAny({Key::A, Key::LeftArrow, Key::JoystickButton13});
    const bool toRight = Input::TakeAny({Key::D, Key::RightArrow, Key::JoystickButton14});
    // Left steps back where one reads from left to right, and forward where one reads from right
    // to left. If both are pressed, left counts.
    if (toLeft || toRight) Step(toLeft == UIArea::rightToLeft ? 1 : -1, false);
}

// ---- Moving ----

void UIGridSelected::OnFrame() {
    const bool staysChosen = pcStyleScroll && selected; // wherever it is in the view
    if (!doScroll && !staysChosen) Select(getNearest());
    if (selected) Follow();
}

void UIGridSelected::Follow() {
    if (!selected->IsActiveItself()) return Select(getNearest());
    UIDraggableCamera* const view = object.Get<UIDraggableCamera>();
    // While the view is moving by itself or by hand, the spring would pull against it. With
    // doScroll off, the next frames choose by nearness again, unless pcStyleScroll keeps the
    // choice.
    if (view && view->IsMoving()) {
        if (UISpringPosition* spring = object.Get<UISpringPosition>()) spring->SetEnabled(false);
        doScroll = false;
        return;
    }
    const Vector3 place = selected->Position(), eye = object.Position();
    if (object.Get<UIGrid>()) {
        // The grid goes the opposite way: an item at x 300 in a grid scaled by 0.5 needs the grid
        // at -150 to lie at the parent's origin, from which Middle() measures.
        const Vector3 local = selected->LocalPosition(), &scale = object.LocalScale();
        SpringTo({-local.x * scale.x, -local.y * scale.y, -local.z * scale.z}, false);
    } else if (!pcStyleScroll) {
        if (view) view->StayHere();
        // Here the camera goes to the item. A vertical row keeps the camera's x, a horizontal one
        // its y.
        SpringTo({alighn == Alighnment::Vertical ? eye.x : place.x, alighn == Alighnment::Horizental ? eye.y : place.y,
                  eye.z},
                 true);
    } else if (view && doScroll) {
        view->OnReveal(selected.Get());
        doScroll = false;
    }
    // Until the chosen item is the nearest, OnFrame() must not choose by nearness, or it would
    // undo the choice on the way there. From here on both agree.
    if (getNearest() == selected.Get()) doScroll = false;
}

void UIGridSelected::SpringTo(const Vector3& target, bool inWorld) {
    UISpringPosition& spring = object.GetOrAdd<UISpringPosition>();
    spring.target = target;
    spring.strength = scrollStrength;
    spring.worldSpace = inWorld;
    // Follow() may have switched the spring off, so it is switched on each time.
    spring.SetEnabled(true);
}
