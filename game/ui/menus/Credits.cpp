#include "game/ui/menus/Credits.h"

#include "platform/scene/Time.h"
#include "platform/ui/UICamera.h"

static const Register<CreditScrollUp> registerCredits;

void CreditScrollUp::OnStart() { draggable = object.Get<UIDraggableCamera>(); }

void CreditScrollUp::OnFrame() {
    const UICamera* const view = object.Get<UICamera>();
    if ((delay -= Time::RealDelta()) > 0 || !draggable || !view || draggable->IsMoving()) return;
    const Rect text = draggable->Bounds();
    const float reach = view->ViewSize().y / 2;
    Vector3 eye = object.Position() + Vector3::Up * (speed * Time::RealDelta());
    const bool isOver = eye.y + reach < text.low.y;
    if (isOver) eye.y = text.high.y + reach; // the first line comes in from below
    draggable->constrains = eye.y - reach > text.high.y + 1;
    object.SetPosition(eye);
}
