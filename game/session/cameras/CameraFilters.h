#pragma once

#include "platform/ui/UIControls.h"

/// The looks that a film camera can give its picture. One at a time of a list, and with any of them focus, blur and
/// depth.
class EffectsManager {
public:
    enum Filter { BlackAndWhite, Sepia, Vivid, Focus, Vignette, OldFilm, Cold, Warm, Blur, Depth, Count };

    /// The one of the list that is on; the same again switches it off. Answers whether one is on now.
    static bool EnableFilter(int id);
    static void ToggleFilter(Filter filter, bool on); // Focus, Blur and Depth
    static void SetFocalLength(float metres);         // where Depth is sharp
    static bool HasDepth() { return depth; }
    static void Reset();                              // all of the list
    static void ResetAll();

private:
    static void Show();

    static inline int selected = -1, lastId = -1; // of the list; the second outlives ResetAll()
    static inline bool focus = false, blur = false, depth = false;
    static inline float focalLength = 8;
};

/// A button of the list.
class EffectsItem : public Component {
public:
    int id = -1; // of the filter

    void OnClick();

    static void Describe(Description<EffectsItem>& button);
};

/// The distance at which Depth is sharp. It is seen while that is on.
class DepthSlider : public Component {
public:
    Ref<UISlider> slider;
    Ref<UILabel> metres;

    void DOFChange(float share);      // of 30 m
    void KeepSharp(float metresAway); // in each frame; until the player chooses a distance himself

    static void Describe(Description<DepthSlider>& slider);

private:
    void Show(float metresAway);

    bool isChosen = false;
};

/// A switch for Focus, Blur or Depth.
class EffectsSwitch : public Component {
public:
    int id = EffectsManager::Focus;

    void OnSwitch(bool on) { EffectsManager::ToggleFilter(EffectsManager::Filter(id), on); }

    static void Describe(Description<EffectsSwitch>& button);
};
