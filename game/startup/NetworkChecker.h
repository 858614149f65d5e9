#pragma once

#include "game/startup/RemoteVariables.h"
#include "platform/scene/Event.h"
#include "platform/scene/Only.h"

#include <string>

template <class Reply>
struct Answer;

class SceneLoader;
struct AdInfo;

/// Leads from the splash to the garage: asks the servers what holds today, signs the player in and loads the garage. A
/// slow or silent network keeps nobody from playing; it is tried again while the game goes on.
///
/// It stays for the whole run, and everybody asks it to sign in or out. The player's id then names his settings, his
/// records and all that he asks of the servers.
class NetworkChecker final : public Component {
public:
    static inline Only<NetworkChecker> Instance;

    // ---- Who plays (SignIn.cpp) ----
    static inline Event<> SignInCallBack; // after each attempt to sign in, and after signing out

    void AskSignIn(); // for what only a player who is signed in can do
    void SignIn();
    void SignOut();   // asks him first
    void DoSignOut(); // the next start doesn't sign in by itself

    /// He has signed in, but the servers still have to say by which id they know him. Until then nobody is asked
    /// anything for him: the id is still that of who played last.
    bool IsUnknown() const { return isUnknown; }

    // ---- The garage ----
    static std::string sceneToLoad(); // the garage that the player was in last
    static void SetSceneToLoad(const std::string& garage);
    void LoadScene();       // that garage
    float Progress() const; // of its loading, 0 to 1

    // ---- Whose services (Visits.cpp) ----
    static bool IsVisiting() { return home.has_value(); }
    void Visit(const std::string& services); // a neighbour's, until he looks at his cars again or nobody answers there
    void GoHome();

    // ---- What the servers said ----
    static bool CheckInternetConnection();     // whether there is a network at all; nobody is asked
    static bool CanAsk();                      // there is one, and the servers know who plays
    static inline bool StartedOffline = false; // nobody answered yet
    static inline int ChatInterval = 5;        // seconds until a player may say the same again
    std::vector<ProductConfiguration> productConfigurations;
    const ProductConfiguration* GetProductConfigById(std::string id) const; // of a car; null when it has none

    /// Screens without which the game can't go on: one leads to the newest game, the other signs the player in.
    static void AskForUpdate() { CreateGUI(false); }
    static void RequireSignIn() { CreateGUI(true); }
    static bool SetupAdGui(const AdInfo& adInfo); // an advert over the splash; false when it can't be shown

    float timeLimit = 5; // seconds for which the servers can hold up the start, all together
    float Interval = 15; // seconds until they are tried again

    // For who works on those screens, in templates/startup/StartUp.json: the game begins with that one.
    bool testUpdate = false, testHybridAd = false;

    static void Describe(Description<NetworkChecker>& checker);
    void OnCreate() override { Instance = this; }
    void OnStart() override;
    void OnFrame() override;

private:
    static void CreateGUI(bool signIn);
    Routine GetConfigVariables();
    void Apply(const Answer<ConfigVariableReply>& reply);
    void GoOffline();
    void ChooseSignIn();
    void LeaveSplash();
    Routine GetAd(bool isOnSplash);
    Routine loginSucceed();
    Routine VerifyId(std::string& userId);
    Routine UpdateInfo();
    void UseServices(const std::string& address);
    Routine ReturnWhenSilent();

    static inline std::optional<std::string> home; // the services that he has left for others
    RoutineHandle visit;
    double lastCurrentTime = 0;
    std::shared_ptr<const SceneLoader> readAhead; // the garage, while the servers are asked
    bool variablesFetched = false, hasChosenSignIn = false, hasLeftSplash = false, hasAskedForAd = false;
    bool isLoading = false, isUnknown = false;
};
