#pragma once

#include "platform/base/BinaryStream.h"
#include "platform/scene/Routine.h"

#include <memory>

class GameSession;

/// Something that happened in a game: when, and what it takes to show it again. A replay is the list of these; moving
/// its clock, forwards or back, begins and ends whatever lies on the way.
class GameAction {
public:
    std::uint16_t TypeId = 0; // the kind of record in a file; each kind has a class of its own
    float TimeStart = 0;      // seconds on the session's clock
    float TimeEnd = 0;        // the same as TimeStart for what takes no time

    /// The end of what still lasts when the log does. Files hold this very number.
    static constexpr float Never = 2147483648;

    bool startCalled = false, endCalled = false; // by Seek, and not undone since

    virtual ~GameAction() = default;

    /// Whether it may happen now, wherever the wish came from. What isn't allowed is neither done nor written down.
    virtual bool IsAllowed(const GameSession& /*session*/) const { return true; }

    /// What it does at the moment when it happens, and after that, in the game that records it.
    virtual Routine Apply(GameSession& session);

    /// In a replay. Going back, `forward` is false and they undo what they did.
    virtual void Start(GameSession& /*session*/, bool /*forward*/) {}
    virtual void End(GameSession& /*session*/, bool /*forward*/) {}
    /// Between the two; `t` is the share of the time that has passed.
    virtual void Update01(GameSession& /*session*/, bool /*forward*/, float /*t*/) {}

    /// Catches up with the session's clock. What goes wrong is logged and tried again the next time.
    void Seek(GameSession& session, bool forward);

    /// The same event, not begun yet.
    std::shared_ptr<GameAction> Copy() const;

    void Write(BinaryWriter& writer) const;
    std::string WriteDebug() const; // a line for people

    /// Throws std::runtime_error for a kind that doesn't exist and for a record that is cut short. `version` is the
    /// file's.
    static std::shared_ptr<GameAction> ReadAction(BinaryReader& reader, float version, bool isLater = false);

    /// The first games knew kinds of age 0. Files keep the others behind these, the latest last, so that each game finds
    /// what it knows. A new kind takes the number after the highest, never a free one below, and is an age of its own.
    int Age() const { return TypeId < 32 ? 0 : TypeId < 38 ? (TypeId - 30) / 2 : TypeId - 34; }
    bool IsLater() const { return Age() > 0; }

    /// Of what follows in a replay's file. A negative one means none; throws for one that the rest can't hold.
    static std::size_t ReadCount(BinaryReader& reader, std::size_t smallestItem);

protected:
    /// From now on files can hold this kind. Returns its number.
    static std::uint16_t Know(std::uint16_t type, std::shared_ptr<GameAction> (*make)());

    virtual std::string_view Name() const { return "GameAction"; }
    virtual std::shared_ptr<GameAction> Clone() const { return std::make_shared<GameAction>(*this); }
    virtual void WriteFields(BinaryWriter& /*writer*/) const {}
    virtual void ReadFields(BinaryReader& /*reader*/, float /*version*/) {}
    virtual std::string FieldsText() const { return ""; }

    /// These throw for what no game can hold: no number, or one beyond all levels and days.
    static void Check(double number);
    static Vector3 ReadVector3(BinaryReader& reader);
};
