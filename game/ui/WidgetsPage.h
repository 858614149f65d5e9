#pragma once

#include "game/core/text/Translations.h"
#include "platform/scene/Object.h"

/// The scene "Widgets" shows every part of the interface, to see and to try in three languages.
class WidgetsPage : public Component {
public:
    void ShowControls() { ShowPage("Controls"); }
    void ShowLists() { ShowPage("Lists"); }
    void ShowDriving() { ShowPage("Driving"); }
    void Choose(); // the plate that was clicked among its neighbours

    void ShowStick(const Vector2& position); // of the touch stick that was moved

    void English() { SetLanguage(LanguageCode::EN); }
    void Arabic() { SetLanguage(LanguageCode::AR); }
    void Spanish() { SetLanguage(LanguageCode::ES); }

    void OpenDialog();
    void CloseDialog();

    static void Describe(Description<WidgetsPage>& page);

private:
    void ShowPage(const std::string& name);
    void SetLanguage(LanguageCode language);

    std::map<std::uint64_t, std::string> english; // the text of each label by its id, before it was translated
};
