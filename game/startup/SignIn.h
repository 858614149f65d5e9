#pragma once

#include "platform/scene/Only.h"

class UILabel;
class UITextureDynamic;

/// Fetches the code with which servers can tell that it's really the player who asks.
class GetToken final : public Component {
public:
    void OnSignIn();

    void OnEnable() override;
    void OnDisable() override;

    static void Describe(Description<GetToken>&) {}
};

/// A button that signs the player in, or out when he is in.
class LogOut final : public Component {
public:
    static inline Only<LogOut> Instance;

    Ref<UILabel> loginLabel, logoutLabel;
    Ref<UITextureDynamic> icon;

    void SetLoginState();
    void OnClick();

    static void Describe(Description<LogOut>& button);
    void OnCreate() override { Instance = this; }
    void OnStart() override;
};
