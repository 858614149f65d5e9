#pragma once

#include "game/ui/screens/InFront.h"
#include "game/ui/widgets/EventListener.h"
#include "game/ui/widgets/SelectableGrid.h"

/// Tells a new player what a garage is good for, once for each version of the game. He can go on when he has seen every
/// page; who presses Escape wants to read none of them.
class ShowTutorial final : public InFront {
public:
    static inline bool IsVisible = false; // and the arrow keys turn its pages

    std::string uniqueKey = "TutorialInGarage"; // what he has seen is kept under it, with the version behind it
    Ref<Object> tutorialPanel;
    Ref<EventListener> continueButton;
    Ref<Object> nextButton; // makes room for it
    std::vector<Ref<EventListener>> Pages;
    Ref<UIGridSelected> grid; // of the pages
    float delay = 3;          // seconds after the garage has opened

    void Show();
    void Hide();

    void StepBack() override;

    static void Describe(Description<ShowTutorial>& tutorial);
    void OnCreate() override;
    void OnEnable() override {} // it comes later, and waits behind other screens
    void OnStart() override;
    void OnFrame() override;
    void OnDestroy() override { IsVisible = false; }

private:
    void pageSelected(EventListener* page);
    EventListener* Unseen() const; // the first page that he hasn't seen; null: none is left
    std::string PageKey(std::size_t page) const { return Text(uniqueKey, "page", page); }

    bool hasBegun = false;
};
