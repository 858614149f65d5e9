#pragma once

#include "platform/scene/Event.h"
#include "platform/scene/Object.h"

/// Why a player's records can't be sent now; null when they can.
const char* ReasonToKeep(std::string_view owner, std::string_view signedIn, std::string_view records);

/// Sends a player's records to the server, whose totals then take the place of his own. What couldn't be sent stays in
/// his file and goes up the next time.
class GameDataUploader : public Component {
public:
    static inline Event<> wereTaken; // the server has counted them

    /// For the player who is signed in; nothing happens when nobody is, or while nothing is kept.
    static void Upload();

    /// Tells the server only who the player is, for instance after he has changed his name, and a neighbour's also whom
    /// he likes there.
    static void UploadEmptyData();

private:
    Routine Send(std::string userId);
    Routine SendEmpty();
};

/// The same for the server's list of names.
class NamePoster : public Component {
public:
    static void UpdateName();

private:
    Routine Post();
};

/// In a scene where the player arrives: sends what he has done since the last time.
class ValidateScores : public Component {
public:
    void OnStart() override;

private:
    Routine Upload();
};
