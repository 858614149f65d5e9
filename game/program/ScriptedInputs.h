#pragma once

#include "platform/input/InputEvent.h"

#include <filesystem>
#include <fstream>
#include <vector>

/// Plays a file of timed inputs, which Options::Help() describes. A line that can't be read, or can't be done when its
/// time has come, throws std::runtime_error: a script that misses its button must not look like one that passed.
/// From a pipe lines are read as their time comes, and the game waits for them: a program can ask for the state, then
/// drive by it.
class ScriptedInputs {
public:
    explicit ScriptedInputs(const std::filesystem::path& file);

    /// A view of the world alone, about the player's car: metres to its right, up and ahead.
    struct View {
        Vector3 from, towards;
        float angle = 50; // degrees, like Camera::fieldOfView
    };

    /// What the script asks of one frame. Messages and the car's inputs have taken effect already.
    struct Frame {
        std::vector<InputEvent> events;              // what the player does
        std::vector<std::filesystem::path> pictures; // to be made when the frame is finished
        std::optional<View> view;                    // for this frame only
        bool wantsState = false;                     // to be printed then
        std::vector<InputEvent> releases;            // of what is clicked, for the frame after
    };
    const Frame& NextFrame(double time);

private:
    bool ReadLine(); // adds the next input; there may be none

    struct Line {
        int number;
        double time;
        std::vector<std::string> words;
    };
    std::ifstream stream;
    int linesRead = 0;
    std::vector<Line> lines;
    std::size_t next = 0;
    double start = 0; // from where the times count
    Frame frame;
};
