/*
 * Works out how far the player is towards a locked car, from the servers' product configurations
 * and the counts in his GameData. StepsToCar::To is the one source for this: the button beside the
 * car, the button to the page and the page itself all ask it afresh instead of keeping a count. A
 * step is either a film, which goes to AdManager, or an invitation copied to the clipboard. The
 * last part is the receiving end of such an invitation: it finds the link in the clipboard and
 * reports it to the services named there.
 */
#include "game/garage/economy/CarsToWin.h"

#include "game/backend/Ask.h"
#include "game/backend/LocalServices.h"
#include "game/backend/gamedata/GameData.h"
#include "game/backend/messages/Bundles.h"
#include "game/backend/messages/StartUp.h"
#include "game/community/rewards/PrizeCards.h"
#include "game/core/ConfigFile.h"
#include "game/core/text/Translations.h"
#include "game/garage/CameraRotate.h"
#include "game/garage/InstantiateCars.h"
#include "game/garage/ToggleUnlockButton.h"
#include "game/garage/economy/AdManager.h"
#include "game/startup/NetworkChecker.h"
#include "game/ui/screens/GuiManager.h"
#include "game/ui/screens/Manager.h"
#include "game/ui/widgets/UILabelDynamic.h"
#include "platform/base/Base64.h"
#include "platform/device/Device.h"
#include "platform/scene/Time.h"
#include "platform/ui/UIControls.h"
#include "platform/ui/UIGauges.h"
#include "platform/ui/UITexture.h"

static const Register<WinCarButton> registerWinCarButton;
static const Register<VideoCarsButton> registerVideoCarsButton;
static const Register<VideoCars> registerVideoCars;
static const Register<AcceptInvitationButton> registerAcceptButton;

// ---- How far he is ----

std::optional<StepsToCar> StepsToCar::To(const CarInformations& car) {
    const NetworkChecker* const servers = NetworkChecker::Instance.Get();
    // None has several meanings here: he has the car, or no configurations have come. Further down
    // it also means that the car isn't among them or that neither count is set. Callers who must
    // tell these apart check for themselves, as WayToGet does.
    if (!car.IsLocked() || !servers || servers->productConfigurations.empty()) return {}; // nobody answered yet
    const ProductConfiguration* const needed = servers->GetProductConfigById(car.carID);
    if (!needed) return {};
    const auto countIn = [](const std::map<std::string, int>& counts, const std::string& id) {
        const auto found = counts.find(id);
        // An id that isn't in the map hasn't been counted yet, which is 0 and not an error.
        return found == counts.end() ? 0 : found->second;
    };
    const GameData& player = GameData::Current();
    // Films take precedence: with both maxima set, invitations don't count. Films are counted
    // under the car's id, but invitations under the configuration's id, which is also the one that
    // Invite passes on.
    if (needed->maxAdCount > 0)
        return StepsToCar{false, countIn(player.ad_video_watched_cars, car.carID), needed->maxAdCount};
    if (needed->maxShareCount > 0)
        return StepsToCar{true, countIn(player.share_clicked, needed->id), needed->maxShareCount};
    return {};
}

// Capped, so that 23 steps of 20 read "20/20".
std::string StepsToCar::Count() const { return Text(std::min(done, needed), '/', needed); }

// ---- Beside the car ----

void WinCarButton::Describe(Description<WinCarButton>& button) {
    using W = WinCarButton;
    button.Fields<&W::button, &W::plate, &W::label, &W::count, &W::progress>();
    button.Messages<&W::TakeStep>();
}

void WinCarButton::ShowStepsTo(const CarInformations& car) {
    const auto steps = StepsToCar::To(car);
    button->SetActive(steps && steps->done < steps->needed);
    // Past this line steps has a value, and done < needed with a count from 0 up keeps the
    // division below from having a zero divisor. With 3 of 20 the bar stands at 0.15.
    if (!button->IsActiveItself()) return;
    shown = InstantiateCars::Find(car.carID);
    plate->icon = steps->byFriends ? "icons/user-plus" : "icons/film-strip";
    label->SetTextKey(steps->byFriends ? "Win it with friends" : "Win it with films");
    count->text = steps->Count();
    progress->value = float(steps->done) / float(steps->needed);
}

