/*
 * Builds the rows of the credits from a text table and rolls a view over them in an endless loop.
 * The rows are spawned once, at creation. From then on the scroller moves its own object, which
 * carries the view, and measures the text's bounds anew in each frame, so it needs no fixed
 * length.
 */
#include "game/ui/menus/Credits.h"

#include "game/core/text/CsvLoader.h"
#include "game/core/text/LocalizeContainer.h"
#include "platform/base/Content.h"
#include "platform/base/Files.h"
#include "platform/scene/Time.h"
#include "platform/ui/UICamera.h"
#include "platform/ui/UILabel.h"

static const Register<CreditRows> registerRows;
static const Register<CreditScrollUp> registerCredits;

void CreditRows::OnCreate() {
    CSVLoader credits;
    credits.Load(Files::Read(Content::Find(Content::Kind::Text, "Credits")).value_or(""), true);
    for (int i = 0; i < credits.rowsCount(); ++i) {
        const CSVLoader::Row credit = credits.GetRow(i);
        const Object& row = *Object::Spawn("menus/AboutRow", &object);
        row.FindChild("Label")->Get<LocalizeContainer>()->SetKey(credit.at(0));
        row.FindChild("Value")->Get<UILabel>()->text = credit.at(1);
    }
    Object::Spawn("menus/AboutPlayer", &object);
}

void CreditScrollUp::OnStart() { draggable = object.Get<UIDraggableCamera>(); }

void CreditScrollUp::OnFrame() {
    const UICamera* const view = object.Get<UICamera>();
    // The delay is counted down first in the condition, so it also runs out while the view is
    // being dragged. Movement by hand stops the rolling only as long as it lasts.
    if ((delay -= Time::RealDelta()) > 0 || !draggable || !view || draggable->IsMoving()) return;
    const Rect text = draggable->Bounds();
    const float reach = view->ViewSize().y / 2;
    Vector3 eye = object.Position() + Vector3::Up * (speed * Time::RealDelta());
    // With text from y = -1000 to 0 and a view 600 high, reach is 300. Once the eye is below -1300
    // the view has left the text behind, and it jumps to 300, where its lower edge touches the
    // first line.
    const bool isOver = eye.y + reach < text.low.y;
    if (isOver) eye.y = text.high.y + reach; // the first line comes in from below
    draggable->constrains = eye.y - reach > text.high.y + 1;
    object.SetPosition(eye);
}
