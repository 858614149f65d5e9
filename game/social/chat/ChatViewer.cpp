/*
 * Keeps the newest lines of the room's chat and stacks them on the screen anew in each frame. New
 * lines, old ones fetched on enabling and notices of players who left all end in one list, the
 * latest first, which is never longer than there are rows to show it. Writing switches between the
 * button and the input line. Text that was left unfinished waits in the ChatManager under the
 * room's channel, so it needs that instance, and the next opening takes it from there.
 */
#include "game/social/chat/ChatViewer.h"

#include "game/cars/input/XInput.h"
#include "game/core/PlayerIds.h"
#include "game/core/text/Translations.h"
#include "game/multiplayer/ServerClock.h"
#include "game/social/chat/ChatManager.h"
#include "game/social/messaging/PlayerConfig.h"
#include "game/ui/screens/GuiManager.h"
#include "platform/base/Colors.h"
#include "platform/net/Rooms.h"
#include "platform/scene/Time.h"
#include "platform/ui/UICamera.h"

static const Register<ChatViewer> registerViewer;

static constexpr double ShownFor = 10; // seconds

void ChatViewer::Describe(Description<ChatViewer>& viewer) {
    using V = ChatViewer;
    viewer.Fields<&V::rows, &V::openButton, &V::writing, &V::userInput, &V::above>();
    viewer.Messages<&V::Open, &V::DoSendInGame>();
}

void ChatViewer::OnEnable() {
    ChatManager::OnReceiveChatMessage.ListenWhileRunning(*this, &ChatViewer::OnLines);
    Rooms::playerLeft.ListenWhileRunning(*this, &ChatViewer::OnPlayerLeft);
    Recall();
    StepBack();
}

/// Who comes later, or from the waiting room, finds what was said before when he opens the chat.
void ChatViewer::Recall() {
    if (!ChatManager::Instance) return;
    said.clear();
    const std::string room = ChatManager::RoomChannel();
    OnLines(room, ChatManager::Instance->Lines(room));
    // Add has stamped them all with the present, so each is set back by its age. One sent 4000 ms
    // ago counts as heard 4 s ago and stays for 6 more; one older than 10 s shows only in the open
    // chat. A time ahead of the server's clock counts as age 0.
    for (Said& old : said) {
        const std::int64_t age = ServerClock::ServerTime() - old.line.TimeInMilliseconds();
        old.heard -= double(std::max<std::int64_t>(age, 0)) / 1000;
    }
}

void ChatViewer::OnDisable() {
    if (isOpen && userInput && ChatManager::Instance) Unsent() = userInput->text; // another place comes
    InFront::OnDisable();
    isOpen = false;
}

void ChatViewer::OnLines(std::string channel, std::vector<ChatMessage> added) {
    if (channel != ChatManager::RoomChannel()) return;
    const auto hasCome = [](const Said& old) { return old.line.Message == JoinNotice; };
    for (const ChatMessage& line : added) {
        // His own notice isn't listed and removes the join notices before it, while later ones
        // stay: of A, B, himself and C only C's is left.
        const bool isOwnNotice = line.Message == JoinNotice && IsMe(line.SenderId);
        if (isOwnNotice) std::erase_if(said, hasCome); // the others were there before him
        else Add(line);
    }
}

void ChatViewer::OnPlayerLeft(RoomPlayer& player) { Add({.SenderName = player.nickname, .Message = LeaveNotice}); }

void ChatViewer::Add(const ChatMessage& line) {
    said.insert(said.begin(), {line, Time::RealNow()});
    if (said.size() > rows->Children().size()) said.resize(rows->Children().size());
}

// ---- Writing ----

std::string& ChatViewer::Unsent() { return ChatManager::Instance->Unsent(ChatManager::RoomChannel()); }