/// As friends reach it, who have machines of their own.
static std::string InvitationsForFriends() {
    const std::string address = ConfigFile::Invitations(), open = LocalServices::AddressForFriends();
    // The player's own services have an address that works on his machine only. If they are open
    // to others, that beginning is replaced and the rest of the address kept; otherwise the
    // address stays as it is.
    const bool isHere = !open.empty() && address.starts_with(ConfigFile::ownServices);
    return isHere ? open + address.substr(ConfigFile::ownServices.size()) : address;
}

/// Copies an invitation that says who sends it, and for which car.
static void Invite(const std::string& carId) {
    const ProductConfiguration* const car = NetworkChecker::Instance->GetProductConfigById(carId);
    // StepsToCar::To looks up the invitations under this same id. The car's own id serves when
    // there is no configuration.
    const std::string id = car ? car->id : carId;
    const std::string data = ToBase64(ConfigFile::UserId() + ';' + id + ';' + GameConfig::bundleIdentifier());
    Device::SetClipboard(Translations::Get("Help me win a car, and drive with me:") + ' ' +
                         ConfigFile::GooglePlayUrl() + '\n' + InvitationsForFriends() + "?data=" + data);
    GameData::Share(id);
    Dialogs::ShowCustomMessage(Translations::Get("Invitation to win copied"));
}

void WinCarButton::TakeStep() {
    // Asked again at the click, because the car may have been won since the button was filled.
    const auto steps = shown ? StepsToCar::To(*shown) : std::nullopt;
    if (!steps) return;
    if (steps->byFriends) Invite(shown->carID);
    else AdManager::ShowAdPlaylist(shown->carID);
}

// ---- All of them ----

void VideoCarsButton::Describe(Description<VideoCarsButton>& button) { button.Messages<&VideoCarsButton::OnClick>(); }

void VideoCarsButton::OnClick() { GuiManager::SetGui("VideoCars"); }

void VideoCarsButton::OnEnable() {
    CallEvery(0.5f, [this] { Refresh(); }); // the servers may answer later
}

void VideoCarsButton::Refresh() {
    bool isAnyLeft = false;
    for (const CarInformations* car : Object::FindAll<CarInformations>()) {
        const auto steps = StepsToCar::To(*car);
        // A car that is won in this round still counts as left. The next round, half a second
        // later, finds it unlocked and without steps.
        isAnyLeft |= steps.has_value();
        const bool isWon = steps && steps->done >= steps->needed; // by friends, or by films on another machine
        // While the garage is covered the car stays locked, so a later round finds it won again
        // and gives it then. Once unlocked it has no steps any more, so the ceremony isn't
        // repeated.
        if (isWon && !CameraRotate::IsCovered()) ToggleUnlockButton::Instance->UnlockCar(car->carID);
    }
    object.FindChild("New")->Get<UITexture>()->SetEnabled(isAnyLeft);
    // Stores the new state and compares the old one. The rest runs only on a change, so the panel
    // isn't rebuilt twice a second.
    if (std::exchange(object.Get<UIButton>()->isEnabled, isAnyLeft) == isAnyLeft) return;
    ToggleUnlockButton& panel = *ToggleUnlockButton::Instance;
    if (panel.currentCar) panel.ShowLock(*panel.currentCar); // now it knows how to win it
}

void VideoCars::Describe(Description<VideoCars>& page) { page.Fields<&VideoCars::cars>(); }

