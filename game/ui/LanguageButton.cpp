/*
 * Makes the button's fields and messages known by name and hides its mark, if it has one, on
 * creation.
 */
#include "game/ui/LanguageButton.h"

static const Register<LanguageButton> registerButton;

void LanguageButton::Describe(Description<LanguageButton>& button) {
    using B = LanguageButton;
    button.Fields<&B::language, &B::selected>();
    button.Messages<&B::OnClick, &B::OnSelectItem>();
}

void LanguageButton::OnCreate() {
    if (selected) selected->SetActive(false);
}
