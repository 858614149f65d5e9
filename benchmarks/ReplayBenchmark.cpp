#include "benchmarks/Benchmark.h"
#include "platform/base/Random.h"
#include "tests/support/SomeReplays.h"
#include "tests/support/TestFolder.h"

static const Benchmark saving("replay of ten minutes with six cars saved", [] {
    const TestFolder folder;
    GameSessionData replay = SomeReplays::Long(6, 10);
    return BestMilliseconds(10, [&replay] { Replays::SaveReplay(replay, 0); });
});

static const Benchmark loading("replay of ten minutes with six cars loaded", [] {
    const TestFolder folder;
    GameSessionData replay = SomeReplays::Long(6, 10);
    Replays::SaveReplay(replay, 0);
    return BestMilliseconds(10, [] { Replays::LoadReplay(Replays::FileOf(0)); });
});

/// Looks for a file that breaks the reader, each time for others.
static const Benchmark damaged("replay reader gets 20 million damaged files", [] {
    Random::Seed(unsigned(std::chrono::system_clock::now().time_since_epoch().count()));
    const std::string whole = SomeReplays::OfEveryKind().Write();
    return BestMilliseconds(1, [&whole] {
        for (int i = 0; i < 20'000'000; ++i) SomeReplays::IsRead(SomeReplays::Damaged(whole));
    });
});
