/*
 * Looks for players by name, swapping between the list of friends, a loading bar and what was
 * found. DoSearch hands the text to InboxManager, whose answer comes later as an event. The
 * loading bar is also the sign that an answer is still wanted: Reset hides it, and a late answer
 * is dropped.
 */
#include "game/social/inbox/PlayerSearch.h"

#include "game/social/inbox/FriendRow.h"
#include "game/social/messaging/InboxManager.h"
#include "game/startup/NetworkChecker.h"
#include "game/ui/screens/Dialogs.h"
#include "game/ui/widgets/ButtonBehaviours.h"
#include "platform/base/Words.h"

static const Register<SearchPage> registerPage;

void SearchPage::Describe(Description<SearchPage>& page) {
    using P = SearchPage;
    page.Fields<&P::requestsPage, &P::searchPage, &P::loadingBar, &P::searchBtn, &P::resetBtn, &P::searchInput,
                &P::betterList>();
    page.Messages<&P::UpdateItems, &P::Update, &P::DoSearch, &P::OnInputChanged, &P::Reset>();
}

void SearchPage::OnEnable() {
    InboxManager::OnUserSearchReply.ListenWhileRunning(*this, &SearchPage::OnUserSearchReply);
    Reset();
}

void SearchPage::Reset() {
    search = false;
    searchInput->SetText("");
    searchPage->SetActive(false);
    loadingBar->SetActive(false);
    requestsPage->SetActive(true);
    ShowOneOfTwo(*searchBtn, *resetBtn, true);
}

void SearchPage::DoSearch() {
    const std::string name(Trimmed(searchInput->text));
    if (name.empty()) return Reset();
    if (!NetworkChecker::CheckInternetConnection()) return void(Dialogs::ShowConnectThenTryAgain());
    search = true;
    requestsPage->SetActive(false);
    searchPage->SetActive(false);
    // Shown before the question goes out, for OnUserSearchReply ignores an answer without it.
    loadingBar->SetActive(true);
    ShowOneOfTwo(*searchBtn, *resetBtn, false);
    InboxManager::instance->SearchUser(name);
}

void SearchPage::OnUserSearchReply(std::optional<std::vector<IMUserSearch>> found) {
    if (!loadingBar->IsActiveItself()) return; // he has given up
    loadingBar->SetActive(false);
    // No value means that no answer came. An empty list is an answer, too, and goes on below.
    if (!found) {
        requestsPage->SetActive(true);
        OnInputChanged(); // he may try again
        return void(Dialogs::ShowServerNotRespondingTryLater());
    }
    if (found->empty()) Dialogs::ShowNoPlayerFound();
    users = std::move(*found);
    searchPage->SetActive(true);
    Update();
}

void SearchPage::OnInputChanged() {
    // Only the first change after a search swaps the buttons; the lists stay as they are.
    if (std::exchange(search, false)) ShowOneOfTwo(*searchBtn, *resetBtn, true);
}

void SearchPage::UpdateItems(int) {
    // An entry is an index into `users`, so whoever changes these must call Update for the new
    // length.
    betterList->FillRows([this](Object& row, int entry) { row.Get<SearchItem>()->Setup(users[std::size_t(entry)]); });
}
