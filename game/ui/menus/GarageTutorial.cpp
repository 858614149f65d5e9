/*
 * Leads a newcomer through the pages of a garage introduction and remembers in the encrypted
 * preferences what he has seen. After a delay, Show either begins it or destroys the object. From
 * then on OnFrame decides in each frame whether the panel may be seen, and selecting a page marks
 * it. When no page is left unseen, the continue button takes the place of the next button, and
 * clicking it ends the tutorial.
 */
#include "game/ui/menus/GarageTutorial.h"

#include "game/core/ApplicationConfig.h"
#include "game/core/ConfigFile.h"
#include "game/core/storage/CheckedPreferences.h"
#include "game/garage/CameraRotate.h"
#include "game/garage/InstantiateCars.h"
#include "game/ui/loading/Shutter.h"
#include "game/ui/screens/GuiManager.h"
#include "platform/input/Input.h"
#include "platform/ui/UICamera.h"

static const Register<ShowTutorial> registerTutorial;

void ShowTutorial::Describe(Description<ShowTutorial>& tutorial) {
    using T = ShowTutorial;
    tutorial
        .Fields<&T::uniqueKey, &T::tutorialPanel, &T::continueButton, &T::nextButton, &T::Pages, &T::grid, &T::delay>();
    tutorial.Messages<&T::Show>();
}

void ShowTutorial::OnCreate() {
    // The version must be added before Show or PageKey uses the key. Since the page keys are built
    // from it too, a new version begins with all pages unseen.
    uniqueKey += GameConfig::bundleVersion();
    tutorialPanel->SetActive(false);
    for (const Ref<EventListener>& page : Pages) page->OnSelect.Listen(*this, &ShowTutorial::pageSelected);
    continueButton->OnClicked.Listen(*this, &ShowTutorial::Hide);
}

void ShowTutorial::OnStart() { SendLater("Show", delay); }

/// Behind a shutter there is nothing to tell of. It opens soon, also when the player doesn't do it.
static void LetNewCarIn() {
    SilderShutter* const shutter = Object::FindFirst<SilderShutter>();
    if (shutter) shutter->SendLater("open_now", shutter->openningDuration);
}

void ShowTutorial::Show() {
    // Where help is switched off or this version's tutorial is done, Hide still sees to the
    // shutter before the object goes.
    const bool isWanted = ApplicationConfig::Instance().showInGameHelp && EncryptedPlayerPrefs::GetInt(uniqueKey) != 1;
    if (!isWanted) return Hide();
    LetNewCarIn();
    continueButton->object.SetActive(false);
    hasBegun = true;
}

void ShowTutorial::Hide() {
    LetNewCarIn();
    object.Destroy();
}

void ShowTutorial::pageSelected(EventListener* page) {
    const auto index = std::size_t(std::ranges::find(Pages, page, &Ref<EventListener>::Get) - Pages.begin());
    EncryptedPlayerPrefs::SetInt(PageKey(index), 1);
    if (Unseen()) return;
    continueButton->object.SetActive(true);
    nextButton->SetActive(false);
    // The whole tutorial counts as done as soon as the last page is selected, not when continue is
    // clicked, so leaving the garage at this point doesn't bring it back.
    EncryptedPlayerPrefs::SetInt(uniqueKey, 1);
}

// Pages are remembered one by one. Someone who left after two of four gets the third here, and
// OnFrame selects it when the grid has no selection.
EventListener* ShowTutorial::Unseen() const {
    for (std::size_t i = 0; i < Pages.size(); ++i)
        if (EncryptedPlayerPrefs::GetInt(PageKey(i)) != 1) return Pages[i].Get();
    return nullptr;
}

void ShowTutorial::StepBack() {
    // Only the key of the whole is set; the single pages keep their state, but Show doesn't ask
    // for them once this key is 1.
    EncryptedPlayerPrefs::SetInt(uniqueKey, 1);
    Hide();
}

void ShowTutorial::OnFrame() {
    if (!hasBegun) return;
    const bool hasButtons = !CameraRotate::instance || CameraRotate::instance->inputEnabled; // of which it tells
    if (!GuiManager::IsOpen() && hasButtons && !InstantiateCars::IsCarArriving()) Enter();
    // The flag is static, so it has to be renewed in each frame and cleared in OnDestroy;
    // otherwise it would go on claiming the arrow keys after the tutorial has gone.
    IsVisible = GuiManager::IsInFront(object) && hasButtons;
    tutorialPanel->SetActive(IsVisible);
    if (!IsVisible) return;
    // He may have driven off before he had seen the last one.
    if (EventListener* const next = grid->Selected() ? nullptr : Unseen()) grid->ForceSelected(&next->object);
    grid->FollowKeys();
    // One key serves both buttons: it presses continue once that is active, and next until then.
    if (Input::TakeAny({Key::Return, Key::JoystickButton0}))
        UICamera::PressByKey(continueButton->object.IsActive() ? continueButton->object : *nextButton);
}
