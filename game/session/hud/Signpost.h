#pragma once

#include "platform/ui/UILabel.h"

/// Leads to a place in the world where something can be done: its name and how far it is, over the place, or at the
/// screen's edge on the side where it lies. There while one drives freely.
class Signpost : public Component {
public:
    Ref<UILabel> label;
    Ref<Object> arrow;

    /// Null where the level's display has no room for them.
    static Signpost* Add();

    /// The key is a text of the game. Who has been there needs it only where he comes near.
    void LeadTo(const Vector3& place, std::string key, bool isKnown = false);
    void Hide() { text.clear(); }

    static void Describe(Description<Signpost>& signpost);
    void OnLateFrame() override;

private:
    bool IsNeeded() const;
    void Place();
    float BelowWhatIsTold(const Vector2& wanted) const;
    Vector2 ClearOfOthers(Vector2 offset) const;

    Vector3 goal;
    std::string text;
    bool wasThere = false;
};
