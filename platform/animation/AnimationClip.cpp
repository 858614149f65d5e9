#include "platform/animation/AnimationClip.h"

#include <nlohmann/json.hpp>

void AnimationClip::Track::Describe(Description<Track>& track) {
    using T = Track;
    track.Fields<&T::object, &T::position, &T::rotation, &T::scale, &T::fields>();
}

void AnimationClip::Mark::Describe(Description<Mark>& mark) { mark.Fields<&Mark::time, &Mark::message>(); }

void AnimationClip::Describe(Description<AnimationClip>& clip) {
    using C = AnimationClip;
    clip.Fields<&C::name, &C::length, &C::loops, &C::tracks, &C::marks>();
}

AnimationClip AnimationClip::Of(const Model& model, const Model::Clip& source) {
    AnimationClip clip{.name = source.name, .length = source.length};
    for (const Model::Clip::Track& track : source.tracks)
        clip.tracks.push_back({.object = model.nodes.at(static_cast<std::size_t>(track.node)).name,
                               .position = {track.position},
                               .scale = {track.scale},
                               .rotation = {track.rotation}});
    return clip;
}

template <class T, class Make>
static void ReadKeys(const Json& json, Model::Clip::Curve<T>& curve, const Make& make) {
    curve = {};
    for (const Json& key : json) {
        if (key.size() != 4) throw std::runtime_error("a key is a time and three numbers");
        if (!curve.times.empty() && key.at(0) <= curve.times.back()) throw std::runtime_error("times must rise");
        curve.times.push_back(key.at(0));
        curve.values.push_back(make(Vector3(key.at(1), key.at(2), key.at(3))));
    }
}

template <class T, class Split>
static void WriteKeys(Json& json, const Model::Clip::Curve<T>& curve, const Split& split) {
    json = Json::array();
    for (std::size_t i = 0; i < curve.times.size(); ++i) {
        const Vector3 numbers = split(curve.values[i]);
        json.push_back({curve.times[i], numbers.x, numbers.y, numbers.z});
    }
}

void ReadValue(const Json& json, AnimationClip::Places& keys, Object*) {
    ReadKeys(json, keys.curve, [](const Vector3& place) { return place; });
}
void WriteValue(Json& json, const AnimationClip::Places& keys) {
    WriteKeys(json, keys.curve, [](const Vector3& place) { return place; });
}
void ReadValue(const Json& json, AnimationClip::Turns& keys, Object*) {
    ReadKeys(json, keys.curve, [](const Vector3& degrees) { return Quaternion::Euler(degrees); });
}
void WriteValue(Json& json, const AnimationClip::Turns& keys) {
    WriteKeys(json, keys.curve, [](const Quaternion& turn) { return turn.ToEuler(); });
}
