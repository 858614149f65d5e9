#include "platform/base/Random.h"

static std::mt19937 generator;

void Random::Seed(std::uint32_t seed) { generator.seed(seed); }

int Random::Below(int end) { return end > 0 ? static_cast<int>(generator() * std::uint64_t(end) >> 32) : 0; }

float Random::Between(float low, float high) {
    const float share = static_cast<float>(generator() >> 8) / (1 << 24);
    return low + (high - low) * share;
}

Vector3 Random::InSphere() {
    while (true) {
        const Vector3 point(Between(-1, 1), Between(-1, 1), Between(-1, 1));
        if (point.Length() <= 1) return point;
    }
}

Random::Aside::Aside() : before(generator) {}
Random::Aside::~Aside() { generator = before; }
