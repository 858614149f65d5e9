/*
 * Keeps a row of marks and the selection of a grid in step. UIGridPaging spawns a mark for each
 * sorted item and ties it to that item; each late frame it rebuilds the row if the numbers differ
 * and highlights the mark of the chosen item. In the other direction, a click on a mark makes its
 * item the grid's selection, which a later frame then shows. Paging does the highlighting for
 * whatever buttons it holds.
 */
#include "game/ui/widgets/GridPages.h"

#include "game/core/text/LocalizeContainer.h"
#include "platform/ui/UILabel.h"

static const Register<PaggingButtonClick> registerButton;
static const Register<Paging> registerPaging;
static const Register<UIGridPaging> registerPages;

void PaggingButtonClick::Describe(Description<PaggingButtonClick>& button) {
    using B = PaggingButtonClick;
    button.Fields<&B::targetObject, &B::grid>();
    button.Messages<&B::OnClick, &B::OnHover, &B::Select, &B::DeSelect>();
}

void PaggingButtonClick::OnClick() {
    Object* const item = targetObject ? targetObject.Get() : &object;
    // Without a grid of its own the button asks for the one that the item belongs to. A click on
    // the item already chosen sends nothing.
    UIGridSelected* const chosenIn = grid ? grid.Get() : UIGridSelected::Of(*item);
    if (!chosenIn || chosenIn->Selected() == item) return;
    // Has to come before ForceSelected, while the grid still names the old item.
    if (Object* before = chosenIn->Selected()) before->Send("OnUnSelectItem");
    chosenIn->ForceSelected(item);
}

void PaggingButtonClick::OnHover(bool on) {
    Object* const name = object.FindChild("Name");
    const LocalizeContainer* const title = targetObject ? targetObject->GetInChildren<LocalizeContainer>() : nullptr;
    if (!name || !title) return;
    name->SetActive(on);
    name->GetInChildren<UILabel>()->text = title->DefaultValue();
}

void Paging::Describe(Description<Paging>& marks) {
    marks.Fields<&Paging::buttons>();
    marks.Messages<&Paging::OnSelectItem>();
}

void Paging::OnSelectItem(Object* item) {
    const UIGridSelected* const grid = item ? UIGridSelected::Of(*item) : nullptr;
    const int index = grid ? grid->GetSelectedIndex(item) : 0;
    // An item that isn't found, or lies beyond the buttons, falls back to the first: with 5
    // buttons, index 7 becomes 0.
    const std::size_t chosen = index >= 0 && index < int(buttons.size()) ? std::size_t(index) : 0;
    for (std::size_t i = 0; i < buttons.size(); ++i)
        if (buttons[i]) i == chosen ? buttons[i]->Select() : buttons[i]->DeSelect();
}

void UIGridPaging::Describe(Description<UIGridPaging>& row) {
    using R = UIGridPaging;
    row.Base<Paging>();
    row.Fields<&R::target, &R::page_icon, &R::offset>();
    row.Messages<&R::BuildPages>();
}

void UIGridPaging::BuildPages() {
    // A copy, so that the loop doesn't depend on what Destroy does to the list of children.
    const std::vector<Object*> before = object.Children();
    for (Object* mark : before) mark->Destroy();
    buttons.clear();
    const Vector3 step(UIArea::rightToLeft ? -offset.x : offset.x, offset.y, 0);
    for (const Ref<Object>& item : target->SortedChilds) {
        PaggingButtonClick& mark = *Object::Spawn(page_icon, &object)->Get<PaggingButtonClick>();
        // The number of marks made so far is the place of this one: the first stands at 0, the
        // second one step on.
        mark.object.SetLocalPosition(step * float(buttons.size()));
        mark.targetObject = item;
        mark.grid = target;
        buttons.push_back(&mark);
    }
    // Remembered from the first build only. Starting from the current position would push the row
    // further along with every rebuild.
    if (!firstPosition) firstPosition = object.LocalPosition();
    // Moves the row back by half its length: four marks 20 apart at scale 1 give 40. The step is
    // scaled because the marks stand in the row's own units, but the row in its parent's.
    object.SetLocalPosition(*firstPosition - Scale(step, object.LocalScale()) * (float(buttons.size()) / 2));
}

void UIGridPaging::OnLateFrame() {
    // Compares only the numbers. When items change but their number doesn't, BuildPages has to be
    // called to tie the marks to the new ones.
    if (buttons.size() != target->SortedChilds.size()) BuildPages();
    if (target->Selected()) OnSelectItem(target->Selected());
}
