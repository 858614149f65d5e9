#include "benchmarks/Possessions.h"

#include "platform/audio/Speakers.h"
#include "platform/base/Kept.h"
#include "platform/scene/World.h"

#include <malloc.h>
#include <span>

#ifdef __SANITIZE_ADDRESS__
// The sanitizer gives out all memory itself. g++ brings no header for this.
extern "C" std::size_t __sanitizer_get_current_allocated_bytes();
static std::size_t BytesInUse() { return __sanitizer_get_current_allocated_bytes(); }
#else
static std::size_t BytesInUse() {
    const struct mallinfo2 memory = mallinfo2();
    return memory.uordblks + memory.hblkhd;
}
#endif

Possessions Possessions::Now() {
    KeptContent::BeginScene(); // nobody wants the last level any more
    KeptContent::ForgetUnused();
    const World& world = World::Current();
    return {world.objects.size(), world.routines.Count(), Speakers::Count(), BytesInUse() / 1024};
}

std::string Possessions::WhatGrows(const std::vector<Possessions>& visits) {
    const std::size_t some = visits.size() / 3;
    if (some < 4) return "";
    const std::pair<const char*, std::size_t Possessions::*> kinds[] = {{"objects", &Possessions::objects},
                                                                        {"routines", &Possessions::routines},
                                                                        {"sounds", &Possessions::sounds},
                                                                        {"memory", &Possessions::kilobytes}};
    const auto first = std::span(visits).first(some), last = std::span(visits).last(some);
    const auto middle = std::span(visits).subspan(some, visits.size() - 2 * some);
    for (const auto& [name, kind] : kinds) {
        const auto isMore = [kind](const auto& before, const auto& after) {
            return std::ranges::min(after, {}, kind).*kind * 100 > std::ranges::max(before, {}, kind).*kind * 101;
        };
        if (isMore(first, middle) && isMore(middle, last)) return name;
    }
    return "";
}