void VideoCars::OnStart() {
    std::vector<std::string> ids, ways;
    // Two passes put the cars won by films before those won by friends.
    for (const bool byFriends : {false, true})
        for (const CarInformations* car : Object::FindAll<CarInformations>()) {
            const auto steps = StepsToCar::To(*car);
            if (!steps || steps->byFriends != byFriends) continue;
            ids.push_back(car->carID);
            ways.push_back(Translations::Get(byFriends ? "Friends" : "Films") + ' ' + steps->Count());
        }
    cars->Show(ids);
    const auto& cards = cars->object.Children();
    // Texts and cards are matched by position, so the cards must stand in the order of ids. The
    // shorter of the two lists sets the limit.
    for (std::size_t i = 0; i < std::min(cards.size(), ways.size()); ++i)
        cards[i]->FindChild("Way")->GetInChildren<UILabel>()->text = ways[i];
}

// ---- Those who come ----

void AcceptInvitationButton::Describe(Description<AcceptInvitationButton>& button) {
    button.Messages<&AcceptInvitationButton::OnClick>();
}

Invitation AcceptInvitationButton::InvitationIn(std::string_view text) {
    constexpr std::string_view path = "/store/invitation.php?data=";
    // Searches backwards from the path, so that an earlier link is passed over: Invite itself
    // writes the store's link in front of the invitation. If one of the searches finds nothing,
    // the next line returns before a position is used.
    const std::size_t end = text.find(path), scheme = text.rfind("://", end), begin = text.rfind("http", scheme);
    if (end == text.npos || scheme == text.npos || begin == text.npos) return {};
    const std::string_view data = text.substr(end + path.size());
    // The data ends at the first white space, or with the text: "abc bye" after the path gives
    // "abc".
    return {std::string(text.substr(begin, end - begin)), std::string(data.substr(0, data.find_first_of(" \t\r\n")))};
}

static Routine VisitFriend(std::string services) {
    constexpr double patience = 10; // seconds
    NetworkChecker::Instance->Visit(services);
    const double end = Time::RealNow() + patience;
    // Ends with a token or after ten seconds. Accept asks in both cases, and a failure shows in
    // its message.
    co_await Until([end] { return !ConfigFile::UserToken().empty() || Time::RealNow() > end; });
}

/// It counts at the services that it comes from, where the player may never have been. Whom he meets meanwhile would be
/// lost when he is at home again, so he waits.
static Routine Accept(std::string services, std::string data) {
    // The slash makes the comparison end at a whole address. Without it, one that ends in port
    // 1200 would pass for one with port 12008.
    const bool isElsewhere = !InvitationsForFriends().starts_with(services + '/');
    const LoadingSign sign("ConnectingToServer", isElsewhere);
    if (isElsewhere) co_await VisitFriend(services);
    const Questions::AcceptInvitation wish{data};
    float patience = 10; // seconds
    const auto reply = co_await Ask(wish, patience);
    // Goes home before the message and whatever the reply was, so that a refusal doesn't leave him
    // at the other services.
    if (isElsewhere) NetworkChecker::Instance->GoHome();
    // Three outcomes: accepted; heard but refused, with the services' own reason; or not heard at
    // all, which asks him to try again.
    Dialogs::ShowCustomMessage(Translations::Get(reply            ? "Welcome! Your friend is a step closer to a car."
                                                 : reply.wasHeard ? reply.failure
                                                                  : "ConnectThenTryAgain title"));
}

void AcceptInvitationButton::OnClick() {
    static RoutineHandle accepting; // to its end, wherever he goes meanwhile
    // A second click does nothing while one is under way. Two at once could send him home while
    // the other still waits for its reply.
    if (accepting.IsRunning()) return;
    const auto [services, data] = InvitationIn(Device::Clipboard());
    // Also covers a link with nothing behind "data=".
    if (data.empty()) Dialogs::ShowCustomMessage(Translations::Get("Copy your friend's invitation first."));
    else accepting = NetworkChecker::Instance->StartRoutine(Accept(services, data));
}
