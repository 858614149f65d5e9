#pragma once

#include "platform/scene/Object.h"

/// The plates of a car that stands about in a level: from anywhere, with a letter and a number that nobody chose.
class AttachPlate : public Component {
public:
    void SetRandomPlate();

    static std::string RandomCode();   // "K"
    static std::string RandomNumber(); // one to four digits, mostly two or three

    static void Describe(Description<AttachPlate>&) {}
    void OnStart() override { SetRandomPlate(); }
};
