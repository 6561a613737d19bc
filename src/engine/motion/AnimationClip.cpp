#include "engine/motion/AnimationClip.h"

#include <cmath>

#include "engine/core/Error.h"
#include "engine/core/Math.h"

namespace Engine {
namespace {

// Returns the value of a key. A key is [time, alpha] in the alpha channel and [time, x, y, z] in the other channels.
Vec4 ParseKeyValue(ClipChannel channel, const std::vector<float>& key) {
    const std::size_t numberCount = channel == ClipChannel::Alpha ? 2 : 4;
    if (key.size() != numberCount)
        throw FormatError("a key of a " + std::string(NameOf(channel)) + " track must have " + std::to_string(numberCount) + " numbers");
    if (channel == ClipChannel::Alpha) return Vec4(key[1]);
    const Vec3 value(key[1], key[2], key[3]);
    if (channel != ClipChannel::Rotation) return Vec4(value, 0);
    const Quat rotation = Math::FromEuler(value);
    return {rotation.x, rotation.y, rotation.z, rotation.w};
}

void AddKey(ClipTrack& track, const std::vector<float>& key) {
    Vec4 value = ParseKeyValue(track.Channel, key);  // throws an exception if the key has the wrong length
    if (track.Channel == ClipChannel::Rotation && !track.Values.empty()) {
        // A quaternion and its negative are the same rotation. Choose the nearer one, so that the object turns the shorter way.
        const bool isNegativeNearer = glm::dot(track.Values.back(), value) < 0;
        if (isNegativeNearer) value = -value;
    }

    const float time = key[0];
    track.Times.push_back(time);
    track.Values.push_back(value);
}

ClipTrack ParseTrack(const std::string& name, const std::vector<std::vector<float>>& keys) {
    // The name consists of an object and a channel, for example "LegL.Rotation".
    const std::size_t dot = name.rfind('.');
    const std::string channelName = dot == name.npos ? "" : name.substr(dot + 1);
    const auto channel = ParseEnum<ClipChannel>(channelName);
    if (!channel) throw FormatError("the track '" + name + "' must end with '.Position', '.Rotation', '.Scale' or '.Alpha'");
    if (keys.empty()) throw FormatError("the track '" + name + "' has no keys");

    ClipTrack track;
    track.Object = name.substr(0, dot);
    track.Channel = *channel;
    for (const std::vector<float>& key : keys) AddKey(track, key);
    return track;
}

}  // namespace

void ClipEvent::Describe(TypeBuilder<ClipEvent>& type) {
    type.Field<&ClipEvent::Time>("_Time").Field<&ClipEvent::Operation>("_Operation").Field<&ClipEvent::Argument>("_Argument");
}

void AnimationClip::Describe(TypeBuilder<AnimationClip>& type) {
    type.Base<DataAsset>()
        .Field<&AnimationClip::_Length>("_Length")
        .Field<&AnimationClip::_Wrap>("_Wrap")
        .Field<&AnimationClip::_Tracks>("_Tracks")
        .Field<&AnimationClip::_Events>("_Events")
        .AfterFieldsLoaded<&AnimationClip::Prepare>();
}

void AnimationClip::Prepare() {
    SetEvents(_Events);  // copies the loaded events to _sharedEvents
    _parsedTracks.clear();
    for (const auto& [name, keys] : _Tracks) _parsedTracks.push_back(ParseTrack(name, keys));
}

void AnimationClip::SetEvents(std::vector<ClipEvent> events) {
    _Events = std::move(events);
    _sharedEvents = std::make_shared<const std::vector<ClipEvent>>(_Events);
}

float AnimationClip::WrappedTime(double elapsed) const {
    if (Loops() && _Length > 0) return static_cast<float>(std::fmod(elapsed, _Length));
    return std::min(static_cast<float>(elapsed), _Length);
}

Vec4 ClipTrack::Evaluate(float time) const {
    if (time <= Times.front()) return Values.front();
    if (time >= Times.back()) return Values.back();

    // Find the keys before and after this time.
    std::size_t next = 1;
    while (Times[next] <= time) ++next;
    const std::size_t previous = next - 1;

    // Interpolate between both keys, with a slow start and a slow end.
    const float progress = (time - Times[previous]) / (Times[next] - Times[previous]);
    const float smoothProgress = progress * progress * (3 - 2 * progress);
    const Vec4 value = Values[previous] + (Values[next] - Values[previous]) * smoothProgress;
    return Channel == ClipChannel::Rotation ? glm::normalize(value) : value;
}

}  // namespace Engine
