/*
 * Small behaviours that a scene attaches to buttons and wires by fields and messages: choosing
 * with keys, showing and hiding objects, remembering texts, and a badge that goes once its button
 * was clicked. UIButtonSetPlayerPref and ActivateFromPlayerPref work together through a stored
 * text under the same key. What has to last beyond the scene is in the preferences; the components
 * themselves keep little more than a time. Times are real ones, so they run on in pauses.
 */
#include "game/ui/widgets/ButtonBehaviours.h"

#include "game/core/scene/SceneSearch.h"
#include "game/core/scene/Show.h"
#include "game/core/storage/CheckedPreferences.h"
#include "game/core/storage/PlayerPreferences.h"
#include "game/ui/loading/LevelLoader.h"
#include "game/ui/widgets/EventListener.h"
#include "platform/input/Input.h"
#include "platform/scene/Time.h"
#include "platform/ui/UICamera.h"

static const Register<KeysChoose> registerKeysChoose;
static const Register<UIButtonSetPlayerPref> registerSetPref;
static const Register<ActivateFromPlayerPref> registerFromPref;
static const Register<UIButtonUpDown> registerUpDown;
static const Register<ShowHideObjects> registerShowHide;
static const Register<ActivateStatus> registerStatus;
static const Register<activePause> registerPause;
static const Register<ControllButtonByInput> registerByInput;
static const Register<KeyButton> registerKey;
static const Register<LauncherLaunch> registerLaunch;
static const Register<NewFeatureNotifecation> registerNewFeature;

// The order matters: the new object must be active to take over the selection, and the old one is
// hidden only after it has given it up.
void ShowOneOfTwo(Object& first, Object& second, bool isFirst) {
    Object &shown = isFirst ? first : second, &hidden = isFirst ? second : first;
    shown.SetActive(true);
    UICamera::PassSelection(hidden, shown);
    hidden.SetActive(false);
}

void ShowIconDown(Object& button, bool isDown) {
    // Exactly one of the two kinds of children is shown, so both calls are needed on each change.
    EnableChildrenByName(button, !isDown, "icon");
    EnableChildrenByName(button, isDown, "icon_d");
}

void KeysChoose::Describe(Description<KeysChoose>& page) {
    page.Fields<&KeysChoose::choices>();
    page.Messages<&KeysChoose::OnReveal>();
}

void KeysChoose::OnReveal(Object* focus) {
    // Focus that comes to something else on the page, not directly under choices, clicks nothing.
    if (focus->Parent() == choices.Get()) focus->Send("OnClick");
}

void KeysChoose::OnFrame() {
    // D counts 1 and A -1; both in one frame cancel out.
    const int right = int(Input::Take(Key::D)) - int(Input::Take(Key::A));
    if (right == 0) return;
    std::vector<Object*> all = choices->Children();
    // Hidden choices are skipped, so a step leads to the next visible one.
    std::erase_if(all, [](const Object* choice) { return !choice->IsActiveItself(); });
    const auto now = std::ranges::find(all, UICamera::Selected());
    // With a layout from right to left the sign turns: D on the second choice then leads from
    // index 1 to 0.
    const auto next = now - all.begin() + (UIArea::rightToLeft ? -right : right);
    // Nothing happens when the selection is outside the choices, and at the ends it doesn't go
    // round. The comparison with -1 works because std::ssize is signed.
    if (now == all.end() || next < 0 || next >= std::ssize(all)) return;
    UICamera::SelectByKey(*all[std::size_t(next)]);
    all[std::size_t(next)]->Send("OnClick");
}

// ---- Remembered texts ----

void UIButtonSetPlayerPref::Describe(Description<UIButtonSetPlayerPref>& button) {
    using B = UIButtonSetPlayerPref;
    button.Fields<&B::key, &B::val, &B::label>();
    button.Messages<&B::OnClick>();
}

void UIButtonSetPlayerPref::OnClick() {
    // A label, when there is one, takes precedence over val, so what it shows at the time of the
    // click is stored.
    if (IsEnabled()) PlayerPrefsWrapper::SetString(key, label ? label->text : val);
}

void ActivateFromPlayerPref::Activator::Describe(Description<Activator>& activator) {
    activator.Fields<&Activator::key, &Activator::val, &Activator::obj>();
}

void ActivateFromPlayerPref::Describe(Description<ActivateFromPlayerPref>& component) {
    component.Fields<&ActivateFromPlayerPref::activators>();
    component.Messages<&ActivateFromPlayerPref::DoActivate>();
}

