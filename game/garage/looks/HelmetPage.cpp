/*
 * Lets the player choose his helmet and suit and puts them on the driver in the scene, if there is
 * one. The object name of a choice is the helmet's template name, and it ties together the stored
 * helmet, the prize key and the button. OnStart hands out the pictures, hides prizes not yet won
 * and marks the helmet that is worn; a later choice is stored and worn first and then marked.
 */
#include "game/garage/looks/HelmetPage.h"

#include "game/core/storage/PlayerPreferences.h"
#include "game/garage/looks/DriverCustomizer.h"
#include "game/ui/widgets/UILabelDynamic.h"
#include "platform/render/Camera.h"
#include "platform/ui/UICamera.h"
#include "platform/ui/UITexture.h"

static const Register<AvatarMarket> registerAvatarMarket;
static const Register<HelmetButton> registerHelmetButton;

// ---- The page ----

void AvatarMarket::Describe(Description<AvatarMarket>& market) {
    using M = AvatarMarket;
    market.Fields<&M::helmets, &M::shelf, &M::helmetLabel>();
    market.Messages<&M::OnSelectItem, &M::ChangeSuit>();
}

static std::string KeyOf(const std::string& prize) { return "Has " + prize; }

void AvatarMarket::OnStart() {
    // Counts all choices, also the prizes hidden below, because the shelf picture has a slice for
    // each. Of four helmets, the second shows the part from 0.25 to 0.5.
    const float count = float(helmets->Children().size());
    for (std::size_t i = 0; i < helmets->Children().size(); ++i) {
        UITexture* const picture = helmets->Children()[i]->FindChild("Picture")->Get<UITexture>();
        picture->texture = shelf->Picture();
        picture->part = {{float(i) / count, 0}, {float(i + 1) / count, 1}};
    }
    for (Object* choice : helmets->Children())
        choice->SetActive(!choice->Get<HelmetButton>()->isPrize ||
                          PlayerPrefsWrapper::GetInt(KeyOf(choice->name)) == 1);
    Mark(DriverCustomizer::Helmet());
    UICamera::Select(helmets->FindChild(DriverCustomizer::Helmet())); // keys begin there
}

void AvatarMarket::Mark(std::string_view worn) const {
    for (Object* choice : helmets->Children()) {
        const bool isWorn = choice->name == worn;
        // The others are told too, so that the one worn before loses its mark.
        choice->Send(isWorn ? "OnSelectItem" : "OnUnSelectItem");
        choice->FindChild("Frame")->SetActive(isWorn);
        if (isWorn && helmetLabel) helmetLabel->SetTextKey(choice->Get<HelmetButton>()->helmetName);
    }
}

static void Wear(const std::string& helmet) {
    DriverCustomizer::SetHelmet(helmet);
    // Without a driver in the scene the choice is still stored, and DriverCustomizer puts it on
    // when it starts.
    if (DriverCustomizer* const driver = Object::FindFirst<DriverCustomizer>()) driver->ChangeHelmet();
}

void AvatarMarket::OnSelectItem(Object* item) {
    Wear(item->name);
    Mark(item->name);
    UICamera::Select(item); // Return would choose the one of before again
}

// Needs no open page: the next OnStart finds the key and shows the prize among the choices.
void AvatarMarket::Win(const std::string& helmet) {
    PlayerPrefsWrapper::SetInt(KeyOf(helmet), 1);
    Wear(helmet);
    PlayerPrefsWrapper::Save(); // nobody offers it again
}

void AvatarMarket::ChangeSuit() {
    if (DriverCustomizer* const driver = Object::FindFirst<DriverCustomizer>()) driver->Change();
}

// ---- A helmet ----

void HelmetButton::Describe(Description<HelmetButton>& button) {
    button.Fields<&HelmetButton::helmetName, &HelmetButton::isPrize>();
}
