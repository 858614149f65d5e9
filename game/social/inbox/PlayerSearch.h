#pragma once

#include "game/backend/messages/Messaging.h"
#include "game/ui/widgets/RecycledList.h"
#include "platform/ui/UIInput.h"

/// Finds players by their names. What it finds takes the place of the list of friends.
class SearchPage final : public Component {
public:
    Ref<Object> requestsPage, searchPage; // the two lists
    Ref<Object> loadingBar;
    Ref<Object> searchBtn, resetBtn; // in one place
    Ref<UIInput> searchInput;
    Ref<BetterList> betterList;

    std::vector<IMUserSearch> users;

    void UpdateItems(int firstSeen);
    void Update() { betterList->DoFilling(int(users.size())); }

    // ---- Messages of the input and the buttons ----
    void DoSearch();
    void OnInputChanged();
    void Reset();

    static void Describe(Description<SearchPage>& page);
    void OnEnable() override;

private:
    void OnUserSearchReply(std::optional<std::vector<IMUserSearch>> found);

    bool search = false; // the text is what was looked for last
};
