#pragma once

#include "platform/animation/Animation.h"

/// Shows how models move:   ./play --scene Creatures
///
/// A plate for each model opens a list of its movements; a click on one plays it.
class PlayGUI final : public Component {
public:
    std::vector<Ref<Animation>> transforms; // the models
    Ref<Object> groups, items;              // get the plates

    void OpenGroup(); // the one whose plate was clicked
    void PlayItem();

    static void Describe(Description<PlayGUI>& panel);
    void OnStart() override;

private:
    Ref<Animation> open;
};
