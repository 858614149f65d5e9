#pragma once

#include "platform/scene/Object.h"

#include <optional>

/// What is gone once it is broken. Where a `Restock` put it, the log tells when that was.
class Breakable : public Component {
public:
    virtual bool IsWhole() const { return object.IsActive(); }
    virtual void Break() = 0;                      // as everybody sees and hears it
    virtual void Vanish() { object.DestroyNow(); } // it was broken before

protected:
    /// A replay's cars touch things a little differently than the drive's did, so there only the log breaks them.
    bool IsUpToLog() const;
};

/// Keeps a place filled with things that break or roll away: with each new game, and when nobody has been near for a
/// while.
class Restock : public Component {
public:
    std::string stock;     // a template
    float unseen = 70;     // metres from the nearest car
    float patience = 20;   // seconds without one; 0: only a new game brings new things
    bool inTrials = false; // they don't stand in the way between cones

    std::optional<std::int32_t> told; // by the log: a bit for each thing that is whole
    bool IsUpToLog() const;           // in a replay that tells of them

    static Restock* At(const Vector3& place);
    void Fill(std::int32_t whole = -1); // anew, but for what others had broken before the player came; the same bits

    static void Describe(Description<Restock>& place);
    void OnStart() override;
    void OnFrame() override;

private:
    void BeginAnew();
    void Look();
    void ShowReplay();
    bool IsGone(std::size_t thing) const { return !(*told >> thing & 1); }
    std::int32_t Whole() const;

    Ref<Object> things;
    std::vector<Ref<Breakable>> breakable; // among them
    float alone = 0;                       // seconds
    bool wasVisited = false;               // since it was filled
    bool wentBack = false;                 // a replay did, since then
    float clock = 0;                       // of the replay, in the last frame
};
