/*
 * Keeps the page at the index active and the others inactive, at once or through a cross-fade;
 * both ways end in UpdatePages(), which sets lastIndex, the page to fade out next time.
 */
#include "game/framework/ui/Tabs.h"

namespace framework {

static const Register<TabPagesGroup> registerPages;

void TabPagesGroup::Describe(Description<TabPagesGroup>& pages) { pages.Fields<&TabPagesGroup::AlphaSpeed>(); }

Object* TabPagesGroup::CurrentPage() const {
    const auto pages = Choices();
    return index >= 0 && index < int(pages.size()) ? &pages[std::size_t(index)]->object : nullptr;
}

void TabPagesGroup::OnStart() {
    // With lastIndex already equal to index, the fade that may follow has no page to fade out.
    UpdatePages();
    IndexChanged();
}

void TabPagesGroup::IndexChanged() {
    if (AlphaSpeed > 0 && object.IsActive()) RestartRoutine(CrossFade());
    else UpdatePages();
}

void TabPagesGroup::UpdatePages() {
    const auto pages = Choices();
    for (std::size_t i = 0; i < pages.size(); ++i) pages[i]->object.SetActive(int(i) == index);
    lastIndex = index;
}

Routine TabPagesGroup::CrossFade() {
    for (float shown = 0; shown < 1; co_await NextFrame()) {
        // At an AlphaSpeed of 2 the fade takes half a second.
        shown = Clamp01(shown + Time::Delta() * AlphaSpeed);
        const auto pages = Choices();
        for (int i = 0; i < int(pages.size()); ++i) {
            Object& page = pages[std::size_t(i)]->object;
            page.SetActive(i == index || i == lastIndex);
            // Tested before lastIndex, so a page that is both fades in.
            if (i == index) page.GetOrAdd<UIPanel>().alpha = shown;
            else if (i == lastIndex) page.GetOrAdd<UIPanel>().alpha = 1 - shown;
        }
    }
    UpdatePages();
}

} // namespace framework
