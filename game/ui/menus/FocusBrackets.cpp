/*
 * Chooses the changeable thing nearest to the garage's camera and draws four marks and a hint
 * around it. The choice is made afresh in each late frame; a change of choice restarts the
 * closing-in of the marks. Positions go from the world through the garage's camera to pixels, and
 * from there through the interface's camera to where the marks are placed.
 */
#include "game/ui/menus/FocusBrackets.h"

#include "game/core/text/Translations.h"
#include "game/garage/CameraRotate.h"
#include "game/garage/InstantiateCars.h"
#include "game/ui/screens/GuiManager.h"
#include "platform/render/Camera.h"
#include "platform/ui/UICamera.h"
#include "platform/ui/UILabel.h"

static const Register<FocusAreaClass> registerArea;
static const Register<DrawFocuseArea> registerDrawer;

void FocusAreaClass::Describe(Description<FocusAreaClass>& area) {
    using F = FocusAreaClass;
    area.Fields<&F::hintText, &F::hintAlign, &F::hintOffset>();
}

void FocusAreaClass::OnStart() {
    minObject = object.FindChild("Min");
    maxObject = object.FindChild("Max");
}

void DrawFocuseArea::Describe(Description<DrawFocuseArea>& drawer) {
    using D = DrawFocuseArea;
    drawer.Fields<&D::cam, &D::targetCam, &D::corners, &D::textHint, &D::maxSize, &D::minSize, &D::Speed,
                  &D::maxDistance>();
}

FocusAreaClass* DrawFocuseArea::Nearest() const {
    const CameraRotate* const garage = CameraRotate::instance.Get();
    const bool hasButtons = !garage || garage->inputEnabled;
    if (GuiManager::IsOpen() || !hasButtons || InstantiateCars::IsCarArriving() || InstantiateCars::IsCarLocked())
        return nullptr;
    FocusAreaClass* nearest = nullptr;
    float distance = maxDistance;
    for (FocusAreaClass* area : Object::FindAll<FocusAreaClass>()) {
        const float away = Distance(area->object.Position(), cam->object.Position());
        // The limit starts at maxDistance and shrinks with each hit, so an area exactly that far
        // away is not taken, and of two equally near ones the first found stays. Areas without
        // both corners are skipped because Frame and ShowHint use them unchecked.
        if (away >= distance || !area->minObject || !area->maxObject) continue;
        nearest = area;
        distance = away;
    }
    return nearest;
}

void DrawFocuseArea::OnLateFrame() {
    FocusAreaClass* const area = Nearest();
    // This must compare before selectedCol is overwritten. When nothing is near, selectedCol
    // becomes null, so coming back to the same area plays the closing-in again.
    if (area && area != selectedCol.Get()) size = maxSize;
    selectedCol = area;
    for (const Ref<Object>& corner : corners) corner->SetActive(area);
    textHint->object.SetActive(area);
    if (!area) return;
    // With the default values the way from 100 to 20 at 300 a second takes about 0.27 seconds of
    // real time.
    size = MoveTowards(size, minSize, Speed * Time::RealDelta());
    Frame(*area);
    ShowHint(*area);
}

/// Around all eight corners of the box, from wherever one looks at it.
void DrawFocuseArea::Frame(const FocusAreaClass& area) {
    // The corners are read in the area's own space and turned into world positions one by one, so
    // the box turns along with its object.
    const Vector3 low = area.minObject->LocalPosition(), high = area.maxObject->LocalPosition();
    // The limits start inside out, so that the first projected corner replaces all of them.
    Vector2 least(1e9f, 1e9f), most(-1e9f, -1e9f);
    for (int i = 0; i < 8; ++i) {
        // Each of the three bits of i picks low or high for one axis: i = 5 gives high x, low y
        // and high z.
        const Vector3 corner(i & 1 ? high.x : low.x, i & 2 ? high.y : low.y, i & 4 ? high.z : low.z);
        const Vector3 pixel = cam->ToScreen(area.object.ToWorld(corner));
        least = {std::min(least.x, pixel.x), std::min(least.y, pixel.y)};
        most = {std::max(most.x, pixel.x), std::max(most.y, pixel.y)};
    }
    // At size 100 and minSize 20 the marks stand 800 pixels outside the box; at minSize they lie
    // on its edge.
    const float out = (size - minSize) * 10;
    for (std::size_t i = 0; i < corners.size(); ++i) {
        // Bit 1 of i picks the side and bit 0 the height, so the order of corners matters: index 2
        // goes to the right and the least y.
        const Vector2 pixel(i & 2 ? most.x + out : least.x - out, i & 1 ? most.y + out : least.y - out);
        corners[i]->SetPosition(targetCam->ToWorld(pixel));
    }
}

void DrawFocuseArea::ShowHint(const FocusAreaClass& area) {
    using Align = FocusAreaClass::HintAlign;
    // A centred hint stays at the area's own position and ignores hintOffset; the other two
    // replace only the height.
    Vector3 point = area.object.Position();
    if (area.hintAlign == Align::Top) point.y = area.maxObject->Position().y + area.hintOffset;
    if (area.hintAlign == Align::bottom) point.y = area.minObject->Position().y - area.hintOffset;
    const Vector3 pixel = cam->ToScreen(point);
    textHint->text = Translations::Get(area.hintText);
    textHint->object.SetPosition(targetCam->ToWorld({pixel.x, pixel.y}));
}
