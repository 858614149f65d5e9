/*
 * Carries the player from the garage to a loading level. A catalogue button that is clicked first
 * becomes the selected one of its grid; clicked again, it runs Confirm, which records the choice
 * in GameManager::choice or chosenTrack and then pushes the next screen, starts the level or hands
 * over to the lobby. PlayScreen reaches the same OnClick by its yellow button and by keys, so
 * there is one way to confirm. ChosenCardRow only reads the grid's selection and lays out the
 * cards by it, frame after frame.
 */
#include "game/ui/menus/PlayMenus.h"

#include "game/core/ConfigFile.h"
#include "game/core/storage/SharedValues.h"
#include "game/core/text/LocalizeContainer.h"
#include "game/garage/CameraRotate.h"
#include "game/multiplayer/NetworkLobby.h"
#include "game/session/GameManager.h"
#include "game/startup/NetworkChecker.h"
#include "game/startup/PlayerName.h"
#include "game/ui/loading/LevelLoader.h"
#include "game/ui/screens/Dialogs.h"
#include "game/ui/screens/GuiManager.h"
#include "game/world/paths/DriftPath.h"
#include "platform/base/Colors.h"
#include "platform/device/Account.h"
#include "platform/input/Input.h"
#include "platform/ui/Skin.h"
#include "platform/ui/UICamera.h"
#include "platform/ui/UIPlate.h"

static const Register<SinglePlayerButton> registerSinglePlayerButton;
static const Register<OnlineStartMultiPlayer> registerOnlineStart;
static const Register<ModeButton> registerModeButton;
static const Register<OnlineGameButton> registerOnlineGameButton;
static const Register<TrackButton> registerTrackButton;
static const Register<DifficultyButton> registerDifficultyButton;
static const Register<LevelInformation> registerLevelInformation;
static const Register<LoadTracks> registerLoadTracks;
static const Register<ChosenCardRow> registerChosenCardRow;
static const Register<PlayScreen> registerPlayScreen;

// Resets IsFullReplay, so that a value left from earlier doesn't reach the new game. The mode
// screen is pushed on top of "single_player_gui", which therefore has to be set first.
void SinglePlayerButton::OnClick() {
    if (CameraRotate::instance) CameraRotate::instance->DisableGUI();
    GuiManager::ClearGui();
    GameManager::choice.gameType = "single player";
    GameManager::IsFullReplay = false;
    GuiManager::SetGui("single_player_gui");
    GuiManager::PushGui("select_mode_gui", "single_player_gui");
    if (NetworkLobby::Instance) NetworkLobby::Instance->DriveAlone();
}

void OnlineStartMultiPlayer::OnClick() {
    if (!NetworkChecker::CheckInternetConnection() || NetworkLobby::version == -1)
        return void(Dialogs::ShowFriendsAreNotAvailableInOffline());
    if (!Account::IsSignedIn() && !ConfigFile::IOSUnderReview) return NetworkChecker::Instance->AskSignIn();
    // Holds a Ref and not a bare pointer, because the button may be gone by the time the name has
    // been entered. Running OnClick anew also repeats the checks for connection and sign-in, which
    // may have changed meanwhile.
    const auto again = [button = Ref(this)] {
        if (button) button->OnClick();
    };
    if (EnterNameChecker::AsksBefore(again)) return;
    if (CameraRotate::instance) CameraRotate::instance->DisableGUI();
    GuiManager::ClearGui();
    GuiManager::SetGui("single_player_gui");
    GuiManager::PushGui("online_multiplayer_menu", "single_player_gui");
}

// ---- The buttons ----

template <class Row>
void CatalogueButton<Row>::OnStart() {
    // An index without a row hides the button, so a screen may hold more buttons than the
    // catalogue has rows. The title and "Picture" are optional, but a "Picture" must carry a
    // UITexture.
    const Row* const row = Data();
    if (!row) return object.SetActive(false);
    if (LocalizeContainer* const title = object.GetInChildren<LocalizeContainer>()) title->SetKey(row->readableName);
    if (Object* const picture = object.FindChild("Picture")) picture->Get<UITexture>()->picture = row->icon;
}

// A child named "Frame" takes over the whole effect, and the plate and the texts then stay as they
// are. Without it the plate changes, and those of the three labels that exist are recoloured.
template <class Row>
void CatalogueButton<Row>::ShowChosen(bool isChosen) {
    if (Object* const frame = object.FindChild("Frame")) return frame->SetActive(isChosen);
    UIPlate::ShowChosen(object, isChosen);
    for (const char* const text : {"Text", "Taken", "TakenText"})
        if (Object* const label = object.FindChild(text))
            label->Get<UILabel>()->color = ColorNamed(isChosen ? "kerb" : "haze");
}

template <class Row>
void CatalogueButton<Row>::OnClick() {
    UIGridSelected* const grid = UIGridSelected::Of(object);
    // Only a grid in which something else is selected, or nothing, turns the click into a choice.
    // A button outside a grid confirms at its first click.
    if (grid && grid->Selected() != &object) return grid->Select(&object);
    if (const Row* const row = Data()) Confirm(*row);
    else Debug::LogError("ModeButton wrong mode data");
}

