#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/Component.h"

namespace Engine {
class AnimationClip;

// Time and speed of one clip of a ClipAnimation.
class ClipState {
public:
    float Time() const { return static_cast<float>(_time); }  // seconds; keeps growing when a clip loops
    void SetTime(float time);                                 // the next update also calls events at exactly this time
    float Speed() const { return _speed; }
    void SetSpeed(float speed) { _speed = speed; }
    float Length() const;
    float NormalizedTime() const;  // 1 at the end of the clip, 2 after the second loop
    void SetNormalizedTime(float time) { SetTime(time * Length()); }

private:
    friend class ClipAnimation;
    std::string _name;
    Ref<AnimationClip> _clip;
    double _time = 0;
    double _playedUntil = -1;  // events up to this time have been called; negative before the first update
    float _speed = 1;
};

// Plays one clip at a time on its object and the objects below, in scaled time, and calls the clip's events. A clip that does not loop
// keeps its last pose. When the component is destroyed, it restores all values that its clips have changed.
class ClipAnimation : public Component {
public:
    static void Describe(TypeBuilder<ClipAnimation>& type);
    ClipAnimation();
    ~ClipAnimation() override;

    void AddClip(Ref<AnimationClip> clip, std::string name);
    void SetClip(Ref<AnimationClip> clip) { _Clip = clip; }  // what Play() plays without a name
    Ref<AnimationClip> Clip() const { return _Clip; }
    void SetPlayAutomatically(bool automatically) { _PlayAutomatically = automatically; }
    void Play(std::string_view name = {});    // resumes the clip, or restarts it if it has ended; without a name, plays Clip()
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
    void BindTracks();
    void Stop();
    void Update(float delta);

    Ref<AnimationClip> _Clip;
    bool _PlayAutomatically = true;

    std::vector<std::unique_ptr<ClipState>> _states;
    ClipState* _playingState = nullptr;
    std::vector<AnimatedChannel> _channels;   // everything that any clip has animated so far
    std::vector<std::size_t> _trackChannels;  // for each track of the playing clip, its index in _channels
    std::vector<std::size_t> _dueEvents;
    bool _isRunning = false;
};

}  // namespace Engine
