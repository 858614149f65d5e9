#include "game/ui/widgets/GridPages.h"

#include "game/core/scene/SceneSearch.h"
#include "game/garage/CarInformations.h"
#include "platform/ui/UILabel.h"

static const Register<PaggingButtonClick> registerButton;
static const Register<Paging> registerPaging;
static const Register<PageInfo> registerInfo;
static const Register<UIGridPaging> registerPages;

void PaggingButtonClick::Describe(Description<PaggingButtonClick>& button) {
    using B = PaggingButtonClick;
    button.Fields<&B::targetObject, &B::grid>();
    button.Messages<&B::OnClick, &B::Select, &B::DeSelect>();
}

void PaggingButtonClick::OnClick() {
    Object* const item = targetObject ? targetObject.Get() : &object;
    UIGridSelected* const chosenIn = grid ? grid.Get() : UIGridSelected::Of(*item);
    if (!chosenIn || chosenIn->Selected() == item) return;
    if (Object* before = chosenIn->Selected()) before->Send("OnUnSelectItem");
    chosenIn->ForceSelected(item);
}

void PaggingButtonClick::Mark(bool chosen) {
    EnableChildrenByName(object, !chosen, "icon");
    EnableChildrenByName(object, chosen, "icon_d");
}

void Paging::Describe(Description<Paging>& marks) {
    marks.Fields<&Paging::buttons>();
    marks.Messages<&Paging::OnSelectItem>();
}

void Paging::OnSelectItem(Object* item) {
    const UIGridSelected* const grid = item ? UIGridSelected::Of(*item) : nullptr;
    const int index = grid ? grid->GetSelectedIndex(item) : 0;
    const std::size_t chosen = index >= 0 && index < int(buttons.size()) ? std::size_t(index) : 0;
    for (std::size_t i = 0; i < buttons.size(); ++i)
        if (buttons[i]) i == chosen ? buttons[i]->Select() : buttons[i]->DeSelect();
}

void UIGridPaging::Describe(Description<UIGridPaging>& row) {
    using R = UIGridPaging;
    row.Fields<&R::target, &R::page_icon, &R::page_selected, &R::page_icon_locked, &R::page_selected_locked,
               &R::offset>();
    row.Messages<&R::BuildPages>();
}

void UIGridPaging::BuildPages() {
    const std::vector<Object*> before = object.Children();
    for (Object* icon : before) icon->Destroy();
    pages.clear();
    shownTarget = target;
    if (!target) return;

    const auto& items = target->SortedChilds;
    for (int i = 0; i < int(items.size()); ++i) {
        const CarInformations* car = items[std::size_t(i)] ? items[std::size_t(i)]->Get<CarInformations>() : nullptr;
        const bool isLocked = car && car->isLocked;
        pages.push_back({Add(isLocked ? page_icon_locked : page_icon, i, isLocked),
                         Add(isLocked ? page_selected_locked : page_selected, i, isLocked)});
    }
    if (!firstPosition) firstPosition = object.LocalPosition();
    const Vector2 half = Scale(Step(), Flat(object.LocalScale())) * (float(items.size()) / 2);
    object.SetLocalPosition(*firstPosition - Vector3(half.x, half.y, 0));
}

Vector2 UIGridPaging::Step() const { return {UIArea::rightToLeft ? -offset.x : offset.x, offset.y}; }

Object* UIGridPaging::Add(const std::string& icon, int index, bool isLocked) {
    Object* const item = target->SortedChilds[std::size_t(index)].Get();
    Object* const made = item && !icon.empty() ? Object::Spawn(icon, &object) : nullptr;
    if (!made) return nullptr;
    made->SetLocalPosition({Step().x * float(index), Step().y * float(index), 0});
    if (isLocked) return made;
    if (PaggingButtonClick* button = made->Get<PaggingButtonClick>()) {
        button->targetObject = item;
        button->grid = target;
    }
    const PageInfo* const info = item->Get<PageInfo>();
    if (UILabel* label = info ? made->GetInChildren<UILabel>() : nullptr)
        label->text = Translations::Get(info->title.key);
    return made;
}

void UIGridPaging::OnLateFrame() {
    if (!target) return;
    if (shownTarget.Get() != target.Get() || pages.size() != target->SortedChilds.size()) BuildPages();
    for (std::size_t i = 0; i < pages.size(); ++i) {
        const bool isChosen = target->Selected() && target->SortedChilds[i].Get() == target->Selected();
        if (pages[i].icon) pages[i].icon->SetActive(!isChosen);
        if (pages[i].selected) pages[i].selected->SetActive(isChosen);
    }
}
