#include "game/social/chat/ChatFilter.h"

#include "game/backend/Ask.h"
#include "game/backend/messages/Chat.h"
#include "game/core/storage/Stored.h"
#include "game/startup/NetworkChecker.h"
#include "platform/base/Base64.h"
#include "platform/base/Files.h"
#include "platform/base/Words.h"

static const Register<ChatFilter> registerChatFilter;

static constexpr Stored<std::string, Preferences> listTime{"filter_list_timestamp", "0"};

namespace {

std::filesystem::path Cache() { return Files::Data() / "filter_list.txt"; }

std::optional<WordFilter> ReadCache() {
    const auto text = Files::Read(Cache());
    const auto json = text ? FromBase64(*text) : std::nullopt;
    return json ? FromJson<WordFilter>(*json) : std::nullopt;
}

} // namespace

void ChatFilter::OnStart() {
    if (const auto cached = ReadCache()) filter = cached->filter_list;
    else listTime = "0"; // so that the servers send it again
    StartRoutine(Download());
}

Routine ChatFilter::Download() {
    const Questions::GetWordFilter question{listTime};
    while (true) {
        co_await Until(NetworkChecker::CheckInternetConnection);
        const auto reply = co_await Ask(question);
        if (!reply.wasHeard) {
            co_await RealSeconds(5);
            continue;
        }
        if (!reply || !reply.is_new) co_return;
        filter = reply.filter_list;
        if (Files::Replace(Cache(), ToBase64(ToJson<WordFilter>(reply)))) listTime = reply.update_time;
        co_return;
    }
}

std::string ChatFilter::ProcessText(const std::string& text) const {
    return Trimmed(text).empty() ? "" : WithoutWords(text, filter);
}
