#pragma once

#include "game/core/text/Translations.h"
#include "game/ui/screens/Dialogs.h"
#include "game/ui/screens/InFront.h"

#include <array>

class DontAskAgain;
class Message;
class UILabel;
class UIPlate;

/// Sends its message as soon as it is pressed, with the text of the dialog's first input if there is one, and closes
/// the dialog.
class MessageButton final : public Component {
public:
    Ref<Message> Owner;
    Ref<Object> Receiver; // none: the button only closes
    std::string Action;

    void OnPress(bool isPressed);

    static void Describe(Description<MessageButton>& button);
};

/// A line in a dialog that the player writes. Its receiver hears of each change, with this component.
class MessageInput final : public Component {
public:
    Ref<Message> Owner;
    Ref<Object> Receiver;
    std::string Action;

    const std::string& Text() const;
    void SetText(std::string text);

    void OnInputChanged();
    void OnReturn(); // as if the first button was pressed

    static void Describe(Description<MessageInput>& input);
};

/// A row of content/tables/dialogs.json, which says more about it.
struct DialogRow {
    struct Button {
        TextKey text;
        std::string sends;
        std::string look; // of its plate; none: the first one is yellow

        static void Describe(Description<Button>& button);
    };
    struct Input {
        TextKey hint;
        std::string sends; // on each change
        int maxChars = 40;
        bool isPassword = false;

        static void Describe(Description<Input>& input);
    };
    enum class Kind { Dialog, Waiting, Label } kind = Kind::Dialog; // each has a template and a place of its own
    std::string icon = "info";
    std::vector<Input> inputs;
    std::vector<Button> buttons;
    bool staysOpen = false;       // when a button is pressed: the receiver closes it, if there still is one
    bool dontAskAgain = false;    // the player can choose that; then it's answered with the first button
    std::optional<float> seconds; // until it goes by itself; labels do anyway
    DialogWords example;          // of what code writes into it, for the page that shows all

    static void Describe(Description<DialogRow>& row);
};

/// Whatever Dialogs opens has one. Templates list its parts in the order in which code fills them.
class Message final : public InFront {
public:
    Ref<UIPlate> plate;
    Ref<UILabel> title;
    std::vector<Ref<UILabel>> Captions;
    std::vector<Ref<MessageInput>> Inputs;
    std::vector<Ref<MessageButton>> Buttons; // the one that confirms, then the others
    Ref<DontAskAgain> again;
    float TimeToDelete = -1; // seconds left; -1: it stays
    double answersFrom = 0;  // real time; see Dialogs::Interrupt
    bool DontDestroyOnButtonClick = false;

    void Fill(const std::string& name, const DialogRow& row);
    void SetTitle(const std::string& key);

    /// Adds to what the game's texts say there.
    void SetCaption(std::size_t index, const std::string& text);
    void Press(std::size_t button);
    void TakeKeys();

    void OnTouch(); // also beside it

    void StepBack() override; // presses the last button, which is the way back

    static void Describe(Description<Message>& message);
    void OnEnable() override;
    void OnStart() override;
    void OnFrame() override;
};
