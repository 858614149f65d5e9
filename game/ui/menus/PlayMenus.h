#pragma once

#include "game/core/data/Difficulties.h"
#include "game/multiplayer/QuickPlay.h"
#include "game/ui/widgets/SelectableGrid.h"
#include "game/world/level/TrackList.h"
#include "platform/ui/UILabel.h"
#include "platform/ui/UITexture.h"

struct DriftPath;

// The way from the garage into a level: how to play, where, and how hard. Each step is a screen with a grid of buttons,
// one for each row of a catalogue. What the player chooses stands in GameManager, the track under "gameTrack".

/// Begins the way.
class SinglePlayerButton final : public Component {
public:
    void OnClick();

    static void Describe(Description<SinglePlayerButton>& button) { button.Messages<&SinglePlayerButton::OnClick>(); }
};

/// The same for games with others, which one press leads into.
class OnlineStartMultiPlayer final : public Component {
public:
    void OnClick();

    static void Describe(Description<OnlineStartMultiPlayer>& button) {
        button.Messages<&OnlineStartMultiPlayer::OnClick>();
    }
};

/// Stands for one row of a catalogue. The first click chooses it, a click on the chosen one confirms.
template <class Row>
class CatalogueButton : public Component {
public:
    int index = 0; // of the row

    const Row* Data() const { return Catalogue<Row>::GetDataAt(index); }

    void OnClick();
    void OnSelectItem() { ShowChosen(true); }
    void OnUnSelectItem() { ShowChosen(false); }

    template <class Button>
    static void Describe(Description<Button>& button) {
        button.template Fields<&Button::index>();
        button.template Messages<&Button::OnClick, &Button::OnSelectItem, &Button::OnUnSelectItem>();
    }
    void OnStart() override;

protected:
    virtual void Confirm(const Row& row) = 0;

private:
    void ShowChosen(bool isChosen);
};

class ModeButton final : public CatalogueButton<ModeData> {
protected:
    void Confirm(const ModeData& mode) override;
};

class OnlineGameButton final : public CatalogueButton<OnlineGame> {
protected:
    void Confirm(const OnlineGame& game) override;
};

class TrackButton final : public CatalogueButton<TrackData> {
protected:
    void Confirm(const TrackData& track) override;
};

/// Or for the drift path that is so hard.
class DifficultyButton final : public CatalogueButton<DifficultyData> {
public:
    const DriftPath* Path() const; // null in other games
    bool IsOpen() const;           // the player may drive there

protected:
    void Confirm(const DifficultyData& difficulty) override;
};

/// Whether the player has the track that its object is named after. Those he hasn't show their "LockLabel".
class LevelInformation final : public Component {
public:
    bool isLocked = true;
    bool unlockAtStart = false; // it is everybody's

    static void Describe(Description<LevelInformation>& level);
    void OnStart() override;
};

/// Makes a button for each track, from the template that the catalogue names.
class LoadTracks final : public Component {
public:
    static void Describe(Description<LoadTracks>&) {}
    void OnCreate() override;
};

/// A row of cards of which the chosen one is wider and higher. They fill its UIArea, or make it as wide as they need;
/// on a screen that stands upright they lie one above another.
class ChosenCardRow final : public Component {
public:
    Ref<UIGridSelected> grid;
    float gap = 22;
    float cardWidth = 0;                               // of the chosen one; 0: whatever there is
    Vector2 others{0.72f, 0.9f};                       // their size, as a share of the chosen one's
    std::string title = "head", chosenTitle = "title"; // roles of their texts

    static void Describe(Description<ChosenCardRow>& row);
    void OnLateFrame() override;

private:
    void FitTexts(const Object& card, float size) const;

    std::vector<float> growth; // of each card: 1 is chosen
};

/// One of these screens. Its yellow button goes on with what is chosen in the grid, and so does Return.
class PlayScreen final : public Component {
public:
    Ref<UIGridSelected> grid;
    Ref<UITexture> world; // shows the place that was chosen, behind everything
    Ref<UILabel> place;   // its name

    void GoOn();
    void OnSelectItem(Object* item);

    static void Describe(Description<PlayScreen>& screen);
    void OnStart() override;
    void OnFrame() override;

private:
    void ShowPlace(const TrackData* track);
};
