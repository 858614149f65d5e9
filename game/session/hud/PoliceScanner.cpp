#include "game/session/hud/PoliceScanner.h"

#include "game/backend/scoring/PlayerTotals.h"
#include "game/cars/NetworkRigidbody.h"
#include "game/core/Playing.h"
#include "game/core/text/Translations.h"
#include "game/multiplayer/FaceOf.h"
#include "game/multiplayer/RoomKeys.h"
#include "game/session/cameras/CameraFilters.h"
#include "game/session/cameras/ChangeTarget.h"
#include "game/session/cameras/WatcherCamera.h"
#include "game/ui/widgets/Panels.h"
#include "game/ui/widgets/UILabelAnimated.h"
#include "platform/net/NetworkView.h"
#include "platform/ui/UITexture.h"

static const Register<PoliceScannerGUI> registerScanner;

void PoliceScannerGUI::Describe(Description<PoliceScannerGUI>& scanner) {
    using S = PoliceScannerGUI;
    scanner.Fields<&S::card, &S::nameLabel, &S::rankLabel, &S::modelLabel, &S::profileImage>();
}

void PoliceScannerGUI::SetInfo(const NetworkRigidbody* car) {
    const RoomPlayer* const owner = car ? NetworkView::OwnerOf(car->object) : nullptr;
    HUDAnimController::Show(*card, owner);
    if (!owner) return;
    nameLabel->SetText(owner->nickname);
    modelLabel->SetText(Translations::Get(car->CarName));
    const long rank = std::lround(PlayerKeys::Rank.In(owner->properties));
    const bool isKnown = rank > 0 && rank != PlayerTotals().rank;
    rankLabel->SetText(isKnown ? Text(Translations::Get("Rank"), ' ', rank) : "");
    profileImage->texture = FaceOf(*owner);
}

void PoliceScannerGUI::OnFrame() {
    const Object* watched = ChangeTarget::instance ? ChangeTarget::instance->Target.Get() : nullptr;
    if (const WatcherGui* const watcher = WatcherGui::instance.Get()) // his lens's settings lie there
        watched = watcher->sharpness->object.IsActive() ? nullptr : watcher->Target.Get();
    SetInfo(watched && !Playing::Now().isGameOver ? watched->Get<NetworkRigidbody>() : nullptr);
}
