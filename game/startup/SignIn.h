#pragma once

#include "platform/scene/Only.h"

class UILabel;

/// Before anything else is asked for the player: others may have played on this machine since he did. Who signed out
/// then stays so, until he signs in himself.
void RecallPlayer();

/// As what a server is known that calls itself so. A liar may use another's name, to be shown what is good there; so a
/// name belongs to the host that was first heard to have it. Only machines at home move to other addresses.
std::string NameOfServer(const std::string& name, const std::string& host);

/// Fetches the code with which servers can tell that it's really the player who asks. Each gets another one, so that
/// nobody who runs a server can act as its players elsewhere.
class GetToken final : public Component {
public:
    void OnSignIn();

    void OnEnable() override;

    static void Describe(Description<GetToken>&) {}

private:
    Routine AwaitSecret();
};

/// A button that signs the player in, or out when he is in.
class LogOut final : public Component {
public:
    static inline Only<LogOut> Instance;

    Ref<UILabel> loginLabel, logoutLabel;

    void SetLoginState();
    void OnClick();

    static void Describe(Description<LogOut>& button);
    void OnCreate() override { Instance = this; }
    void OnStart() override;
};
