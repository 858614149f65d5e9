/*
 * Puts cars and prizes on cards, and turns clicks and arrow keys into a choice in the garage's
 * grid. Without a handler, a click passes the car to the grid's Select(); the mark on the card
 * follows when OnSelectItem() brings the row the chosen item. The row makes its cards from the
 * grid's sorted items when it is enabled, or at a later selection if it has none yet. A card reads
 * paint and lock when setInfo() runs, so a change to either has to be followed by setInfo() or
 * ShowAnew().
 */
#include "game/garage/CarButton.h"

#include "game/community/rewards/MergedRewards.h"
#include "game/garage/InstantiateCars.h"
#include "game/garage/looks/BodyTexture.h"
#include "game/ui/menus/PlayMenus.h"
#include "game/ui/screens/GuiManager.h"
#include "platform/base/Content.h"
#include "platform/base/Words.h"
#include "platform/ui/UICamera.h"
#include "platform/ui/UIDraggableCamera.h"
#include "platform/ui/UITexture.h"

static const Register<CarButton> registerCarButton;
static const Register<BuyCarButton> registerBuyCarButton;
static const Register<CarsRow> registerCarsRow;

void CarButton::Describe(Description<CarButton>& button) {
    using B = CarButton;
    button.Fields<&B::CarId, &B::icon, &B::lock, &B::selector, &B::handler>();
    button.Messages<&B::OnClick>();
}

CarInformations* CarButton::getCarInfo() const { return InstantiateCars::Find(CarId); }

void CarButton::SetCar(std::string id) {
    CarId = std::move(id);
    setInfo();
}

// A card fresh from its template may have no id yet; setInfo() would find no car for it and switch
// it off before SetCar() is called.
void CarButton::OnEnable() {
    if (!CarId.empty()) setInfo();
}

/// The picture of a thing that is no car; "" for cars.
static std::string PictureOfItem(const std::string& carId) {
    const std::string id = Lower(WithoutEdition(carId)), helmet = "helmets/" + id;
    // A helmet with a picture of its own comes before the general icons below.
    if (Content::Has(Content::Kind::Picture, helmet)) return helmet;
    constexpr std::pair<std::string_view, std::string_view> items[] = {
        {"smoke", "icons/cloud"}, {"nos", "icons/lightning"}, {"effect", "icons/sparkle"}, {"helmet", "icons/helmet"}};
    // The first word found anywhere in the id decides, so "nos_small" gets "icons/lightning". A
    // car's id must contain none of these words, or its card would show the icon instead of the
    // car.
    for (const auto& [word, picture] : items)
        if (id.find(word) != id.npos) return std::string(picture);
    return {};
}

bool CarButton::CanShow(const std::string& id) { return !PictureOfItem(id).empty() || InstantiateCars::Find(id); }

void CarButton::ShowAnew(const CarInformations& car) {
    // Cards are matched by the car they lead to, not by their text, as ids may differ in their
    // letters. Cards for other things have no car and are passed over.
    for (CarButton* button : Object::FindAll<CarButton>())
        if (button->getCarInfo() == &car) button->setInfo();
}

void CarButton::setInfo() {
    const std::string item = PictureOfItem(CarId);
    const CarInformations* const car = item.empty() ? getCarInfo() : nullptr;
    if (item.empty() && !car) {
        Debug::LogError("can not find info ", CarId);
        // Nothing here switches the card on again, so an id that may be unknown should go through
        // CanShow() first.
        return object.SetActive(false);
    }
    icon->picture = car ? PictureOfCar(car->GetCarName(), car->BodyLook()) : item;
    if (!lock) return; // a car to win or to give away looks the same whether he has it or not
    // Things that are no cars count as unlocked: their icon stays at full strength and the lock is
    // hidden.
    const bool isLocked = car && car->IsLocked();
    icon->color = Color::White.WithAlpha(isLocked ? 0.4f : 1);
    lock->SetActive(isLocked);
}

void CarButton::Mark(bool isChosen) {
    if (selector) selector->SetActive(isChosen);
    object.SetLocalScale(Vector3::One * (isChosen ? 1.08f : 1));
}

void CarButton::OnClick() {
    CarInformations* const car = getCarInfo();
    // A handler takes the click entirely, even for a car that the garage knows.
    if (handler) {
        handler->Send("OnClick", this);
    } else if (car && InstantiateCars::Grid()) {
        GuiManager::ClearGui();                                            // it stands behind the page
        const auto* const drive = Object::FindFirst<SinglePlayerButton>(); // none beside a car that isn't his
        const bool isChosen = InstantiateCars::Selected() == &car->object;
        // A second press on the chosen card moves the focus on to the drive button, but just while
        // a focus is shown; otherwise the car is selected again.
        if (isChosen && drive && UICamera::ShowsFocus()) return UICamera::SelectByKey(drive->object);
        InstantiateCars::Grid()->Select(&car->object);
    }
}

void BuyCarButton::Describe(Description<BuyCarButton>& button) {
    button.Fields<&BuyCarButton::Car>();
    button.Messages<&BuyCarButton::OnClick>();
}

void BuyCarButton::OnStart() {
    const CarInformations* const car = InstantiateCars::Find(Car);
    object.SetActive(InstantiateCars::Grid() && car && car->IsLocked()); // no level leads to the garage's cars
}

void BuyCarButton::OnClick() {
    CarInformations* const car = InstantiateCars::Find(Car);
    if (!car) return;
    GuiManager::ClearGui();
    InstantiateCars::Grid()->Select(&car->object);
}

// ---- The row ----

void CarsRow::Describe(Description<CarsRow>& row) {
    row.Fields<&CarsRow::cards, &CarsRow::card>();
    row.Messages<&CarsRow::OnSelectItem, &CarsRow::OnReveal, &CarsRow::OnArrow>();
}

void CarsRow::OnEnable() {
    if (cards->Children().empty()) MakeCards();
    OnSelectItem(InstantiateCars::Selected());
}

void CarsRow::MakeCards() {
    if (!InstantiateCars::Grid()) return;
    // The cards follow the grid's sorted order, so the row and the next and back buttons can agree
    // on what comes next.
    for (const Ref<Object>& item : InstantiateCars::Grid()->SortedChilds)
        if (Object* const made = Object::Spawn(card, cards.Get()))
            made->Get<CarButton>()->SetCar(item->Get<CarInformations>()->carID);
}

void CarsRow::OnSelectItem(Object* item) {
    if (cards->Children().empty()) MakeCards(); // the cars are known only now
    for (CarButton* button : cards->GetAllInChildren<CarButton>()) {
        const CarInformations* const car = button->getCarInfo();
        // With no item no card matches, and all of them lose their mark.
        const bool isChosen = item && car && &car->object == item;
        button->Mark(isChosen);
        if (isChosen) RestartRoutine(Reveal(button));
    }
}

Routine CarsRow::Reveal(Ref<CarButton> button) {
    co_await RealSeconds(0.1f); // a new row has no place yet
    // The card may have gone during the wait, hence the second look at it.
    if (button) object.Get<UIDraggableCamera>()->OnReveal(&button->object);
}

void CarsRow::OnArrow(Object* focus) {
    const Object* const before = UICamera::Selected();
    CarButton* const button = focus->Get<CarButton>();
    // Both the new focus and what UICamera still has selected must be cards; coming into the row
    // from another button chooses nothing.
    if (button && before && before->Get<CarButton>()) button->OnClick(); // else the keys only pass by
}
