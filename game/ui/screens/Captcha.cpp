/*
 * Holds back an action that comes too often until a random code has been typed. Before either runs
 * the action at once or leaves it with Show, whose dialog sends the typed text to OnOK. A wrong
 * answer brings the same code again after a second.
 */
#include "game/ui/screens/Captcha.h"

#include "game/ui/screens/Dialogs.h"
#include "game/ui/screens/Manager.h"
#include "platform/base/Random.h"
#include "platform/scene/Time.h"

static const Register<Captcha> registerCaptcha;

void Captcha::Describe(Description<Captcha>& captcha) {
    captcha.Fields<&Captcha::CaptchaLength>();
    captcha.Messages<&Captcha::OnOK, &Captcha::OnCancel>();
}

void Captcha::Before(std::function<void()> next) {
    constexpr double minute = 60; // seconds
    Manager::Get();               // it comes with that
    std::vector<double>& sent = Instance->sent;
    std::erase_if(sent, [](double time) { return time < Time::RealNow() - minute; });
    // Calls at 0 and 20 seconds pass, one at 50 must wait for the code, and one at 65 would pass,
    // as the first has expired.
    if (sent.size() == 2)
        return Instance->Show([next = std::move(next), &sent](bool) {
            // A right code starts the count afresh; the action it releases isn't counted.
            sent.clear();
            next();
        });
    sent.push_back(Time::RealNow());
    next();
}

void Captcha::Show(CaptchaCallBack callback) {
    StopAllRoutines(); // the one before needn't come back
    onSuccess = std::move(callback);
    captchaString.clear();
    for (int i = 0; i < CaptchaLength; ++i) captchaString += "0123456789abcdef"[Random::Below(16)];
    InvalidCaptcha();
}

void Captcha::InvalidCaptcha() { Dialogs::ShowCaptchaMessage(&object, captchaString); }

static Routine AskAgain(Captcha& captcha) {
    co_await RealSeconds(1); // also in a paused game
    captcha.InvalidCaptcha();
}

void Captcha::OnOK(std::string captcha) {
    if (captcha != captchaString) {
        Debug::Log("Captcha Invalid");
        StartRoutine(AskAgain(*this));
        return;
    }
    Debug::Log("Captcha Successfull");
    if (onSuccess) onSuccess(true);
}
