/*
 * Leads a club's owner through starting or improving an event. BuyEventPage stores the type he
 * picks in RizidClubManager::chosenEventType, and CreateEvent::ShowForm reads it to decide between
 * the choice and the form, so it must be set before that call. The form's title and picture go to
 * the manager, whose OnCreateEvent brings control back to OnCreated, which empties the form and
 * closes the page. A free event skips the form.
 */
#include "game/community/clubs/ClubEventPages.h"

#include "game/backend/DownloadManager.h"
#include "game/community/clubs/ClubManager.h"
#include "game/community/clubs/ClubScreen.h"
#include "game/core/text/Translations.h"
#include "game/ui/screens/Dialogs.h"
#include "game/ui/screens/PicturePicker.h"
#include "platform/base/Words.h"
#include "platform/ui/UICamera.h"

static const Register<CreateEvent> registerPage;
static const Register<BuyEventPage> registerTypes;

using enum RizidClubEventType;

static RizidClubEventType PresentType() {
    const RizidClubEvent* const event = RizidClubManager::instance->PresentEvent();
    // None ranks below Free, so types can be compared by worth even when no event runs.
    return event ? event->type : None;
}

// ---- The page ----

void CreateEvent::Describe(Description<CreateEvent>& page) {
    using C = CreateEvent;
    page.Fields<&C::registerationInfoPage, &C::createEventPage, &C::titleInput, &C::image>();
    page.Messages<&C::OnSubmit, &C::UploadImage, &C::OnPicturePath, &C::OnCreateClubEventOK>();
}

void CreateEvent::OnEnable() { RizidClubManager::OnCreateEvent.ListenWhileRunning(*this, &CreateEvent::OnCreated); }

void CreateEvent::Create() {
    if (!picture.empty()) ShowPicture(""); // that was the last one's
    ShowForm();
}

void CreateEvent::ShowForm() {
    const bool isChosen = RizidClubManager::chosenEventType != None;
    createEventPage->SetActive(isChosen);
    registerationInfoPage->SetActive(!isChosen);
    if (isChosen) UICamera::Select(&titleInput->object); // there he begins
}

void CreateEvent::Upgrade() {
    if (PresentType() == None) return;
    const RizidClubEvent& present = *RizidClubManager::instance->PresentEvent();
    titleInput->SetText(present.type == Free ? "" : present.title); // a free one has only the usual title
    ShowPicture(present.imageUrl);
    ShowForm();
}

void CreateEvent::ShowPicture(const std::string& address) {
    // An Image without pixels makes the manager send none, so an upgrade goes out without a
    // picture unless he picks one.
    eventImage = {};
    picture = address;
    image->SetFile("modes/chase");
    DownloadManager::Show(picture, *this, image);
}

void CreateEvent::StepBack() {
    if (!createEventPage->IsActiveItself()) return Close();
    RizidClubManager::chosenEventType = None;
    ShowForm();
}

void CreateEvent::Close() { RizidClubUIHandler::instance->GotoMyClub(); }

// ---- The form ----

void CreateEvent::OnSubmit() {
    if (Trimmed(titleInput->text).empty()) {
        UICamera::Select(&titleInput->object); // there he goes on
        return void(Dialogs::ShowCustomMessage(Translations::Get("Title is missing")));
    }
    RizidClubManager::instance->CreateEvent(titleInput->text, eventImage);
}

void CreateEvent::UploadImage() { StartRoutine(PickPicture(&object)); }

/// The file stays as it is; the card is small, and so must be what is sent.
void CreateEvent::OnPicturePath(std::string path) {
    constexpr float enough = 512; // pixels of the longer side
    const std::optional<Image> whole = ReadPicture(path);
    if (!whole) return;
    // A picture of 2048 by 1024 is scaled by 0.25 to 512 by 256; the limit of 1 keeps a smaller
    // one from growing.
    eventImage = whole->Shrunk(std::min(enough / float(std::max(whole->width, whole->height)), 1.0f));
    // No address belongs to a picked picture. Create goes by that and leaves it in the form.
    picture.clear();
    image->SetTexture(std::make_shared<Texture>(eventImage));
}

void CreateEvent::OnCreated() {
    ShowPicture("");
    titleInput->SetText("");
    // SetEvent raises OnCreateEvent before it loads the club again, so the old state still tells a
    // new event from a better one.
    const bool isNew = PresentType() == None; // the club's news come later
    Dialogs::ShowCreateEventMessage(&object,
                                    Translations::Get(isNew ? "The event has begun." : "The event is better."));
    Close();
}

// ---- What it is worth ----

void BuyEventPage::Describe(Description<BuyEventPage>& page) {
    using B = BuyEventPage;
    page.Fields<&B::types, &B::buyButton, &B::buyLabel, &B::reward>();
    page.Messages<&B::BuyEvent>();
}

void BuyEventPage::OnCreate() { types->onIndexChanged.Listen(*this, &BuyEventPage::Show); }

/// The next better one stands out.
void BuyEventPage::OnEnable() {
    // None (-1) gives 0 and is lifted to Premium, Premium gives Gold, and Platinum gives 4 and
    // stays Platinum, where Show hides the button.
    types->SetIndex(std::clamp(int(PresentType()) + 1, int(Premium), int(Platinum)));
    Show();
}

void BuyEventPage::Show() {
    reward->Show(Type());
    buyButton->SetActive(Type() > PresentType());
    buyLabel->text = Translations::Get(Type() == Free ? "Start" : "Next");
}

void BuyEventPage::BuyEvent() {
    RizidClubManager::chosenEventType = Type();
    // ClubEventCard translates a free event's title, so this text serves as a key there.
    if (Type() == Free) RizidClubManager::instance->CreateEvent("Free Event");
    else CreateEvent::instance->ShowForm();
}
