#include "platform/base/Kept.h"

#include <atomic>
#include <malloc.h>

static std::mutex lock;
static std::vector<KeptContent*> all;
static std::atomic<int> sceneCount = 0;

KeptContent::KeptContent() {
    const std::lock_guard hold(lock);
    all.push_back(this);
}

KeptContent::~KeptContent() {
    const std::lock_guard hold(lock);
    std::erase(all, this);
}

int KeptContent::Scene() { return sceneCount; }

void KeptContent::ForgetUnused() {
    constexpr int patience = 3; // scenes: the garage and the last two levels come back at once
    ++sceneCount;
    const std::lock_guard hold(lock);
    for (KeptContent* kept : all) kept->Forget(sceneCount - patience);
    malloc_trim(0); // what lies free between things that are still in use goes back to the system, too
}
