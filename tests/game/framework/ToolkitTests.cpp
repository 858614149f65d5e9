#include "game/core/text/Translations.h"
#include "game/framework/services/ApplicationConfig.h"
#include "game/framework/text/Localizers.h"

#include "platform/audio/Audio.h"
#include "platform/device/Preferences.h"
#include "platform/scene/Scene.h"
#include "platform/ui/UILabel.h"
#include "tests/support/HappensSoon.h"
#include "tests/support/TestFolder.h"
#include "tests/support/TestScreen.h"
#include "tests/support/TestServer.h"

using framework::ApplicationConfig, framework::Localization, framework::ServerAppConfig;

TEST_CASE("the toolkit's page fits every screen in all its languages, also while time stands still") {
    const TestFolder data;
    const TestServer server([](const std::string&) { return TestServer::Page(R"({"Configs":[],"Error":""})"); });
    TestScreen screen;
    ApplicationConfig::Instance().localServer = server.Address("/");
    ApplicationConfig::Instance().useLocalServer = true;
    Scene::Load("Toolkit");
    screen.game.Run(3);
    CHECK(Object::FindAnywhere("Edge")->IsActive());
    CHECK(HappensSoon([&] {
        screen.game.Run();
        return ServerAppConfig::IsReady;
    }));
    screen.game.Run();
    CHECK(!Object::FindAnywhere("Edge")->IsActive()); // the server wants no help to be shown
    ServerAppConfig::IsReady = false;
    const auto click = [](const char* path) { Object::Find(path)->Send("OnClick"); };
    Object& page = UICamera::Of(*Object::Find("Tabs"))->object;
    click("Pause");
    CHECK(Time::Scale() == 0);
    for (const char* language : {"Arabic", "Urdu", "Hindi", "Filipino", "English"})
        for (const Vector2& size : {Vector2(960, 720), Vector2(1280, 720), Vector2(1600, 720)})
            for (const char* panel : {"Movement", "Texts", "Rows", "Pictures", "Services"}) {
                CAPTURE(language);
                CAPTURE(size.x);
                CAPTURE(panel);
                UICamera::screenSize = size;
                click(Text("Languages/", language).c_str());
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
                CHECK(isMirrored == IsRightToLeft(Localization::CurrentLanguage()));
            }
    const float usual = Audio::Volume(Audio::Group::Music);
    click("Tabs/Services");
    click("Panels/Services/Speech");
    screen.game.Run(20);
    CHECK(Audio::Volume(Audio::Group::Music) == doctest::Approx(usual / 4)); // it makes way for the voice
    screen.game.Run(150);
    CHECK(Audio::Volume(Audio::Group::Music) == doctest::Approx(usual));
    click("Languages/Arabic");
    Scene::Load("EmptyScene"); // in a pause, and in Arabic
    screen.game.Run(2);
    CHECK(Time::Scale() == 1);
    CHECK(!UIArea::rightToLeft);
    Preferences::Remove("CurrentLanguage");
}

TEST_CASE("the interface is mirrored for this language only while something on it follows it") {
    const TestFolder data;
    TestScreen screen;
    Localization::SetCurrentLanguage(LanguageCode::AR);
    CHECK(!UIArea::rightToLeft);
    for (const auto game : {LanguageCode::EN, LanguageCode::AR}) {
        Translations::SwitchLanguageTo(game);
        Object& page = Object::Create("Page");
        for (const char* name : {"First", "Second"})
            Object::Create(name, &page).Add<UILabel>().object.Add<framework::UITextLocalizer>();
        CHECK(UIArea::rightToLeft);
        Localization::SetCurrentLanguage(LanguageCode::EN);
        CHECK(!UIArea::rightToLeft);
        Localization::SetCurrentLanguage(LanguageCode::AR);
        page.Children()[0]->SetActive(false);
        CHECK(UIArea::rightToLeft);
        page.Destroy();
        screen.game.Run();
        CHECK(UIArea::rightToLeft == (game == LanguageCode::AR));
    }
    Preferences::Remove("Language");
    Preferences::Remove("CurrentLanguage");
}
