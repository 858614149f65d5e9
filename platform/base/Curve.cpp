#include "platform/base/Curve.h"

#include <nlohmann/json.hpp>

float Curve::At(float time) const {
    if (keys.empty()) return 0;
    const auto next = std::ranges::upper_bound(keys, time, {}, &Key::time);
    if (next == keys.begin()) return keys.front().value;
    if (next == keys.end()) return keys.back().value;
    const Key &a = next[-1], &b = *next;
    const float length = b.time - a.time;
    const float t = (time - a.time) / length, left = 1 - t;
    return left * left * ((1 + 2 * t) * a.value + t * length * a.slopeAfter) +
           t * t * ((1 + 2 * left) * b.value - left * length * b.slopeBefore);
}

/// The slope between the neighbours of a key; at an end, that to its only one.
static float SlopeAt(const std::vector<Curve::Key>& keys, std::size_t index) {
    const Curve::Key& before = keys[index > 0 ? index - 1 : index];
    const Curve::Key& after = keys[std::min(index + 1, keys.size() - 1)];
    return after.time > before.time ? (after.value - before.value) / (after.time - before.time) : 0;
}

void ReadValue(const Json& json, Curve& curve, Object*) {
    const auto rows = json.get<std::vector<std::vector<float>>>();
    std::vector<Curve::Key> keys;
    for (const std::vector<float>& row : rows) {
        if (row.size() < 2 || row.size() > 4) throw std::runtime_error("a key is [time, value, slope]");
        if (!keys.empty() && row[0] <= keys.back().time) throw std::runtime_error("the keys aren't in order of time");
        keys.push_back({row[0], row[1]});
    }
    for (std::size_t i = 0; i < keys.size(); ++i) {
        keys[i].slopeBefore = rows[i].size() > 2 ? rows[i][2] : SlopeAt(keys, i);
        keys[i].slopeAfter = rows[i].size() > 3 ? rows[i][3] : keys[i].slopeBefore;
    }
    curve.keys = std::move(keys);
}

void WriteValue(Json& json, const Curve& curve) {
    json = Json::array();
    for (const Curve::Key& key : curve.keys) {
        Json& row = json.emplace_back(Json::array());
        for (const float number : {key.time, key.value, key.slopeBefore, key.slopeAfter})
            WriteValue(row.emplace_back(), number);
    }
}
