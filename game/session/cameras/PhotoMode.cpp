/*
 * A click turns off the interface's cameras and remembers them; the frames after it then run by
 * real time. At 0.1 s the picture is asked for, after 5 s a director's camera is told to go round,
 * and a new touch ends it all. One static reference names the button that hides the interface, so
 * Show() needs no button and does nothing when none is hiding.
 */
#include "game/session/cameras/PhotoMode.h"

#include "game/core/Playing.h"
#include "game/garage/looks/PrepareRacer.h"
#include "game/session/cameras/Director.h"
#include "game/ui/screens/Dialogs.h"
#include "game/ui/screens/Message.h"
#include "game/ui/widgets/ScreenshotFader.h"
#include "platform/base/Calendar.h"
#include "platform/base/Debug.h"
#include "platform/device/Device.h"
#include "platform/input/Input.h"
#include "platform/render/Display.h"
#include "platform/ui/UICamera.h"

static const Register<HideGuiButton> registerHideGuiButton;

void HideGuiButton::Describe(Description<HideGuiButton>& button) { button.Messages<&HideGuiButton::OnClick>(); }

void HideGuiButton::OnClick() {
    if (IsHidden()) Show();
    else Hide();
}

void HideGuiButton::Hide() {
    hiding = this;
    for (UICamera* const screen : Object::FindAll<UICamera>()) {
        // A screen that was off already isn't remembered, or Show() would turn it on.
        if (!screen->IsEnabled()) continue;
        screen->SetEnabled(false);
        hiddenGui.push_back(screen);
    }
    elapsed = 0;
    isTaken = false;
    if (Director::instance) Director::instance->SnapShotMode = true;
}

void HideGuiButton::Show() {
    HideGuiButton* const button = hiding.Get();
    if (!button) return;
    hiding = nullptr;
    for (const Ref<UICamera>& screen : button->hiddenGui)
        if (screen) screen->SetEnabled(true);
    button->hiddenGui.clear();
    Dialogs::DestroyLastLabel(); // which says how to come here
    if (Director::instance) Director::instance->SnapShotMode = Director::instance->AutoRotateCamera = false;
}

void HideGuiButton::OnDestroy() {
    // The list of hidden screens goes with the button, so they have to come back before it does.
    if (hiding.Get() == this) Show();
}

void HideGuiButton::OnFrame() {
    if (hiding.Get() != this) return;
    elapsed += Time::RealDelta();
    const Object* const car = Playing::Now().playerCar.Get();
    PrepareRacer* const driver = car && !isTaken ? car->GetInChildren<PrepareRacer>() : nullptr;
    if (driver) driver->showTheFlag();
    // The exchange lets this happen once for each hiding, in the first frame at or past 0.1 s.
    if (elapsed >= 0.1f && !std::exchange(isTaken, true)) TakePicture();
    if (GoesRound() && Director::instance) Director::instance->AutoRotateCamera = true;
    const std::vector<Input::Touch>& touches = Input::Touches();
    constexpr float haste = 0.4f; // whose click is the second half of a double one still means the picture
    // A touch that begins at 0.3 s is ignored, one at 0.5 s brings the interface back.
    if (elapsed > haste && !touches.empty() && touches[0].phase == Input::Touch::Phase::Began) Show();
}

/// Long enough to read how the buttons come back; then nothing stands in the film.
static void Tell(const std::string& dialog) {
    Object* const label = Dialogs::Show(dialog);
    // If the interface is back by the time the picture is saved, the label keeps its own time
    // instead of these six seconds.
    if (label && HideGuiButton::IsHidden()) label->Get<Message>()->TimeToDelete = 6;
}

void HideGuiButton::TakePicture() const {
    Display* const display = Display::Current();
    if (!display) return;
    const std::filesystem::path file = Device::PictureFolder() / Text("TolvaneSnap", Calendar::Milliseconds(), ".png");
    // The path is captured by value because the display may call this after TakePicture() has
    // returned. A save that throws ends in a message here and doesn't reach the display.
    display->takeNextPicture = [file](const Image& picture) {
        try {
            picture.Save(file);
            Debug::Log("Screenshot taken and saved to: ", file.string());
            Tell("PictureSaved");
        } catch (const std::exception& error) {
            Debug::LogError("Not able to save ", file.string(), ": ", error.what());
            Tell("PictureNotSaved");
        }
    };
    ScreenShotFader::Create(0.6f, false);
}
