#pragma once

#include "platform/ui/UILabel.h"
#include "platform/ui/UITexture.h"

/// Who has taken how many cones in a game against others, his place in a race, his best climb or his goals; the best
/// one on top. Teams have a line of their own above their players.
class RankBoard : public Component {
public:
    std::vector<Ref<Object>> rankRows; // each with "Ground", "Face", "Label", "Device", "Badge" and "Value"
    bool isResult = false;             // shown once the game is over, not before

    struct Line {
        std::string name, value;
        int rank = 0; // shown before the name; 0: none
        bool isPlayer = false;
        std::string team = {};   // the colour of one, by its name in the skin; empty: a driver
        TexturePtr face = {};    // his picture, or his country's flag
        std::string badge = {};  // a picture's name; empty: none
        std::string device = {}; // likewise, of what he plays on
    };
    static void Show(const Object& row, const Line& line);

    static void Describe(Description<RankBoard>& board);
    void OnFrame() override;

private:
    double nextLook = 0; // real time; in a race the numbers change too fast to be read
};