void ModeButton::Confirm(const ModeData& mode) {
    GameManager::choice.gameMode = mode.name;
    GameManager::choice.roomType.clear();
    GameManager::SetGameLogicType(mode.logicType);
    // A mode that brings its own track skips the track screen. Otherwise chosenTrack keeps its
    // former value until TrackButton::Confirm sets it.
    if (!mode.track.empty()) chosenTrack = mode.track;
    GuiManager::PushGui(mode.track.empty() ? "select_track_gui" : "select_difficulty_gui", "single_player_gui");
}

void OnlineGameButton::Confirm(const OnlineGame& game) { NetworkLobby::Instance->StartQuickPlay(game); }

/// The screen stays as it is until the level covers it, but hears nothing more.
static void StartLevel(Object& screen) {
    // Without this, another click while the level loads could confirm again and start a second
    // load.
    if (UICamera* const camera = screen.Get<UICamera>()) camera->listens = false;
    ProgressLoadingLevel::loadLevel(chosenTrack);
}

void TrackButton::Confirm(const TrackData& track) {
    chosenTrack = track.name;
    // Stored before the branch, so that it is set whether the level starts now or after the
    // difficulty screen.
    PlayerPrefsWrapper::SetInt("multiplayerMaxPlayers", track.maxPlayers);
    if (GameManager::choice.gameLogicType == "free") StartLevel(object.Root()); // which is neither easy nor hard
    else GuiManager::PushGui("select_difficulty_gui", "single_player_gui");
}

// In "path" games the name of the difficulty row doubles as the key of the drift path, so the
// index must belong to a row there.
const DriftPath* DifficultyButton::Path() const {
    return GameManager::choice.gameLogicType == "path" ? DriftPaths::GetDataOf(Data()->name) : nullptr;
}

bool DifficultyButton::IsOpen() const { return !Path() || PathProgress::IsOpen(*Path()); }

// A click on a path that isn't open yet ends here: the choice stays as it was and no level starts.
void DifficultyButton::Confirm(const DifficultyData& difficulty) {
    if (!IsOpen()) return;
    GameManager::choice.gameDifficulty = difficulty.name;
    StartLevel(object.Root());
}

void LevelInformation::Describe(Description<LevelInformation>& level) {
    level.Fields<&LevelInformation::unlockAtStart>();
}

void LevelInformation::OnStart() {
    // An object named "Harbour" uses the key "Harbour_locked_status". The default is true, so a
    // track that nothing has been stored for counts as locked.
    const std::string key = object.name + "_locked_status";
    const Stored<bool> locked{key, true};
    // Written before isLocked is read, so that the label is already right at this start.
    if (unlockAtStart) locked = false;
    isLocked = locked;
    object.FindChild("LockLabel")->SetActive(isLocked);
}

void LoadTracks::OnCreate() {
    const std::vector<TrackData>& tracks = TrackListData::All();
    for (std::size_t i = 0; i < tracks.size(); ++i) {
        Object* const made = Object::Spawn(tracks[i].trackPrefab, &object);
        if (!made) continue;
        made->name = tracks[i].name;
        // The index is the position in the catalogue, not the number of buttons made. If the
        // template of track 1 can't be spawned, the next button still gets 2 and shows its own
        // row.
        made->Get<TrackButton>()->index = int(i);
    }
}

// ---- The screens ----

void ChosenCardRow::Describe(Description<ChosenCardRow>& row) {
    using R = ChosenCardRow;
    row.Fields<&R::grid, &R::gap, &R::cardWidth, &R::others, &R::title, &R::chosenTitle>();
}

/// The title grows with its card, above however many lines there are.
void ChosenCardRow::FitTexts(const Object& card, float size) const {
    UILabel& heading = *card.FindChild("Title")->Get<UILabel>();
    // `size` is the card's growth from 0 to 1. If the two roles had sizes 20 and 30, a half grown
    // card would get 25.
    const float letters = Lerp(Skin::Text(title).size, Skin::Text(chosenTitle).size, size);
    heading.object.SetLocalScale({letters, letters, 1});
    UILabel& text = *card.FindChild("Text")->Get<UILabel>();
    // Without a visible text there is nothing to stand above, so the title keeps its offset.
    if (!text.object.IsActive()) return;
    text.color = Lerp(ColorNamed("haze"), ColorNamed("plate"), size);
    heading.object.Get<UIArea>()->offset.y = text.object.Get<UIArea>()->offset.y + text.TextSize().y + 4;
}

