#include "game/core/Reachability.h"

#include "game/core/ConfigFile.h"
#include "platform/device/Network.h"
#include "platform/net/Web.h"
#include "platform/ui/UIWidget.h"

static const Register<IPv6Checker> registerIPv6Checker;
static const Register<InternetReachableChecker> registerInternetReachableChecker;
static const Register<EnableWhenOnline> registerEnableWhenOnline;

void IPv6Checker::OnStart() {
    object.KeepAcrossScenes();
    StartRoutine(Check());
}

Routine IPv6Checker::Check() {
    while (true) {
        co_await Until(Network::IsThere);
        for (const bool ip6 : {false, true}) {
            const std::string host = ip6 ? ConfigFile::IP6Test() : ConfigFile::IP4Test();
            const WebReply reply = co_await WebRequest(host);
            if (!reply.error.empty()) continue;
            IsIP6Only = ip6;
            Debug::Log(ip6 ? "Is IPv6 only" : "Is not IPv6 only");
            co_return;
        }
        co_await Seconds(3);
    }
}

void InternetReachableChecker::OnStart() {
    object.KeepAcrossScenes();
    StartRoutine(Poll());
}

Routine InternetReachableChecker::Poll() {
    while (true) {
        const std::string page = ConfigFile::PublicPage();
        internetIsReachable = Network::IsThere() && (page.empty() || (co_await WebRequest(page)).error.empty());
        co_await Seconds(internetIsReachable ? 10 : 5);
    }
}

void EnableWhenOnline::Describe(Description<EnableWhenOnline>& component) {
    using E = EnableWhenOnline;
    component.Fields<&E::enable, &E::disable, &E::pingTime>();
}

void EnableWhenOnline::OnStart() {
    if (!enable) Debug::LogError("enable or disable objects must be assigned gameobject : ", object.name);
}

void EnableWhenOnline::OnFrame() {
    elapsed += Time::Delta();
    if (elapsed <= pingTime) return;
    elapsed = 0;
    CheckForInternet();
}

void EnableWhenOnline::CheckForInternet() {
    const bool isOnline = Network::IsThere();
    if (enable) enable->SetActive(isOnline);
    if (disable) disable->SetActive(!isOnline);
    if (UITouch* touch = object.Get<UITouch>()) touch->isEnabled = isOnline;
}
