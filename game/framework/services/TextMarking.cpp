/*
 * Has texts marked by a language model over the web and remembers the answers. GetMarked() first
 * searches MarkedTextList for the pair of text and prompt. If it isn't there, Ask() builds a
 * request from the prompt's row, sends it and takes the marked text out of the reply, which is
 * then added to the list. What differs between the services stands in a MarkingService, chosen by
 * the settings at each use.
 */
#include "game/framework/services/TextMarking.h"

#include "game/core/text/TextTools.h"
#include "game/framework/services/ApplicationConfig.h"
#include "game/framework/services/TimerUtil.h"
#include "platform/base/Table.h"
#include "platform/base/Unicode.h"
#include "platform/base/Words.h"
#include "platform/net/Web.h"

#include <nlohmann/json.hpp>

namespace framework {

// ---- Prompts ----

namespace {

struct PromptList {
    std::vector<PromptItem> Items;

    static void Describe(Description<PromptList>& list) { list.Fields<&PromptList::Items>(); }
};
const RegisterTable<PromptList> registerPrompts("PromptList");

} // namespace

void PromptItem::Describe(Description<PromptItem>& item) {
    using I = PromptItem;
    item.Fields<&I::Name, &I::System, &I::User, &I::SoundStability, &I::SoundSimilarity, &I::SoundStyle, &I::SoundSpeed,
                &I::UseSpeakerBoost>();
}

const std::vector<PromptItem>& PromptItem::All() { return Table<PromptList>("PromptList").Items; }

std::vector<std::string> PromptItem::GetItemsNames() {
    std::vector<std::string> names;
    for (const PromptItem& item : All()) names.push_back(item.Name);
    return names;
}

// The index fits All() as well as GetItemsNames(), which keeps the same order. An unknown name
// gives -1, and of several rows with one name the first is found.
int PromptItem::GetIndex(std::string_view name) {
    const auto found = std::ranges::find(All(), name, &PromptItem::Name);
    return found == All().end() ? -1 : int(found - All().begin());
}

const PromptItem* PromptItem::Find(std::string_view name) {
    const int index = GetIndex(name);
    // An empty name means no prompt, even if there is a row without a name.
    return name.empty() || index < 0 ? nullptr : &All()[std::size_t(index)];
}

bool PromptItem::HasMarking(std::string_view name) {
    const PromptItem* const item = Find(name);
    return item && !(item->System.empty() && item->User.empty());
}

// ---- What is known already ----

MarkedArabicItem* MarkedTextList::Find(std::string_view text, std::string_view prompt) {
    // Both have to match: the same text under another prompt is an entry of its own.
    const auto found = std::ranges::find_if(
        Items, [&](const MarkedArabicItem& item) { return item.Text == text && item.Prompt == prompt; });
    return found == Items.end() ? nullptr : &*found;
}

static std::string LabelOf(std::string_view text) {
    std::u16string line = ToUtf16(Trimmed(text));
    std::erase(line, u'\n');
    const bool isLong = line.size() > 60;
    if (isLong) line.resize(60);
    // The dots stand in front because ToArabic() prepares the line for drawing from left to right,
    // where its end is at the left. Lengths count in UTF-16: 60 stay whole, 61 are cut to 60.
    return (isLong ? "..." : "") + UTILES::ToArabic(ToUtf8(line));
}

MarkedArabicItem& MarkedTextList::AddText(std::string text, std::string markedText, std::string prompt) {
    // Braces evaluate their parts from left to right, so LabelOf() reads the text before the next
    // part moves it away. LastGenText begins empty and is filled by SetLastGenText().
    return Items.emplace_back(
        MarkedArabicItem{LabelOf(text), std::move(text), std::move(markedText), {}, std::move(prompt)});
}

std::string MarkedTextList::GetLastGenText(std::string_view text, std::string_view prompt) {
    const MarkedArabicItem* const item = Find(text, prompt);
    return item ? item->LastGenText : "";
}

void MarkedTextList::SetLastGenText(std::string_view text, std::string_view prompt, const std::string& markedText) {
    MarkedArabicItem* const item = Find(text, prompt);
    if (!item) return Debug::LogError("MarkedTextList Not able to find text : ", text);
    item->MarkedText = item->LastGenText = markedText;
}

// ---- Services ----

namespace {

using nlohmann::json;

/// How one of them is spoken to.
struct MarkingService {
    std::string (*address)(const std::string& key);
    bool sendsKeyAsHeader;
    json (*request)(const std::string& system, const std::string& user);
    json::json_pointer answer; // where the text stands in a reply
};

json Message(const char* role, const std::string& text) {
    return {{"role", role}, {"content", {{{"type", "text"}, {"text", text}}}}};
}

json ChatRequest(const std::string& system, const std::string& user) {
    json messages = json::array();
    if (!system.empty()) messages.push_back(Message("system", system));
    messages.push_back(Message("user", user));
    return {{"model", "gpt-3.5-turbo"}, {"messages", messages},          {"response_format", {{"type", "text"}}},
            {"temperature", 1},         {"max_completion_tokens", 2048}, {"top_p", 1},
            {"frequency_penalty", 0},   {"presence_penalty", 0}};
}

json GeminiRequest(const std::string& system, const std::string& user) {
    const auto content = [](const std::string& text) { return json{{"parts", {{{"text", text}}}}}; };
    // The list is spelled out with json::array(), since the library can take braces around a
    // single value for that value itself.
    json request{{"contents", json::array({content(user)})}};
    // Without a system text the field is left out instead of being sent empty.
    if (!system.empty()) request["system_instruction"] = content(system);
    return request;
}

const MarkingService& Service() {
    // The entries stand in the order of MarkingModels, whose value is the index below, so a new
    // model needs its entry at the same place. The array is built once, but the addresses read
    // markingServer at each call, so a changed setting still takes effect.
    static const MarkingService services[] = {
        {[](const std::string&) { return ApplicationConfig::Instance().markingServer + "/v1/chat/completions"; }, true,
         ChatRequest, json::json_pointer("/choices/0/message/content")},
        {[](const std::string& key) {
             return ApplicationConfig::Instance().markingServer +
                    "/v1beta/models/gemini-1.5-flash:generateContent?key=" + key;
         },
         false, GeminiRequest, json::json_pointer("/candidates/0/content/parts/0/text")},
    };
    return services[std::size_t(ApplicationConfig::Instance().markingModel)];
}

} // namespace

std::string MarkingManager::CreateRequestBody(std::string_view text, std::string_view prompt) {
    const PromptItem* const item = PromptItem::Find(prompt);
    // The prompt's own words go on a line before the text. With an unknown prompt, or one without
    // such words, the text is sent alone.
    const std::string user = item && !item->User.empty() ? Text(item->User, '\n', text) : std::string(text);
    // Broken UTF-8 is sent as replacement characters; by default dump() would throw on it.
    return Service().request(item ? item->System : "", user).dump(-1, ' ', false, json::error_handler_t::replace);
}

std::string MarkingManager::ProcessResponse(std::string_view response) {
    // Parsing without exceptions gives a discarded value for what isn't JSON. The place is tested
    // before it is read, because a reply that reports an error needn't have a text there. An empty
    // result means that there was no usable answer.
    const json reply = json::parse(response, nullptr, false);
    const json::json_pointer& place = Service().answer;
    if (reply.is_discarded() || !reply.contains(place) || !reply[place].is_string()) return {};
    return std::string(Trimmed(reply[place].get_ref<const std::string&>()));
}

// An unset variable gives null, of which no string may be made, so it counts as an empty key.
static std::string Key() {
    const char* const key = std::getenv("TOLVANE_MARKING_KEY");
    return key ? key : "";
}

bool MarkingManager::HasKey() { return !Key().empty(); }

// The parameters are taken by value, as the routine goes on after its caller has returned. When it
// fails, getText isn't called and the log alone tells why.
static Routine Ask(std::string text, std::string prompt, MarkingManager::GetText getText) {
    const std::string key = Key();
    if (key.empty()) co_return Debug::LogError("Request failed: there is no key for the marking service");
    WebForm form;
    form.json = MarkingManager::CreateRequestBody(text, prompt);
    if (Service().sendsKeyAsHeader) form.bearer = key;
    const std::string address = Service().address(key); // holds the key, so it is never logged
    const WebReply reply = co_await WebRequest(address, form);
    // The body can say what the service didn't accept, so it is logged before an error ends the
    // routine.
    if (reply.status == 400) Debug::LogError("Bad Request Response: ", reply.body);
    if (!reply.error.empty()) co_return Debug::LogError("Request failed: ", reply.error);
    Debug::Log("Response: ", reply.body);
    const std::string marked = MarkingManager::ProcessResponse(reply.body);
    if (!marked.empty() && getText) getText(marked);
}

RoutineHandle MarkingManager::GetArabicMarking(std::string text, std::string prompt, GetText getText) {
    return TimerUtil::CallRoutine(Ask(std::move(text), std::move(prompt), std::move(getText)));
}

RoutineHandle MarkingManager::GetArabicMarking(std::string text, GetText getText) {
    // The prompt is the one set at the moment of the call; a later change of the setting doesn't
    // affect this request.
    return GetArabicMarking(std::move(text), ApplicationConfig::Instance().currentPrompt, std::move(getText));
}

RoutineHandle MarkingManager::GetMarked(std::string text, std::string prompt, GetText getText) {
    if (const MarkedArabicItem* known = MarkedTextList::Find(text, prompt)) {
        // Gets a copy, as the callback may change the list while it runs. It is called before
        // GetMarked() returns, so the handle is empty, and getText has to be set.
        getText(std::string(known->MarkedText));
        return {};
    }
    // Holds copies, since it runs when the reply has come. The entry is added before getText is
    // called, so that asking for the same text from in there finds it.
    const auto keep = [text, prompt, getText](const std::string& marked) {
        MarkedTextList::AddText(text, marked, prompt);
        getText(marked);
    };
    return GetArabicMarking(text, prompt, keep);
}

} // namespace framework
