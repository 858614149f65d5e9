#include "platform/base/Kept.h"

#include <atomic>
#include <malloc.h>

static std::mutex lock;
static std::vector<KeptContent*> all;
static std::atomic<int> sceneCount = 0;

void KeptContent::Register() {
    const std::lock_guard hold(lock);
    all.push_back(this);
}

void KeptContent::Unregister() {
    const std::lock_guard hold(lock);
    std::erase(all, this);
}

int KeptContent::Scene() { return sceneCount; }

void KeptContent::BeginScene() { ++sceneCount; }

/// Large blocks go back to the system as soon as they are free. Left to itself, malloc comes to keep them, and after a
/// few levels as much lies free between things in use as these need. What a frame needs anew each time stays: fetching
/// it costs the processor that draws by itself a fifth of its time. Workers share a heap, as each would keep some free
/// memory of its own.
[[maybe_unused]] static const int returnsLargeBlocks =
    mallopt(M_MMAP_THRESHOLD, 1 << 20) + mallopt(M_TRIM_THRESHOLD, 32 << 20) + mallopt(M_ARENA_MAX, 2);

void KeptContent::ForgetUnused() {
    const std::lock_guard hold(lock);
    for (KeptContent* kept : all) kept->Forget(sceneCount);
    malloc_trim(0); // what lies free between things that are still in use goes back to the system, too
}
