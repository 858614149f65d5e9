/*
 * Asks the services for the collections of cars until they answer, and shows them on a page of
 * their own. BundleManager holds the list; the button beside a locked car and the page look into
 * it. Open leaves the wanted car's id in a static member, because the page doesn't exist yet, and
 * OnStart picks it up there. Each card then counts for itself which of its cars the player has.
 */
#include "game/garage/economy/Bundles.h"

#include "game/backend/Ask.h"
#include "game/core/ConfigFile.h"
#include "game/core/text/Translations.h"
#include "game/garage/CarButton.h"
#include "game/garage/InstantiateCars.h"
#include "game/garage/ToggleUnlockButton.h"
#include "game/startup/NetworkChecker.h"
#include "game/ui/screens/GuiManager.h"
#include "game/ui/widgets/SelectableGrid.h"
#include "platform/ui/UILabel.h"

static const Register<BundleManager> registerManager;
static const Register<BundleUIHandler> registerPage;
static const Register<BundleCarIcon> registerIcon;

void BundleManager::Describe(Description<BundleManager>& manager) { manager.Fields<&BundleManager::icon>(); }

// The result points into AllBundles, so it holds only until Fetch replaces the list. Ask again
// instead of keeping it.
const BundleItem* BundleManager::GetBundleByItemId(const std::string& carId) {
    if (!Instance) return nullptr;
    const auto holds = [&](const BundleItem& bundle) { return std::ranges::count(bundle.items, carId) > 0; };
    const auto found = std::ranges::find_if(Instance->AllBundles, holds);
    return found == Instance->AllBundles.end() ? nullptr : &*found;
}

void BundleManager::OnStart() {
    icon->SetActive(false);
    StartRoutine(Fetch());
}

Routine BundleManager::Fetch() {
    constexpr float pause = 3; // seconds until they are asked again
    const Questions::GetBundles question{
        .userID = ConfigFile::UserId(), .platform = "android", .bundle_version = GameConfig::bundleVersion()};
    // A failure leads to another try after the pause, without limit. An empty list counts as an
    // answer: it ends the loop and leaves the icon hidden.
    while (true) {
        co_await Until(NetworkChecker::CanAsk);
        const auto reply = co_await Ask(question);
        if (reply) {
            AllBundles = reply.bundles;
            break;
        }
        Debug::LogError("Error get_product_bundles : ", reply.failure);
        co_await RealSeconds(pause);
    }
    icon->SetActive(!AllBundles.empty());
    // A car may have been selected before the answer came, when no collection was known for it.
    if (ToggleUnlockButton::Instance) ToggleUnlockButton::Instance->ShowBundleButton();
}

// ---- The page ----

void BundleUIHandler::Describe(Description<BundleUIHandler>& page) {
    page.Fields<&BundleUIHandler::grid, &BundleUIHandler::card>();
}

void BundleUIHandler::Open(const std::string& carId) {
    selectBundleByItemId = carId;
    GuiManager::SetGui("Bundles");
}

void BundleUIHandler::OnStart() {
    const std::vector<BundleItem>& bundles = BundleManager::Instance->AllBundles;
    // The id is taken out as it is read, so that a later opening that doesn't name a car puts no
    // card in front.
    const BundleItem* const wanted = BundleManager::GetBundleByItemId(std::exchange(selectBundleByItemId, {}));
    for (const BundleItem& bundle : bundles) {
        Object& made = *Object::Spawn(card, grid->nodesParent.Get());
        made.Get<BundleCarIcon>()->Setup(bundle);
        // Comparing addresses works because bundles is a reference to the same list that
        // GetBundleByItemId searches; a copy would match nothing.
        if (&bundle != wanted) continue;
        // The grid is sorted here so that it can select the new card now, and once more after the
        // loop for the cards that follow.
        grid->CalculatedSorted();
        grid->ForceSelected(&made);
    }
    grid->CalculatedSorted();
}

void BundleCarIcon::Describe(Description<BundleCarIcon>& icon) {
    using I = BundleCarIcon;
    icon.Fields<&I::title, &I::count, &I::cars, &I::owned, &I::car>();
}

void BundleCarIcon::Setup(const BundleItem& bundle) {
    std::size_t ownedCars = 0;
    for (const std::string& id : bundle.items) {
        const CarInformations* const known = InstantiateCars::Find(id);
        if (!known) continue; // the garage hides it
        Object::Spawn(car, cars.Get())->Get<CarButton>()->SetCar(id);
        // The bool adds 1 for a car that he has and 0 for another. Three of four give "3/4"
        // without the mark, four of four show it.
        ownedCars += !known->IsLocked();
    }
    const std::string name = "Bundle " + bundle.id;
    // A collection that the texts don't know yet appears under its plain id.
    title->text = Translations::Has(name) ? Translations::Get(name) : bundle.id;
    count->text = Text(ownedCars, '/', bundle.items.size());
    owned->SetActive(ownedCars == bundle.items.size());
}
