#include "game/social/messaging/Friend.h"

#include "game/core/ConfigFile.h"
#include "game/core/storage/PlayerPreferences.h"
#include "platform/base/Base64.h"
#include "platform/base/Calendar.h"
#include "platform/base/Debug.h"
#include "platform/base/Files.h"
#include "platform/base/Numbers.h"
#include "platform/base/Words.h"

#include <algorithm>

using enum IMFriendStates;

std::int64_t TimeOf(const IMMessage& message) { return Calendar::ReadStamp(message.time); }

// ---- How they stand to each other ----

bool Friend::isFriend() const { return status == STATUS_SEND_ACCEPTED || status == STATUS_RECEIVE_ACCEPTED; }

bool Friend::canSendFriendRequest() const {
    return status == STATUS_STRANGER || status == STATUS_SEND_DENIED || status == STATUS_RECEIVE_DENIED;
}

// ---- The file: one message a line, as Base64 of its JSON ----

static std::string NameFor(std::string_view friendId) {
    std::string name = Text("PM_", ConfigFile::UserId(), '-', friendId);
    std::erase(name, ':');
    return name;
}

static std::filesystem::path FileFor(std::string_view friendId) { return Files::ForUser(NameFor(friendId), ".txt"); }

/// Under which it is stored when the last one was written, though it looks like a file's name.
static std::string LastTimeKey(std::string_view friendId) { return NameFor(friendId) + ".txt"; }

/// Up to when he has read them on this machine. Services that he didn't use then don't know it.
static std::int64_t ReadHere(const std::string& friendId) {
    return Calendar::ReadStamp(PlayerPrefsWrapper::GetString(NameFor(friendId) + " read"));
}

static void SetReadHere(const std::string& friendId, std::int64_t time) {
    PlayerPrefsWrapper::SetString(NameFor(friendId) + " read", Text(time));
}

/// Messages come in the order of their times, except after a server was lost.
static void Sort(std::vector<IMMessage>& messages) {
    std::ranges::stable_sort(messages, {}, TimeOf);
    const auto same = [](const IMMessage& one, const IMMessage& other) {
        return one.time == other.time && one.userID == other.userID;
    };
    messages.erase(std::ranges::unique(messages, same).begin(), messages.end());
}

void Friend::Load() {
    if (std::exchange(isLoaded, true)) return;
    const auto file = Files::Read(FileFor(friendID));
    if (!file) return;
    for (const std::string_view line : SplitText(*file, "\n")) {
        const auto json = FromBase64(Trimmed(line));
        // A line may have been torn when the machine stopped. The others are still good.
        if (!json || json->empty()) continue;
        if (auto message = FromJson<IMMessage>(*json)) messages.push_back(std::move(*message));
    }
    Sort(messages);
}

const std::vector<IMMessage>& Friend::Messages() {
    Load();
    return messages;
}

std::vector<IMMessage> Friend::SaveNewMessages(const std::vector<IMMessage>& received) {
    Load();
    std::string lines;
    std::vector<IMMessage> added;
    for (const IMMessage& message : received) {
        const auto [first, last] = std::ranges::equal_range(messages, TimeOf(message), {}, TimeOf);
        const auto isSame = [&](const IMMessage& known) { return known.userID == message.userID; };
        if (std::any_of(first, last, isSame)) continue;
        lines += ToBase64(ToJson(message)) + '\n';
        added.push_back(message);
    }
    if (added.empty()) return added;
    Sort(added);
    const bool isNewer = messages.empty() || TimeOf(messages.back()) < TimeOf(added.front());
    messages.insert(messages.end(), added.begin(), added.end());
    if (!isNewer) Sort(messages);
    // Some may have waited on one server while he read later ones on another.
    if (const std::int64_t first = TimeOf(added.front()); first <= ReadHere(friendID)) SetReadHere(friendID, first - 1);
    // The line break in front ends a line that was torn.
    Files::Append(FileFor(friendID), '\n' + lines);
    PlayerPrefsWrapper::SetString(LastTimeKey(friendID), lastNewMsgTime());
    return added;
}

void Friend::RemoveLocalData() {
    messages.clear();
    isLoaded = true;
    PlayerPrefsWrapper::SetString(LastTimeKey(friendID), "0");
    std::error_code isMissing;
    std::filesystem::remove(FileFor(friendID), isMissing);
}

// ---- What is new ----

const IMMessage* Friend::LastMessage() {
    Load();
    return messages.empty() ? nullptr : &messages.back();
}

std::string Friend::lastNewMsgTime() {
    const IMMessage* const last = LastMessage();
    return last ? last->time : "0";
}

std::int64_t Friend::LatestTime() {
    if (!isLoaded && !storedTime)
        storedTime = ReadNumber<std::int64_t>(PlayerPrefsWrapper::GetString(LastTimeKey(friendID)));
    if (!isLoaded && storedTime) return *storedTime;
    const IMMessage* const last = LastMessage();
    return last ? TimeOf(*last) : 0;
}

void Friend::MarkAsRead() {
    readTime = lastNewMsgTime();
    SetReadHere(friendID, LatestTime());
}

int Friend::CountUnread(bool onlyWarnings) {
    std::int64_t read = Calendar::ReadStamp(readTime);
    if (LatestTime() > read) read = std::max(read, ReadHere(friendID));
    if (LatestTime() <= read) return 0;
    Load();
    const auto isUnread = [&](const IMMessage& message) {
        return !IsMe(message.userID) && (!onlyWarnings || message.type == "banWarning");
    };
    return int(std::count_if(std::ranges::upper_bound(messages, read, {}, TimeOf), messages.end(), isUnread));
}

int Friend::UnReadMessageCount() { return CountUnread(false); }
int Friend::UnReadWarningCount() { return CountUnread(true); }