void ChatViewer::Open() {
    if (PlayerConfig::isBanned) return void(PlayerConfig::TellWhy());
    isOpen = true;
    Enter();
    // The store is emptied as its text moves into the line, so what is sent now doesn't come back
    // at the next opening.
    userInput->SetText(std::exchange(Unsent(), ""));
    writing->SetActive(true);
    openButton->SetActive(false);
    UICamera::Select(&userInput->object);
}

void ChatViewer::StepBack() {
    isOpen = false;
    Leave();
    writing->SetActive(false);
    openButton->SetActive(true);
}

void ChatViewer::DoSendInGame() {
    const std::string text = userInput->text, room = ChatManager::RoomChannel();
    StepBack();
    if (PlayerConfig::isBanned) return void(PlayerConfig::TellWhy()); // since he began to write
    // Only a line that was refused while the channel isn't joined is kept for later and brings the
    // message.
    if (ChatManager::Instance->DoSend(room, text) || ChatManager::Instance->IsIn(room)) return;
    Unsent() = text;
    Dialogs::ShowCustomLabelMessage(Translations::Get("ServerNotRespondingTryLater"), ColorNamed("signal"), 3);
}

/// While one drives, and on the screen that it is a part of.
bool ChatViewer::HasKeys() const { return XInput::AreTheCars() || GuiManager::IsInFront(object.Root()); }

/// Escape takes the focus from the line, and so does a press beside it. The latter may have been meant for the road, or has
/// opened something; then he goes on later.
void ChatViewer::OnFrame() {
    if (!isOpen && HasKeys() && Input::Take(XInput::GetKeyFor("Chat"))) Open();
    if (isOpen && !object.Holds(UICamera::Selected())) {
        const bool goesOn = UICamera::LeftLine() == &userInput->object || !GuiManager::IsInFront(object);
        if (goesOn) Unsent() = userInput->text;
        StepBack();
    }
    ShowLines();
}

// ---- Reading ----

/// How high the lines may grow.
float ChatViewer::Room() const {
    // The lowest bottom edge among the things that overlap the rows sideways, measured in the
    // rows' own space. What lies beside them or merely touches their edge sets no limit, and
    // without any overlap there is none.
    float room = std::numeric_limits<float>::max();
    const Rect ground = UIBoxOf(*rows);
    for (const Ref<Object>& other : above) {
        const auto taken = UIBoundsOf(*other);
        if (!taken) continue;
        const Vector3 low = rows->ToLocal({taken->low.x, taken->low.y, 0});
        const Vector3 high = rows->ToLocal({taken->high.x, taken->high.y, 0});
        if (low.x < ground.high.x && high.x > ground.low.x) room = std::min(room, low.y);
    }
    return room;
}

void ChatViewer::ShowLines() {
    constexpr float gap = 4, around = 12;
    const UIArea& place = *object.Get<UIArea>(); // the lines keep to the side where it hangs
    const float room = Room();
    float top = 0;
    std::size_t entry = 0;
    for (Object* row : rows->Children()) {
        // The entry moves on only with a row that is shown, so the first line that is too old
        // hides the rows after it as well.
        const bool isShown =
            top < room && entry < said.size() && (isOpen || Time::RealNow() < said[entry].heard + ShownFor);
        row->SetActive(isShown);
        if (!isShown) continue;
        const ChatMessage& line = said[entry++].line;
        UILabel& label = *row->GetInChildren<UILabel>();
        const bool isNotice = line.Message == JoinNotice || line.Message == LeaveNotice;
        label.text = isNotice ? Sentence(line.SenderName + ' ' + TextOf(line)) : SaidBy(line.SenderName, TextOf(line));
        UIArea& area = *row->Get<UIArea>();
        area.size = label.TextSize() + Vector2(around * 1.5f, around / 1.5f);
        area.from.x = area.to.x = area.pivot.x = place.pivot.x;
        area.mirrors = place.mirrors;
        area.offset.y = top;
        top += area.size.y + gap;
        if (top > room) row->SetActive(false); // nor do older ones
    }
}