void ActivateFromPlayerPref::DoActivate() {
    // Entries with the same key form a choice: with "a" stored, the object for "a" is shown and
    // the one for "b" hidden.
    for (const Activator& activator : activators)
        if (activator.obj) activator.obj->SetActive(PlayerPrefsWrapper::GetString(activator.key) == activator.val);
}

void ActivateFromPlayerPref::OnDisable() {
    // Whatever is stored, these objects don't outlast the component that shows them.
    for (const Activator& activator : activators)
        if (activator.obj) activator.obj->SetActive(false);
}

// ---- Looks ----

void UIButtonUpDown::Describe(Description<UIButtonUpDown>& button) { button.Messages<&UIButtonUpDown::OnPress>(); }

void ShowHideObjects::Describe(Description<ShowHideObjects>& component) {
    using C = ShowHideObjects;
    component.Fields<&C::mainButtonCollider, &C::allObjects, &C::enableOnStart, &C::showDuration>();
    component.Messages<&C::OnPress>();
}

void ShowHideObjects::OnStart() { Show(enableOnStart); }

void ShowHideObjects::OnPress(bool down) {
    if (down) Show(true);
}

void ShowHideObjects::Show(bool shown) {
    // Also tells OnFrame whether there is anything to count. With a showDuration of 0 the objects
    // stay until someone calls Show(false). A new press starts the time again.
    left = shown ? showDuration : 0;
    // The main button's part and the objects take turns: one is off while the others are on.
    if (mainButtonCollider) mainButtonCollider->SetActive(!shown);
    for (const Ref<Object>& one : allObjects)
        if (one) one->SetActive(shown);
}

void ShowHideObjects::OnFrame() {
    if (left <= 0) return;
    left -= Time::RealDelta();
    // Show sets left to 0, so this happens once for each showing.
    if (left <= 0) Show(false);
}

void ActivateStatus::Describe(Description<ActivateStatus>& component) { component.Fields<&ActivateStatus::gos>(); }

void ActivateStatus::Switch(bool active) { Show(gos, active); }

void activePause::Describe(Description<activePause>& button) {
    button.Fields<&activePause::pauseMenu>();
    button.Messages<&activePause::OnClick>();
}

void activePause::OnClick() {
    if (pauseMenu) pauseMenu->SetActive(!pauseMenu->IsActiveItself());
}

void ControllButtonByInput::Describe(Description<ControllButtonByInput>& component) {
    component.Fields<&ControllButtonByInput::button, &ControllButtonByInput::input>();
}

void ControllButtonByInput::OnFrame() {
    // Asked on each frame, so it also follows a text that code has set.
    if (button && input) button->SetActive(!input->text.empty());
}

// ---- Keys and clicks ----

void KeyButton::OnFrame() {
    if (Input::Take(key)) object.Send("OnClick");
}

void LauncherLaunch::OnClick() {
    // Stores this click and gets the one before it; a negative time stands for none.
    const double before = std::exchange(lastClickTime, Time::RealNow());
    // Clicks at 10.0 and 10.6 load the launcher, as 10.6 is less than 11. Clicks at 10.0 and 11.8
    // don't, but the second can begin a new pair.
    if (before >= 0 && Time::RealNow() < before + 1) ProgressLoadingLevel::loadLevel("launcher");
}

// ---- Badge ----

void NewFeatureNotifecation::Describe(Description<NewFeatureNotifecation>& badge) {
    badge.Fields<&NewFeatureNotifecation::button>();
    badge.Messages<&NewFeatureNotifecation::OnClick>();
}

/// By its place in the scene, whichever that is: all garages have the same buttons.
std::string NewFeatureNotifecation::Key() const {
    const std::string path = object.Path();
    // "Garage/Buttons/Shop" gives "notifecation_Buttons/Shop/": the scene's name is cut off.
    // Without a slash, find returns npos, npos + 1 is 0, and the whole path is kept. Renaming or
    // moving the object changes the key, and the badge shows again.
    return "notifecation_" + path.substr(path.find('/') + 1) + "/";
}

void NewFeatureNotifecation::OnStart() {
    // Without a button the parent stands in for it, so the badge must then have one.
    Object& whole = button ? *button : *object.Parent();
    whole.GetOrAdd<EventListener>().OnClicked.Listen(*this, &NewFeatureNotifecation::OnClick);
    // 1 means that the button has been clicked before, in whichever garage.
    if (EncryptedPlayerPrefs::GetInt(Key()) == 1) object.SetActive(false);
}

void NewFeatureNotifecation::OnClick() {
    EncryptedPlayerPrefs::SetInt(Key(), 1);
    object.SetActive(false);
}
