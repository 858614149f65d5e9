#pragma once

#include "platform/scene/Event.h"
#include "platform/scene/Object.h"

/// Signs the player in while the game goes on. His id then names his settings, his records and all that he asks of the
/// servers.
class NetworkChecker : public Component {
public:
    static inline Event<> SignInCallBack; // after each attempt to sign in, and after signing out

    /// On an object of its own that outlives the scenes, with what it needs.
    static NetworkChecker& Create();

    void SignIn();
    void DoSignOut(); // the next start doesn't sign in by itself

    static void Describe(Description<NetworkChecker>& checker);
    void OnStart() override; // signs in unless the player signed out the last time

private:
    Routine loginSucceed();
    Routine VerifyId(std::string& userId);
    Routine UpdateInfo();
};

/// Fetches the code with which servers can tell that it's really the player who asks.
class GetToken : public Component {
public:
    void OnSignIn();

    void OnEnable() override;
    void OnDisable() override;
};
