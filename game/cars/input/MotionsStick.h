#pragma once

#include "game/cars/input/TouchWidget.h"

/// A stick with commands round it: the finger goes towards the one that the player wants, and stays there as long as he
/// wants it. The first command of the ring lies above, the others follow to the left of it and round.
class motionsStick final : public TouchWidget {
public:
    Ref<Object> ring;       // its children are the commands, by their names
    float radius = 66;      // of the ring, in screen units
    float innerRadius = 24; // so near to the middle the finger wants nothing

    bool IsWanted(std::string_view command) const;

    static void Describe(Description<motionsStick>& stick);
    void OnStart() override;

protected:
    void Follow(const Vector2& finger, bool isNew) override;
    void ShowPosition() override;

private:
    const Object* Wanted() const;
};
