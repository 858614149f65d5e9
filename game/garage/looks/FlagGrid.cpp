/*
 * Fills a grid with flags to choose from and keeps one of them marked. OnStart makes an object for
 * each flag picture, removes those without a translated name, lays out the rest and turns the view
 * and the keys to the player's flag. A choice moves the frame, is stored, and then reaches the
 * flags shown elsewhere through ShowPlayersFlag.
 */
#include "game/garage/looks/FlagGrid.h"

#include "game/core/text/Translations.h"
#include "game/garage/looks/Flags.h"
#include "game/ui/widgets/UILabelDynamic.h"
#include "game/ui/widgets/UITextureDynamic.h"
#include "platform/base/Content.h"
#include "platform/ui/UICamera.h"
#include "platform/ui/UIDraggableCamera.h"

static const Register<flagInformation> registerFlagInformation;
static const Register<ObjectsPadding> registerObjectsPadding;

void flagInformation::Describe(Description<flagInformation>& flag) {
    flag.Fields<&flagInformation::fileName, &flagInformation::selected>();
    flag.Messages<&flagInformation::OnSelectItem, &flagInformation::OnUnSelectItem, &flagInformation::Choose>();
}

void flagInformation::clearContent() { object.DestroyChildren(); }

void flagInformation::createContent(const std::string& contentTemplate) {
    clearContent();
    const Object* const made = Object::Spawn(contentTemplate, &object);
    if (!made) return;
    // The country's code is itself the key of the translation.
    if (auto* name = made->GetInChildren<UILabelDynamic>()) name->SetTextKey(Country());
    if (auto* flag = made->GetInChildren<UITextureDynamic>()) flag->SetFile("flags/" + fileName);
    Show(selected);
}

void flagInformation::Show(bool asSelected) {
    selected = asSelected;
    if (Object* const frame = object.FindChild("Frame")) frame->SetActive(selected);
}

void flagInformation::Choose() {
    for (flagInformation* other : Object::FindAll<flagInformation>()) other->Show(other == this);
    // Must be stored before the next call, which reads it back through PlayerCountry().
    chosenFlag = fileName;
    ShowPlayersFlag();
}

void ObjectsPadding::Describe(Description<ObjectsPadding>& grid) {
    using G = ObjectsPadding;
    grid.Fields<&G::padding, &G::colums, &G::content, &G::view>();
    grid.Messages<&G::Reposition>();
}

/// Those that have a name; some pictures are the flags of teams.
void ObjectsPadding::OnStart() {
    for (const std::string& picture : Content::NamesOf(Content::Kind::Picture, "flags/flag_")) {
        // "flags/flag_AE" becomes "flag_AE", and Country() cuts five more characters to get "AE".
        const std::string fileName = picture.substr(std::string_view("flags/").size());
        flagInformation& flag = Object::Create(fileName, &object).Add<flagInformation>();
        flag.fileName = fileName;
        // Set before createContent, which hands it on to the frame.
        flag.selected = flag.Country() == PlayerCountry();
        // A flag without a name has to be gone before Reposition, which gives a place to every
        // child and would leave a gap for it.
        if (Translations::Has(flag.Country())) flag.createContent(content);
        else flag.object.DestroyNow();
    }
    // Comes before OnReveal, so that the flag already stands where the view is sent.
    Reposition();
    for (const flagInformation* flag : object.GetAllInChildren<flagInformation>()) {
        if (!flag->selected) continue;
        if (view) view->OnReveal(&flag->object);
        UICamera::Select(flag->object.Children().front()); // keys begin there
    }
}

/// What isn't a country comes first.
void ObjectsPadding::Reposition() {
    std::vector<Object*> sorted = object.Children();
    const auto codeOf = [](const Object* child) {
        const flagInformation* const flag = child->Get<flagInformation>();
        // The empty code sorts before all others, and the stable sort keeps such children in their
        // order.
        return flag ? flag->Country() : "";
    };
    std::ranges::stable_sort(sorted, {}, codeOf);
    const float ahead = UIArea::rightToLeft ? -padding.x : padding.x;
    for (int i = 0; i < int(sorted.size()); ++i)
        sorted[std::size_t(i)]->SetLocalPosition({ahead * float(i % colums), padding.y * float(i / colums), 0});
}
