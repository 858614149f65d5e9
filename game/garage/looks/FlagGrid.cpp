#include "game/garage/looks/FlagGrid.h"

#include "game/ui/widgets/UILabelDynamic.h"
#include "game/ui/widgets/UITextureDynamic.h"

static const Register<flagInformation> registerFlagInformation;
static const Register<ObjectsPadding> registerObjectsPadding;

void flagInformation::Describe(Description<flagInformation>& flag) {
    flag.Fields<&flagInformation::fileName, &flagInformation::selected>();
    flag.Messages<&flagInformation::OnSelectItem, &flagInformation::OnUnSelectItem>();
}

void flagInformation::clearContent() {
    while (!object.Children().empty()) object.Children().back()->DestroyNow();
}

void flagInformation::createContent(const std::string& contentTemplate) {
    clearContent();
    const Object* const made = Object::Spawn(contentTemplate, &object);
    if (!made) return;
    if (auto* name = made->GetInChildren<UILabelDynamic>()) name->SetTextKey(Country());
    if (auto* flag = made->GetInChildren<UITextureDynamic>()) flag->SetFile("flags/" + fileName);
    originalScale = made->LocalScale();
    Show(selected);
}

void flagInformation::Show(bool asSelected) {
    selected = asSelected;
    const Color color = selected ? Color(1, 1, 1, 1) : Color(0.5f, 0.5f, 0.5f, 0.25f);
    if (auto* flag = object.GetInChildren<UITextureDynamic>()) flag->Texture().color = color;
    if (auto* name = object.GetInChildren<UILabelDynamic>()) name->Label().color = color;
    if (!object.Children().empty()) object.Children()[0]->SetLocalScale(originalScale * (selected ? 1.5f : 1.0f));
}

void ObjectsPadding::Describe(Description<ObjectsPadding>& grid) {
    grid.Fields<&ObjectsPadding::padding, &ObjectsPadding::colums, &ObjectsPadding::content>();
    grid.Messages<&ObjectsPadding::Reposition>();
}

void ObjectsPadding::OnStart() {
    if (content.empty()) return;
    for (const Object* child : object.Children())
        if (flagInformation* const flag = child->Get<flagInformation>()) flag->createContent(content);
}

/// What isn't a country comes first.
void ObjectsPadding::Reposition() {
    std::vector<Object*> sorted = object.Children();
    const auto codeOf = [](const Object* child) {
        const flagInformation* const flag = child->Get<flagInformation>();
        return flag ? flag->Country() : "";
    };
    std::ranges::stable_sort(sorted, {}, codeOf);
    for (int i = 0; i < int(sorted.size()); ++i)
        sorted[std::size_t(i)]->SetLocalPosition({padding.x * float(i % colums), padding.y * float(i / colums), 0});
}
