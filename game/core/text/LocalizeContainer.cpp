#include "game/core/text/LocalizeContainer.h"

#include "platform/ui/UIInput.h"
#include "platform/ui/UILabel.h"

static const Register<LocalizeContainer> registerContainer;

void LocalizeContainer::Describe(Description<LocalizeContainer>& container) {
    container.Fields<&LocalizeContainer::key>();
    container.Messages<&LocalizeContainer::SwitchLanguage>();
}

void LocalizeContainer::SwitchLanguage() {
    if (key.key.empty()) return;
    if (UILabel* label = object.Get<UILabel>()) label->text = DefaultValue();
    else if (UIInput* input = object.Get<UIInput>()) input->hint = DefaultValue();
    else Debug::LogError("UILabel Not found on ", object.name);
}
