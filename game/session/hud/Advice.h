#pragma once

#include "game/ui/widgets/Panels.h"

/// Tells the driver in a sentence what he can't know, at the moment when he wonders.
class Advice : public Component {
public:
    Ref<UIArea> place;           // of all below
    Ref<HUDAnimController> hint; // holds the label
    Ref<UILabel> label;

    static void Describe(Description<Advice>& advice);
    void OnStart() override;
    void OnFrame() override;

private:
    void BeginAnew() {
        left = missed = 0;
        carriedOff = 0;
        wasAlone = false;
    }
    void Look();
    void LookForCone();
    void LookForPath();
    void Tell(const char* text, float seconds, const std::string& itsNumber = "");
    void TellWhile(bool isSo, bool& wasSo, const char* text);

    std::string told, number; // what it said last: a text's key, and what follows

    float left = 0;         // seconds for which it stays on the screen
    float missed = 0;       // seconds for which he has driven past this cone, or round it
    int taken = 0;          // cones before it
    int carriedOff = 0;     // times that he was too fast for the painted path
    bool wasOffPath = false;
    bool hasAim = false;    // he knows what to beat in free roam
    bool wasAlone = false;  // in a football match
    bool wasLast = false;   // on the race course
    bool wereBurst = false; // the tyres that the engine spins
};
