#pragma once

#include "platform/scene/Object.h"

/// The scene "Dialogs" opens every dialog of the game, in three languages, and says which message its buttons send.
class DialogsPage final : public Component {
public:
    Ref<Object> plates; // gets one for each dialog
    Ref<Object> heard;  // a label

    void Open(); // the one whose plate was clicked

    static void Describe(Description<DialogsPage>& page);
    void OnStart() override;
};

/// Stands for whoever opened the dialog. Its object is named after the message that it waits for.
class DialogListener final : public Component {
public:
    void Heard();

    static void Describe(Description<DialogListener>& listener) { listener.Messages<&DialogListener::Heard>(); }
};
