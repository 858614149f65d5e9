#include "game/core/text/LocalizeContainer.h"

#include "platform/ui/UIInput.h"
#include "platform/ui/UILabel.h"

static const Register<LocalizeContainer> registerContainer;

void LocalizeContainer::Describe(Description<LocalizeContainer>& container) {
    container.Base<Localizer>();
    container.Fields<&LocalizeContainer::key, &LocalizeContainer::containers>();
}

void LocalizeContainer::LabelContainer::Describe(Description<LabelContainer>& container) {
    using L = LabelContainer;
    container.Fields<&L::languageCode, &L::position, &L::scale, &L::font, &L::lineCount, &L::color>();
}

void LocalizeContainer::SwitchLanguage() {
    if (key.key.empty()) return;
    if (UILabel* label = object.Get<UILabel>()) {
        label->text = DefaultValue();
        ChangeLook(*label);
    } else if (UIInput* input = object.Get<UIInput>()) {
        input->hint = DefaultValue();
    } else {
        Debug::LogError("UILabel Not found on ", object.name);
    }
}

void LocalizeContainer::ChangeLook(UILabel& label) const {
    for (const LanguageCode language : {Translations::CurrentLanguage(), LanguageCode::EN}) {
        const auto look = std::ranges::find(containers, language, &LabelContainer::languageCode);
        if (look == containers.end()) continue;
        if (look->position) object.Get<UIArea>()->offset = *look->position;
        if (look->scale) object.SetLocalScale({*look->scale, *look->scale, 1});
        label.role = look->font.value_or(label.role);
        label.maxLineCount = look->lineCount.value_or(label.maxLineCount);
        label.color = look->color.value_or(label.color);
        return;
    }
}
