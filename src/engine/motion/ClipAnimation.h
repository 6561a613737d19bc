#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/Component.h"

namespace Engine {
class AnimationClip;
struct ClipTrack;

// Time and speed of one clip of a ClipAnimation.
class ClipState {
public:
    float Time() const { return static_cast<float>(_time); }  // seconds since the start of the first loop
    void SetTime(float time);                                 // the next update also calls events at exactly this time
    float Speed() const { return _speed; }
    void SetSpeed(float speed) { _speed = speed; }
    float Length() const;
    float NormalizedTime() const;  // 1 at the end of the first loop, 2 at the end of the second
    void SetNormalizedTime(float normalizedTime) { SetTime(normalizedTime * Length()); }

private:
    friend class ClipAnimation;
    void Advance(float delta);

    std::string _name;
    Ref<AnimationClip> _clip;
    double _time = 0;
    double _playedUntil = -1;  // events up to this time have been called
    float _speed = 1;
};

// Plays one clip at a time on its object and descendants, and calls the events of the clip. After a clip that does not loop, the objects
// keep the last pose. When the component is destroyed, all animated values are restored.
class ClipAnimation : public Component {
public:
    static void Describe(TypeBuilder<ClipAnimation>& type);
    ClipAnimation();
    ~ClipAnimation() override;

    void AddClip(Ref<AnimationClip> clip, std::string name);
    void SetClip(Ref<AnimationClip> clip) { _Clip = clip; }  // the clip that Play() without a name plays
    Ref<AnimationClip> Clip() const { return _Clip; }
    void SetPlayAutomatically(bool automatically) { _PlayAutomatically = automatically; }
    void Play(std::string_view name = {});    // resumes the clip, or restarts it if it has ended; an empty name means Clip()
    ClipState* State(std::string_view name);  // returns null if there is no such clip
    bool IsPlaying() const { return _isRunning && _playingState->Speed() != 0; }

    static void UpdateAll(float delta);

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;

private:
    struct AnimatedChannel;
    ClipState& FindOrAddState(Ref<AnimationClip> clip, std::string_view name);
    ClipState* FindStateToPlay(std::string_view name);
    void BindTracks();                                     // fills _trackChannels
    std::size_t FindOrAddChannel(const ClipTrack& track);  // returns an index in _channels
    void Stop();
    void Update(float delta);
    void ApplyPose(const AnimationClip& clip, float time);
    void CallDueEvents(const AnimationClip& clip);

    Ref<AnimationClip> _Clip;
    bool _PlayAutomatically = true;

    std::vector<std::unique_ptr<ClipState>> _states;
    ClipState* _playingState = nullptr;
    std::vector<AnimatedChannel> _channels;   // all channels that clips have animated so far
    std::vector<std::size_t> _trackChannels;  // for each track of the playing clip, the index of its channel in _channels
    std::vector<std::size_t> _dueEvents;      // indices of the events that the current update has reached
    bool _isRunning = false;                  // true while this component is in the list that UpdateAll() updates
};

}  // namespace Engine
