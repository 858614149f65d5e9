#pragma once

#include "game/ui/widgets/UITextureDynamic.h"
#include "platform/scene/Event.h"
#include "platform/scene/Only.h"

/// The signs that players win. One of them shows beside the name; that of a moderator makes one.
class BadgesSystem final : public Component {
public:
    static inline Only<BadgesSystem> Instance;
    static inline bool isAdmin = false;

    std::vector<std::string> ownedBadges; // each is also the name of its picture
    std::string pinnedBadge;              // which others see beside his name

    void LoadBadges() { StartRoutine(Load()); }
    Routine Load(); // as soon as the servers know who plays
    void PostPinnedBadge(const std::string& badge);
    static std::string GetPinnedBadge(); // "no_badge" when there is none

    static void Describe(Description<BadgesSystem>&) {}
    void OnCreate() override { Instance = this; }

private:
    Routine Pin(std::string badge);
};

/// A badge on a card or on the player's own page of them. It is faint for who hasn't won it.
class BadgeItem final : public Component {
public:
    std::string id;
    Ref<UITexture> icon;
    Ref<Object> selected, info; // shown while it is chosen, if there are such
    bool owned = false;

    void Setup(bool isOwned);
    void Select(bool isSelected = true);
    void Deselect() { Select(false); }
    void OnClick();

    static void Describe(Description<BadgeItem>& item);
};

/// Where the player sees his badges and chooses the one that others see.
class BadgesUIHandler final : public Component {
public:
    static inline Only<BadgesUIHandler> Instance;
    static inline Event<> OnBadgePinned;

    Ref<Object> pinButton;

    void SelectBadge(BadgeItem* item);
    void OnPinningBadge();

    static void Describe(Description<BadgesUIHandler>& page);
    void OnCreate() override { Instance = this; }
    void OnStart() override;

private:
    Ref<BadgeItem> selected;
};

/// Shows his badge, and opens that page.
class LoadBadgesGui final : public Component {
public:
    Ref<UITextureDynamic> icon;

    void OnClick();

    static void Describe(Description<LoadBadgesGui>& button);
    void OnEnable() override;

private:
    Routine Open();
    void Refresh();
};
