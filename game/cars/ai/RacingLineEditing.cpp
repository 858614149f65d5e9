#include "game/cars/ai/RacingLine.h"

#include <map>
#include <queue>

RacingLineNode RacingLineNode::GetDisplacedNode(float leftRightPercentage) const {
    const float share = Clamp01(leftRightPercentage);
    const float right = Lerp(rightBorderDistance, -leftBorderDistance, share);
    RacingLineNode moved = *this;
    moved.position = Beside(right);
    moved.leftBorderDistance += right;
    moved.leftWallDistance += right;
    moved.rightBorderDistance -= right;
    moved.rightWallDistance -= right;
    return moved;
}

void RacingLine::CenterNodes() {
    for (RacingLineNode& node : nodes) node = node.GetDisplacedNode(0.5f);
    ApplyChanges();
}

void RacingLine::Reverse() {
    if (nodes.size() < 3) return;
    std::reverse(nodes.begin() + 1, nodes.end());
    ApplyChanges();
}

void RacingLine::RollNodesLeft(int positions) {
    if (nodes.size() < 3) return;
    const int count = int(nodes.size()), last = ((positions % count) + count) % count; // nodes that come to the front
    std::rotate(nodes.begin(), nodes.end() - last, nodes.end());
    ApplyChanges();
}

// The line keeps its shape where it has few nodes, and gets one in the middle of its widest gap until it has enough.
void RacingLine::RedistributeNodes() {
    constexpr float most = 1000;
    const auto target = std::size_t(std::min(std::floor(way.GetDistance(0, 1)), most));
    std::map<float, RacingLineNode> byPlace;
    for (std::size_t i = 0; i < nodes.size(); ++i) {
        const float t = float(i) / float(nodes.size());
        byPlace.emplace(t, GetNode(t));
    }
    struct Gap {
        float length, from, to;
        bool operator<(const Gap& other) const {
            return std::tie(length, other.from) < std::tie(other.length, from); // the first of equal ones
        }
    };
    std::priority_queue<Gap> gaps;
    const auto add = [&](float from, float to) { gaps.push({way.GetDistance(from, to), from, to}); };
    for (auto node = byPlace.begin(); node != byPlace.end(); ++node)
        add(node->first, std::next(node) == byPlace.end() ? 1 : std::next(node)->first);
    while (byPlace.size() < target && !gaps.empty() && gaps.top().length > 0) {
        const auto [length, from, to] = gaps.top();
        gaps.pop();
        const float middle = (from + to) / 2;
        byPlace.emplace(middle, GetNode(middle));
        add(from, middle);
        add(middle, to);
    }
    if (!closedPath) byPlace.emplace(1, GetNode(1));

    // Too many: the one goes whose neighbours are nearest to each other.
    while (byPlace.size() > std::max<std::size_t>(target, 2)) {
        auto nearest = byPlace.end();
        float least = std::numeric_limits<float>::max();
        const auto last = std::prev(byPlace.end());
        for (auto node = std::next(byPlace.begin()); node != last; ++node) {
            const auto next = std::next(node);
            const float gap = way.GetDistance(std::prev(node)->first, next == last ? 1 : next->first);
            if (gap < least) nearest = node;
            least = std::min(least, gap);
        }
        if (nearest == byPlace.end()) break;
        byPlace.erase(nearest);
    }
    nodes.clear();
    for (const auto& [t, node] : byPlace) nodes.push_back(node);
    ApplyChanges();
}

void RacingLine::GenerateSectors() {
    constexpr float stride = 10, straightest = 2.5f; // metres, degrees for each stride
    const Color colors[] = {{0, 1, 1}, {0, 0, 1}};   // in turn
    const float step = stride / way.GetDistance(0, 1);
    if (!std::isfinite(step)) return; // all nodes lie in one place
    sectors = {{}};
    std::optional<bool> wasStraight;
    for (float t = step; t <= 1; t += step) {
        const RacingLineNode node = GetNode(t - step);
        const Vector3 ahead = way.Interpolate(t) - node.position;
        const float turn = MathHelper::GetAngle(node.rotation * Vector3::Forward, ahead, node.rotation * Vector3::Up);
        const bool isStraight = std::abs(turn) < straightest;
        if (std::exchange(wasStraight, isStraight).value_or(isStraight) == isStraight) continue;
        sectors.back().percentageEndOfSector = t - step / 2;
        sectors.push_back({.color = colors[sectors.size() % 2]});
    }
    const auto mix = [](const Color& a, const Color& b, float share) {
        return Color((a.r + b.r) * share, (a.g + b.g) * share, (a.b + b.b) * share);
    };
    // The start lies within a straight or a bend, which is one sector before it and one behind.
    const Color ends = mix(sectors.back().color, sectors.front().color, 1 / 3.0f);
    sectors.insert(sectors.begin(),
                   {.percentageEndOfSector = sectors.front().percentageEndOfSector / 2, .color = ends});
    const TrackSector &last = sectors.back(), &before = sectors[sectors.size() - 2];
    const TrackSector inserted{.percentageEndOfSector = (before.percentageEndOfSector + 1) / 2,
                               .color = mix(last.color, before.color, 0.5f)};
    sectors.insert(sectors.end() - 1, inserted);
    TuneSectors();
    ApplyChanges();
}

/// How each sector is driven follows from its length and its sharpest bend.
void RacingLine::TuneSectors() {
    constexpr float sight = 20, stride = 10; // metres
    const float step = stride / way.GetDistance(0, 1);
    float begin = 0;
    for (TrackSector& sector : sectors) {
        const float end = sector.percentageEndOfSector, metres = way.GetDistance(begin, end);
        float sharpest = std::numeric_limits<float>::infinity(), sum = 0;
        int count = 0;
        for (float t = begin; t < end; t += step, ++count) {
            const RacingLineNode node = GetNode(t);
            const Pose from(node.position, node.rotation);
            const float radius = MathHelper::GetCircleRadius(from, way.Interpolate(t + step));
            sharpest = std::min(sharpest, radius);
            sum += radius;
        }
        const float average = sum / float(count);
        const bool bends = metres > 0 && std::isfinite(sharpest);
        if (metres > 0) sector.lookAheadDistance = (end - begin) * sight / metres;
        sector.gripModifier = bends ? sharpest * 0.5f / metres : 1;
        if (bends)
            sector.decelerationModifier =
                std::isfinite(average) ? (average - sharpest) * sight / (average * metres) : 0.01f;
        begin = end;
    }
}
