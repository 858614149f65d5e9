/*
 * Keeps the player's ticks in one static map, by the key of each question. The button's component
 * finds the checkbox under its own root and has it store its tick, which IsSettled then reads.
 */
#include "game/ui/screens/DontAskAgain.h"

#include "platform/scene/Object.h"
#include "platform/ui/UIControls.h"

static const Register<DontAskAgain> registerBox;
static const Register<SaveDontAskAgainValue> registerButton;

void DontAskAgain::Describe(Description<DontAskAgain>& box) { box.Fields<&DontAskAgain::key>(); }

void DontAskAgain::OnStart() {
    if (key.empty()) Debug::LogError("RememberMe : Key must be required ", object.Root().name);
}

bool DontAskAgain::IsSettled(const std::string& key) {
    // Unlike [], find adds no entry for a key that was never saved.
    const auto answer = DontAskAgainList.find(key);
    return answer != DontAskAgainList.end() && answer->second;
}

void DontAskAgain::Save() const {
    const UICheckbox* const box = object.Get<UICheckbox>();
    if (!key.empty()) DontAskAgainList[key] = box && box->isChecked;
}

void SaveDontAskAgainValue::Save() const {
    if (const DontAskAgain* const box = object.Root().GetInChildren<DontAskAgain>()) box->Save();
}
