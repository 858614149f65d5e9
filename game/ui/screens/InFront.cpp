/*
 * Keeps the enabled windows in the order they were enabled, and finds the latest that wants keys,
 * or null if none does.
 */
#include "game/ui/screens/InFront.h"

static std::vector<InFront*> windows;

const std::vector<InFront*>& InFront::All() { return windows; }

InFront* InFront::Latest() {
    const auto latest = std::find_if(windows.rbegin(), windows.rend(), [](const InFront* w) { return w->WantsKeys(); });
    return latest == windows.rend() ? nullptr : *latest;
}

void InFront::OnEnable() { windows.push_back(this); }
void InFront::OnDisable() { std::erase(windows, this); }
