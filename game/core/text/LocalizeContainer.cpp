/*
 * Applies a key's text and the look for the current language to the widgets of one object. Every
 * change goes through SwitchLanguage, which sets the look first and then, if there is a key, the
 * text on the first of label, input or sign that the object has.
 */
#include "game/core/text/LocalizeContainer.h"

#include "platform/ui/UIInput.h"
#include "platform/ui/UILabel.h"
#include "platform/ui/UITexture.h"
#include "platform/ui/WorldText.h"

static const Register<LocalizeContainer> registerContainer;

void LocalizeContainer::Describe(Description<LocalizeContainer>& container) {
    container.Base<Localizer>();
    container.Fields<&LocalizeContainer::key, &LocalizeContainer::containers>();
}

void LocalizeContainer::LabelContainer::Describe(Description<LabelContainer>& container) {
    using L = LabelContainer;
    container.Fields<&L::languageCode, &L::position, &L::scale, &L::font, &L::lineCount, &L::file, &L::color>();
}

void LocalizeContainer::SetKey(std::string newKey) {
    key.key = std::move(newKey);
    SwitchLanguage();
}

void LocalizeContainer::SwitchLanguage() {
    ChangeLook();
    // Without a key the text must stay as it is; the look has already been changed.
    if (key.key.empty()) return;
    if (UILabel* label = object.Get<UILabel>()) label->text = DefaultValue();
    else if (UIInput* input = object.Get<UIInput>()) input->hint = DefaultValue();
    else if (WorldLabel* sign = object.Get<WorldLabel>()) sign->text = DefaultValue();
    else Debug::LogError("UILabel Not found on ", object.name);
}

void LocalizeContainer::ChangeLook() const {
    const auto of = [this](LanguageCode language) {
        return std::ranges::find(containers, language, &LabelContainer::languageCode);
    };
    auto look = of(Translations::CurrentLanguage());
    if (look == containers.end()) look = of(LanguageCode::EN);
    // With neither this language nor English in the list, nothing is changed.
    if (look == containers.end()) return;
    // A value missing from a look leaves the widget as it is, even with what another language has
    // set. What one look sets, the others have to set, too.
    if (look->position) object.Get<UIArea>()->offset = *look->position;
    if (look->color) object.Get<UIWidget>()->color = *look->color;
    if (UILabel* label = object.Get<UILabel>()) {
        if (look->scale) object.SetLocalScale({*look->scale, *look->scale, 1});
        label->role = look->font.value_or(label->role);
        label->maxLineCount = look->lineCount.value_or(label->maxLineCount);
    } else if (UITexture* picture = object.Get<UITexture>()) {
        const Vector3 size = object.LocalScale();
        // Keeps the picture's proportions: 200 by 100 with a scale of 50 becomes 200 * 50 / 100 =
        // 100 by 50. The present height must not be 0.
        if (look->scale) object.SetLocalScale({size.x * *look->scale / size.y, *look->scale, 1});
        picture->picture = look->file.value_or(picture->picture);
    }
}
