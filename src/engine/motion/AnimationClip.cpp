#include "engine/motion/AnimationClip.h"

#include <cmath>

#include "engine/core/Error.h"
#include "engine/core/Math.h"

namespace Engine {
namespace {

Vec4 KeyValue(const ClipTrack& track, const std::vector<float>& key) {
    const std::size_t valueCount = track.Channel == ClipChannel::Alpha ? 1 : 3;
    if (key.size() != valueCount + 1)
        throw FormatError("a key of a " + std::string(NameOf(track.Channel)) + " track has " + std::to_string(valueCount + 1) + " numbers");
    if (track.Channel == ClipChannel::Alpha) return Vec4(key[1]);
    const Vec3 value(key[1], key[2], key[3]);
    if (track.Channel != ClipChannel::Rotation) return Vec4(value, 0);
    const Quat rotation = Math::FromEuler(value);
    return {rotation.x, rotation.y, rotation.z, rotation.w};
}

ClipTrack ReadTrack(const std::string& name, const std::vector<std::vector<float>>& keys) {
    ClipTrack track;
    const std::size_t dot = name.rfind('.');
    const std::string_view channelName = dot == name.npos ? std::string_view() : std::string_view(name).substr(dot + 1);
    const auto channel = ParseEnum<ClipChannel>(channelName);
    if (!channel) throw FormatError("a track is named after an object and its Position, Rotation, Scale or Alpha, not '" + name + "'");
    if (keys.empty()) throw FormatError("the track '" + name + "' has no keys");
    track.Object = name.substr(0, dot);
    track.Channel = *channel;
    for (const std::vector<float>& key : keys) {
        Vec4 value = KeyValue(track, key);
        // A quaternion and its negative are the same rotation. Interpolating to the nearer one turns the shorter way.
        if (track.Channel == ClipChannel::Rotation && !track.Values.empty() && glm::dot(track.Values.back(), value) < 0) value = -value;
        track.Times.push_back(key[0]);
        track.Values.push_back(value);
    }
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
        .AfterFill<&AnimationClip::Prepare>();
}

void AnimationClip::Prepare() {
    SetEvents(_Events);
    _parsedTracks.clear();
    for (const auto& [name, keys] : _Tracks) _parsedTracks.push_back(ReadTrack(name, keys));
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
    std::size_t next = 1;
    while (Times[next] <= time) ++next;
    const float t = (time - Times[next - 1]) / (Times[next] - Times[next - 1]), smooth = t * t * (3 - 2 * t);
    const Vec4 value = Values[next - 1] + (Values[next] - Values[next - 1]) * smooth;
    return Channel == ClipChannel::Rotation ? value * (1 / std::sqrt(glm::dot(value, value))) : value;
}

}  // namespace Engine
