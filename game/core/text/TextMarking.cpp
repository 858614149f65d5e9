/*
 * Has a web service mark a text according to a named prompt and hands the result to a callback.
 * GetMarked first looks into MarkedTextList and answers from there at once; otherwise it starts
 * Mark, which sends the request, waits, stores the answer and then calls back. RequestBody and
 * MarkedText turn texts into JSON and back, with all that differs between the services kept in a
 * MarkingService. After a failure the callback isn't called at all, so nothing may depend on its
 * coming.
 */
#include "game/core/text/TextMarking.h"

#include "game/core/ApplicationConfig.h"
#include "game/core/scene/TimerUtil.h"
#include "platform/base/Table.h"
#include "platform/base/Words.h"
#include "platform/net/Web.h"
#include "platform/ui/UILabel.h"

#include <nlohmann/json.hpp>

static const Register<MarkingManager> registerButton;
static const RegisterTable<std::vector<PromptItem>> registerPrompts("PromptList");
static const RegisterTable<std::vector<MarkedArabicItem>> registerMarked("MarkedTextList");

void PromptItem::Describe(Description<PromptItem>& item) {
    item.Fields<&PromptItem::Name, &PromptItem::System, &PromptItem::User>();
}

void MarkedArabicItem::Describe(Description<MarkedArabicItem>& item) {
    using M = MarkedArabicItem;
    item.Fields<&M::Text, &M::Prompt, &M::MarkedText>();
}

std::vector<MarkedArabicItem>& MarkingManager::MarkedTextList() {
    return OwnTable<std::vector<MarkedArabicItem>>("MarkedTextList");
}

// ---- Services ----

namespace {

using nlohmann::json;

/// How one of them is spoken to.
struct MarkingService {
    // A function, since the server stands in the configuration and one service wants the key
    // within its address.
    std::string (*address)(const std::string& key);
    bool sendsKeyAsHeader;
    json (*request)(const std::string& system, const std::string& user);
    json::json_pointer answer; // where the text stands in a reply
};

json Message(const char* role, const std::string& text) {
    // The innermost braces make an object and those around it a list with this one part. With one
    // pair fewer, the content would be the object itself.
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
    json request{{"contents", json::array({content(user)})}};
    // This service takes the system text in a field of its own, where ChatRequest makes it the
    // first message. Both leave it out when it is empty.
    if (!system.empty()) request["system_instruction"] = content(system);
    return request;
}

const MarkingService& Service() {
    static const MarkingService services[] = {
        {[](const std::string&) { return ApplicationConfig::Instance().markingServer + "/v1/chat/completions"; }, true,
         ChatRequest, json::json_pointer("/choices/0/message/content")},
        {[](const std::string& key) {
             return ApplicationConfig::Instance().markingServer +
                    "/v1beta/models/gemini-1.5-flash:generateContent?key=" + key;
         },
         false, GeminiRequest, json::json_pointer("/candidates/0/content/parts/0/text")},
    };
    // The value of markingModel is the index, so the order of the entries has to follow its
    // values, and a new value needs an entry here.
    return services[std::size_t(ApplicationConfig::Instance().markingModel)];
}

} // namespace

static std::string RequestBody(const std::string& text, const std::string& prompt) {
    // An unknown prompt sends the text alone. With a prompt whose User is "Mark this:", the
    // service gets that line and the text below it.
    std::string system, user = text;
    for (const PromptItem& item : Table<std::vector<PromptItem>>("PromptList")) {
        if (item.Name != prompt) continue;
        system = item.System;
        if (!item.User.empty()) user = item.User + '\n' + text;
    }
    // Bytes that aren't valid UTF-8 are replaced, as dump would otherwise throw on them.
    return Service().request(system, user).dump(-1, ' ', false, json::error_handler_t::replace);
}

/// Empty when there is no text in the reply.
static std::string MarkedText(const std::string& response) {
    // With false for exceptions, a reply that isn't JSON gives a discarded value instead of
    // throwing.
    const json reply = json::parse(response, nullptr, false);
    const json::json_pointer& place = Service().answer;
    // The order matters: only a place that `contains` has found may be read, and only a string may
    // be taken as one.
    if (reply.is_discarded() || !reply.contains(place) || !reply[place].is_string()) return {};
    return std::string(Trimmed(reply[place].get_ref<const std::string&>()));
}

static std::string Key() {
    const char* const key = std::getenv("TOLVANE_MARKING_KEY");
    // getenv gives null for a variable that isn't set, and a string must not be made from null.
    return key ? key : "";
}

// The parameters are taken by value because they must outlive the wait for the reply; references
// could point to strings that are gone by then.
static Routine Mark(std::string text, std::string prompt, MarkingManager::GetText getText) {
    const std::string key = Key();
    if (key.empty()) co_return Debug::LogError("Request failed: there is no key for the marking service");
    WebForm form;
    form.json = RequestBody(text, prompt);
    if (Service().sendsKeyAsHeader) form.bearer = key;
    const std::string address = Service().address(key); // holds the key, so it is never logged
    const WebReply reply = co_await WebRequest(address, form);
    if (reply.status == 400) Debug::LogError("Bad Request Response: ", reply.body);
    if (!reply.error.empty()) co_return Debug::LogError("Request failed: ", reply.error);
    Debug::Log("Response: ", reply.body);
    const std::string marked = MarkedText(reply.body);
    // Nothing is stored for an empty answer, so the same text is sent again next time.
    if (marked.empty()) co_return;
    MarkingManager::MarkedTextList().push_back({text, prompt, marked});
    // Passes the local copy and not the entry in the list, which could move if the callback made
    // the list grow.
    getText(marked);
}

// A stored answer needs the same text and the same prompt name. The callback then runs before this
// returns, and the handle is empty. The service isn't compared, so answers stay in use after
// markingModel changes.
RoutineHandle MarkingManager::GetMarked(std::string text, std::string prompt, GetText getText) {
    for (const MarkedArabicItem& item : MarkedTextList())
        if (item.Text == text && item.Prompt == prompt) return getText(item.MarkedText), RoutineHandle();
    return TimerUtil::CallRoutine(Mark(std::move(text), std::move(prompt), std::move(getText)));
}

// ---- The button ----

void MarkingManager::Describe(Description<MarkingManager>& button) {
    button.Fields<&MarkingManager::label>();
    button.Messages<&MarkingManager::OnClick>();
}

void MarkingManager::OnClick() {
    // The reply may come much later, so the callback holds the label and not the button, and
    // checks it before writing. The marked text replaces the original on the label, and a further
    // click sends what stands there then.
    GetMarked(label->text, ApplicationConfig::Instance().currentPrompt, [label = label](const std::string& marked) {
        if (label) label->text = marked;
    });
}
