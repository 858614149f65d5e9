#pragma once

#include "game/ui/widgets/UITextureDynamic.h"
#include "platform/scene/Event.h"
#include "platform/scene/Only.h"

#include <deque>
#include <map>

class UILabel;

/// Who somebody is, as lists and cards show him.
struct PlayerLooks {
    std::string name, country; // country: as the flags are named; empty as long as nobody knows
    std::string badge;         // the picture of the one that he shows; empty: none
    std::string edition;       // of the game, as in his ids
    TexturePtr picture;        // none: the usual one
};

/// Looks players up on the servers, each once in a few minutes, however many lists show him.
class Players final : public Component {
public:
    static inline Only<Players> Instance;

    /// What is known by now. OnFound tells when there is more.
    const PlayerLooks& LookUp(const std::string& id);
    static inline Event<std::string> OnFound; // a player's id
    void AskAnew(const std::string& id);      // he has changed: whoever shows him does so as he was until they answer

    static void Describe(Description<Players>&) {}
    void OnCreate() override { Instance = this; }

private:
    struct Known {
        PlayerLooks looks;
        double asked = -1e9; // real time
    };

    void AskNext();
    Routine Ask(std::string id);

    std::map<std::string, Known> known;
    std::deque<std::string> waiting; // the latest first: that one is on the screen
    int running = 0;
};

/// Shows a player's face, and his flag and badge where there are widgets for them. It belongs to a row of a list or a
/// card, which says whose:
///
///     face->Show(club.members[entry].id);
///
/// The template "ui/Face" has one.
class PlayerFace final : public Component {
public:
    Ref<UITextureDynamic> picture, flag, badge;
    Ref<UITextureDynamic> edition; // of the game, where he plays another one
    Ref<UILabel> letter;           // his first one, in place of a picture
    Ref<UIWidget> ground;          // behind it, in a colour of his own

    /// The name is the one beside it, if there is one.
    void Show(const std::string& player, const std::string& name = "");
    const std::string& Id() const { return id; }

    static void Describe(Description<PlayerFace>& face);
    void OnCreate() override;

private:
    void OnFound(std::string found);
    void Refresh();

    std::string id, shownName;
};

/// The flag's file; the unknown country's for an empty or a strange code.
std::string FlagOf(const std::string& country);

/// Where a name ends that begins at its label's left: a flag or a badge stands behind it.
float EndOf(const UILabel& name);
