#pragma once

#include "game/backend/MoreGames.h"
#include "game/ui/widgets/RecycledList.h"
#include "platform/ui/UILabel.h"
#include "platform/ui/UITexture.h"

/// Leads to the makers' other games; missing as long as there are none.
class MoreGamesButton final : public Component {
public:
    static void Describe(Description<MoreGamesButton>&) {}
    void OnStart() override { object.SetActive(!MoreGames::Known().data.empty()); }
};

class MoreGamesPage final : public Component {
public:
    Ref<BetterList> list;

    void UpdateItems(int firstSeen);

    static void Describe(Description<MoreGamesPage>& page);
    void OnStart() override;

private:
    MoreGames games;
    std::vector<TexturePtr> icons; // one of each; null where it has none
};

/// One of them, with a way to its own page and one to tell friends of it.
class MoreGamesRow final : public Component {
public:
    Ref<UITexture> icon;
    Ref<UILabel> title, description;
    Ref<Object> share;

    void Show(const MoreGames::Game& game, const TexturePtr& picture);
    void OnClick();
    void Share();

    static void Describe(Description<MoreGamesRow>& row);

private:
    std::string name, link;
};
