/*
 * Makes a label's text from textKey according to type. Set does this for each occasion: a new key,
 * the enabling, a message, another language or a changed stored value.
 */
#include "game/ui/widgets/UILabelDynamic.h"

#include "game/core/storage/PlayerPreferences.h"
#include "game/core/text/Translations.h"

static const Register<UILabelDynamic> registerLabel;

void UILabelDynamic::Describe(Description<UILabelDynamic>& label) {
    using L = UILabelDynamic;
    label.Base<Localizer>();
    label.Fields<&L::type, &L::textKey, &L::defaultValue>();
    label.Messages<&L::OnLocalize>();
}

UILabel& UILabelDynamic::Label() const { return object.GetOrAdd<UILabel>(); }

void UILabelDynamic::SetTextKey(std::string key) {
    if (key == textKey) return;
    textKey = std::move(key);
    Set();
}

void UILabelDynamic::Set() {
    UILabel& label = Label();
    switch (type) {
    case Type::None: label.text = textKey; break;
    case Type::Localization:
        // With an empty key the label keeps the text it has.
        if (!textKey.empty()) label.text = Translations::Get(textKey);
        break;
    case Type::PlayerPrefInt:
    case Type::PlayerPrefString: label.text = Stored(); break;
    case Type::GameSettings: break;
    }
}

void UILabelDynamic::SwitchLanguage() {
    if (type == Type::Localization) Set();
}

std::string UILabelDynamic::Stored() const {
    if (type == Type::PlayerPrefString) {
        std::string text = PlayerPrefsWrapper::GetString(textKey);
        // An empty stored text counts as none, so defaultValue shows.
        return text.empty() ? defaultValue : text;
    }
    // -1 marks a missing number, so a stored -1 shows defaultValue, too.
    const int number = PlayerPrefsWrapper::GetInt(textKey, -1);
    return number == -1 ? defaultValue : Translations::Number(number);
}

void UILabelDynamic::OnStored(std::string key) {
    // An empty key refreshes the label whatever its own key is.
    if (key.empty() || key == textKey) Set();
}

void UILabelDynamic::OnEnable() {
    Set();
    if (type == Type::PlayerPrefInt || type == Type::PlayerPrefString)
        PlayerPrefsWrapper::OnChanged.ListenWhileRunning(*this, &UILabelDynamic::OnStored);
    Label().SetEnabled(true);
}

void UILabelDynamic::OnDisable() {
    // Doesn't use Label(), which would add a label just to switch it off.
    if (UILabel* label = object.Get<UILabel>()) label->SetEnabled(false);
}
