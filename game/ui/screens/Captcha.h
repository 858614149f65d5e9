#pragma once

#include "platform/scene/Only.h"

#include <functional>
#include <string>

/// Lets only people through: they have to type a code that they read. Whoever sends for the third time within a minute
/// what a program could send without end is asked for one:
///
///     Captcha::Before([=, this] { JoinClub(name, password); });
class Captcha final : public Component {
public:
    static inline Only<Captcha> Instance;

    static void Before(std::function<void()> next);

    using CaptchaCallBack = std::function<void(bool success)>;
    void Show(CaptchaCallBack callback); // called once the code was right

    int CaptchaLength = 5; // 1 to 32
    std::string captchaString;

    void OnOK(std::string captcha);
    void OnCancel() {}
    void InvalidCaptcha(); // asks again

    static void Describe(Description<Captcha>& captcha);
    void OnCreate() override { Instance = this; }

private:
    CaptchaCallBack onSuccess;
    std::vector<double> sent; // when, in real time
};
