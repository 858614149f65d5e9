/*
 * Fills a label each time it is switched on: the session's choice decides between a drift path's
 * state and a cone's seconds, and the label's neighbours under the same parent are shown or hidden
 * to match. Nothing here runs again while the label stays on, so a changed choice shows only after
 * the next OnEnable.
 */
#include "game/world/cones/ConeWorth.h"

#include "game/core/storage/SharedValues.h"
#include "game/core/text/LocalizeContainer.h"
#include "game/session/GameManager.h"
#include "game/world/cones/ItemsDesc.h"
#include "game/world/level/TrackList.h"
#include "game/world/paths/DriftPath.h"
#include "platform/scene/Scene.h"

static const Register<ConeWorth> registerConeWorth;

static std::string About(const DriftPath& path) {
    // A closed path names the goal of its neighbour in memory, so the paths must lie in one array
    // and the first must be open.
    if (!PathProgress::IsOpen(path)) return Text("_s", (&path - 1)->goal, "s_ _tpoints on the path beforet_");
    const int best = PathProgress::Best(path);
    return best > 0 ? Text("_tBest pointst_ _s", best, "s_") : "Not driven yet";
}

void ConeWorth::OnEnable() {
    const ItemsDesc::allItems* const cone = ItemsDesc::getItem(item);
    const bool isPath = GameManager::choice.gameLogicType == "path";
    const bool hasCones = !isPath && GameManager::choice.gameLogicType != "race";
    const bool hasTaken = PlayerPrefsWrapper::GetInt("Cone" + item + "Count") > 0;
    for (const char* const count : {"Taken", "TakenText"})
        if (Object* const shown = object.Parent()->FindChild(count)) shown->SetActive(hasCones && hasTaken);
    if (Object* const picture = object.Parent()->FindChild("PathPicture")) picture->SetActive(isPath);
    const DriftPath* const path = isPath ? DriftPaths::GetDataOf(item) : nullptr;
    // The neighbours are switched by now; only the text is left as it was.
    if (!path && (!cone || !hasCones || GameManager::choice.gameMode == "Vantrel")) return;
    const bool isThere = TrackListData::GetDataOf(Scene::Name()); // else he is still choosing
    const std::string track = isThere ? Scene::Name() : chosenTrack.Get();
    // A cone with a value of 4 is shown as 5 seconds.
    object.Get<LocalizeContainer>()->SetKey(path ? About(*path)
                                                 : Text("_s", cone->ValueIn(track) + 1, "s_ _tseconds a conet_"));
}
