/*
 * Cycles through a few choices on each click, in words or in minutes, with After() as the shared
 * rule for what comes next. Neither button keeps a copy of the choice: it is read from storage,
 * stepped, written back and then shown. Enabling a button checks the stored value first and
 * replaces one that isn't offered. The button for words also sends its choice on to a listener.
 */
#include "game/ui/widgets/OptionCyclers.h"

#include "game/core/text/Translations.h"
#include "platform/base/Words.h"

static const Register<qumel_selectFromList> registerSelectFromList;
static const Register<qumel_changeTimeButton> registerChangeTime;

/// The one after it; the first one after the last, and where it isn't among them.
template <class Option>
static const Option& After(const std::vector<Option>& options, const Option& current) {
    // Needs at least one option, which the callers check. With 3, 5 and 10, a current 5 gives 10,
    // while 10 and an unknown 7 both give 3.
    const auto found = std::ranges::find(options, current);
    return found == options.end() || found + 1 == options.end() ? options.front() : *(found + 1);
}

// ---- Words ----

void qumel_selectFromList::Describe(Description<qumel_selectFromList>& button) {
    using Q = qumel_selectFromList;
    button.Fields<&Q::list, &Q::label, &Q::prefKey, &Q::forwardTo, &Q::function>();
    button.Messages<&Q::OnClick>();
}

void qumel_selectFromList::OnEnable() {
    if (list.empty()) return;
    const std::string known = PlayerPrefsWrapper::GetString(prefKey);
    // Goes through Choose() even when the choice stays the same, so that the listener hears it at
    // each enabling.
    Choose(std::ranges::count(list, known) ? known : list.front());
}

void qumel_selectFromList::OnClick() {
    if (!list.empty()) Choose(After(list, PlayerPrefsWrapper::GetString(prefKey)));
}

void qumel_selectFromList::Choose(const std::string& option) {
    if (label) label->text = Translations::Get(option);
    PlayerPrefsWrapper::SetString(prefKey, option);
    if (!forwardTo || function.empty()) return;
    std::vector<std::string> chosen{option};
    // Upper and lower case don't matter here. With All, Easy and Hard in the list, choosing All
    // sends Easy and Hard.
    if (Lower(option) == "all") {
        chosen = list;
        std::erase(chosen, option);
    }
    forwardTo->Send(function, chosen);
}

// ---- Minutes ----

void qumel_changeTimeButton::Describe(Description<qumel_changeTimeButton>& button) {
    using Q = qumel_changeTimeButton;
    button.Fields<&Q::times, &Q::timeLabel>();
    button.Messages<&Q::OnClick>();
}

void qumel_changeTimeButton::Use(const Stored<int>& newTime) {
    // Only the address is kept, so the Stored has to outlive its use here.
    time = &newTime;
    if (times.empty()) return;
    // Seconds are compared as whole minutes: 330 counts as 5 and stays 330, while 420 becomes 180
    // where only 3 and 5 are offered.
    if (!std::ranges::count(times, *time / 60)) *time = times.front() * 60;
    Show();
}

void qumel_changeTimeButton::OnClick() {
    if (times.empty()) return;
    *time = After(times, *time / 60) * 60;
    Show();
}

void qumel_changeTimeButton::Show() {
    if (timeLabel) timeLabel->text = std::to_string(*time / 60);
}
