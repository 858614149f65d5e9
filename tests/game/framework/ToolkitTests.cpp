#include "game/core/text/Localization.h"
#include "game/core/text/Translations.h"

#include "platform/device/Preferences.h"
#include "platform/scene/Scene.h"
#include "platform/ui/UILabel.h"
#include "tests/support/TestFolder.h"
#include "tests/support/TestScreen.h"

TEST_CASE("the toolkit's page fits every screen in all its languages, also while time stands still") {
    const TestFolder data;
    TestScreen screen;
    Scene::Load("Toolkit");
    screen.game.Run(3);
    const auto click = [](const char* path) { Object::Find(path)->Send("OnClick"); };
    Object& page = UICamera::Of(*Object::Find("Tabs"))->object;
    click("Pause");
    CHECK(Time::Scale() == 0);
    for (const LanguageCode language : Localization::Languages)
        for (const Vector2& size : {Vector2(960, 720), Vector2(1280, 720), Vector2(1600, 720)})
            for (const char* panel : {"Movement", "Texts", "Rows", "Pictures", "Services"}) {
                CAPTURE(NameOf(language));
                CAPTURE(size.x);
                CAPTURE(panel);
                UICamera::screenSize = size;
                Translations::SwitchLanguageTo(language);
                click(Text("Tabs/", panel).c_str());
                screen.game.Run(60);
                for (const Object* other : Object::Find("Panels")->Children())
                    CHECK(other->IsActive() == (other->name == panel));
                for (const UILabel* label : page.GetAllInChildren<UILabel>(Object::Include::OnlyActive)) {
                    CAPTURE(label->text);
                    CHECK((label->shrinks || label->Fits()));
                    CHECK(std::abs(label->object.Position().x) < size.x / 2);
                }
                const bool isMirrored = Object::Find("Panels")->Position().x > 0;
                CHECK(isMirrored == UIArea::rightToLeft);
            }
    Scene::Load("EmptyScene"); // in a pause
    screen.game.Run(2);
    CHECK(Time::Scale() == 1);
    Preferences::Remove("Language");
}
