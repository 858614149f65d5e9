#pragma once

#include "game/community/clubs/ClubEventCard.h"
#include "game/ui/widgets/Tabs.h"
#include "platform/render/Image.h"
#include "platform/scene/Only.h"
#include "platform/ui/UIInput.h"

/// Where a club's owner begins its event, or makes the present one better: first he chooses what it is worth, then it
/// gets a title and a picture.
class CreateEvent final : public Component {
public:
    static inline Only<CreateEvent> instance;

    Ref<Object> registerationInfoPage, createEventPage; // one after the other
    Ref<UIInput> titleInput;
    Ref<UITextureDynamic> image;

    void Create();   // a new one
    void Upgrade();  // a better one
    void ShowForm(); // once it is chosen what the event is worth
    void StepBack();

    // ---- Messages of the form and the dialog ----
    void OnSubmit();
    void UploadImage();
    void OnPicturePath(std::string path);
    void OnCreateClubEventOK() {} // its club is shown already

    static void Describe(Description<CreateEvent>& page);
    void OnCreate() override { instance = this; }
    void OnEnable() override;

private:
    void OnCreated();
    void ShowPicture(const std::string& address);
    void Close();

    Image eventImage;    // none: as it is
    std::string picture; // the address of what is shown, or soon will be; empty: the usual one, or a chosen one
};

/// What an event can be worth. A better one lasts longer, and more players win more.
class BuyEventPage final : public Component {
public:
    Ref<TabButtonsGroup> types; // a button for each
    Ref<Object> buyButton;      // only for one that is better than the present event
    Ref<UILabel> buyLabel;
    Ref<EventPrizes> reward;

    void BuyEvent();

    static void Describe(Description<BuyEventPage>& page);
    void OnCreate() override;
    void OnEnable() override;

private:
    RizidClubEventType Type() const { return RizidClubEventType(types->Index()); } // the chosen one
    void Show();
};