void ChosenCardRow::OnLateFrame() {
    constexpr float seconds = 0.16f;
    const std::vector<Object*>& cards = object.Children();
    // When the number of cards changes, growth no longer fits them, so they take their final sizes
    // at once. Otherwise a change of choice takes 0.16 real seconds, also in a paused game.
    const bool isNew = growth.size() != cards.size();
    growth.resize(cards.size());
    float total = 0;
    for (std::size_t i = 0; i < cards.size(); ++i) {
        const float wanted = grid && cards[i] == grid->Selected() ? 1 : 0;
        growth[i] = isNew ? wanted : MoveTowards(growth[i], wanted, Time::RealDelta() / seconds);
        // Sums the widths in units of a chosen card. Three cards with one chosen and the others at
        // 0.72 make 2.44; with a cardWidth of 300 and gaps of 22 the row becomes 300 * 2.44 + 44 =
        // 776 wide.
        total += Lerp(others.x, 1, growth[i]);
    }
    const float gaps = gap * float(cards.size() - 1);
    UIArea& row = *object.Get<UIArea>();
    if (cardWidth > 0) row.size.x = cardWidth * total + gaps;
    const bool isUpright = row.Box().Size().y > row.Box().Size().x;
    float from = 0;
    for (std::size_t i = 0; i < cards.size(); ++i) {
        UIArea& area = *cards[i]->Get<UIArea>();
        // Lengths are shares of the row and add up to 1. In the row of 2.44 the chosen card gets
        // 0.41 and another one 0.295. If the chosen one is first, it loses 18 of the 44 units of
        // gaps and moves by -9, so its left edge stays and its right edge retreats by 18; the
        // second card's left edge advances by 4, which leaves 22 between them.
        const float length = Lerp(others.x, 1, growth[i]) / total, middle = from + length / 2;
        // Centres the lower cards: at 0.9 of the height, 0.05 stays free on either side.
        const float edge = (1 - Lerp(others.y, 1, growth[i])) / 2;
        // Each gives up its share of the gaps, and moves by those before it.
        const float less = -gaps * length, moved = gap * float(i) - gaps * middle;
        // Upright, the shares count from the top while y grows upwards, hence the subtraction from
        // 1 and the negated offset. The first card lies on top.
        area.from = isUpright ? Vector2(edge, 1 - from - length) : Vector2(from, edge);
        area.to = isUpright ? Vector2(1 - edge, 1 - from) : Vector2(from + length, 1 - edge);
        area.size = isUpright ? Vector2(0, less) : Vector2(less, 0);
        area.offset = isUpright ? Vector2(0, -moved) : Vector2(moved, 0);
        from += length;
        FitTexts(*cards[i], growth[i]);
    }
}

void PlayScreen::Describe(Description<PlayScreen>& screen) {
    screen.Fields<&PlayScreen::grid, &PlayScreen::world, &PlayScreen::place>();
    screen.Messages<&PlayScreen::GoOn, &PlayScreen::OnSelectItem>();
}

/// They open one after the other, so the newest comes first, however hard other games were.
static void ChooseNewestPath(UIGridSelected& grid) {
    // Path() is null outside "path" games, so nothing matches there and the grid keeps its own
    // selection. The comparison is by address: both sides must point to the same entry, not to
    // copies.
    for (const Ref<Object>& item : grid.SortedChilds) {
        const DifficultyButton* const button = item->Get<DifficultyButton>();
        if (!button || button->Path() != &PathProgress::Newest()) continue;
        // Switched off before Select, so that this automatic choice is made with saving already
        // off.
        grid.saveSelected = false;
        grid.Select(item.Get());
    }
}

void PlayScreen::OnStart() {
    // Has to come first, since the lines below read the grid's selection.
    ChooseNewestPath(*grid);
    Object* const selected = UICamera::Selected();
    const bool isBack = selected && &selected->Root() == &object; // from what that button had opened
    if (!isBack) UICamera::Select(grid->Selected());
    // On a screen without track buttons the place comes from the track chosen earlier.
    const TrackButton* const chosen = grid->Selected() ? grid->Selected()->Get<TrackButton>() : nullptr;
    ShowPlace(chosen ? chosen->Data() : TrackListData::GetDataOf(chosenTrack.Get()));
}

void PlayScreen::OnSelectItem(Object* item) {
    if (const TrackButton* const track = item ? item->Get<TrackButton>() : nullptr) ShowPlace(track->Data());
    // A path that isn't open can be selected and looked at, but "GoOn" is disabled for it. Items
    // without a DifficultyButton leave "GoOn" alone.
    if (const DifficultyButton* const difficulty = item ? item->Get<DifficultyButton>() : nullptr)
        object.FindChild("GoOn")->Get<UITouch>()->isEnabled = difficulty->IsOpen();
}

// An unknown track leaves the last picture and name in place.
void PlayScreen::ShowPlace(const TrackData* track) {
    if (!track) return;
    if (world) world->picture = track->icon;
    if (place) place->text = Translations::Get(track->readableName);
}

// The receiver is already the selected one, so its OnClick goes straight on to Confirm.
void PlayScreen::GoOn() {
    if (grid->Selected()) grid->Selected()->Send("OnClick");
}

/// Keys that the interface has no use for itself.
void PlayScreen::OnFrame() {
    if (!GuiManager::IsInFront(object) || ProgressLoadingLevel::IsOnItsWay()) return;
    // Runs before Return is read, so that Return in the same frame applies to the card just moved
    // to.
    grid->FollowKeys();
    if (Input::Take(Key::Return) && grid->Selected()) UICamera::PressByKey(*grid->Selected());
}
