#pragma once

#include "game/social/chat/ChatMessages.h"
#include "game/ui/screens/InFront.h"
#include "platform/ui/UIInput.h"

struct RoomPlayer;

/// What is said in the room while one drives there: the last lines, for some seconds each. A key opens a line to write
/// in; the car keeps all other keys until then, and gets them back as soon as that line is sent or left.
class ChatViewer final : public InFront {
public:
    Ref<Object> rows;                // one for each line that is seen, the latest first
    Ref<Object> openButton, writing; // one of them is there
    Ref<UIInput> userInput;
    std::vector<Ref<Object>> above; // what the lines never cover, while it is there

    void Open();
    void DoSendInGame();

    void StepBack() override; // leaves that line

    static void Describe(Description<ChatViewer>& viewer);
    void OnEnable() override;
    void OnFrame() override;
    void OnDisable() override;

private:
    void Recall();
    void OnLines(std::string channel, std::vector<ChatMessage> added);
    void OnPlayerLeft(RoomPlayer& player);
    void Add(const ChatMessage& line);
    void ShowLines();
    float Room() const;
    bool HasKeys() const;
    static std::string& Unsent(); // with which the next line begins

    struct Said {
        ChatMessage line;
        double heard; // real time
    };
    std::vector<Said> said; // the latest first
    bool isOpen = false;
};
