#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/Component.h"

namespace Engine {
class AnimationClip;

// Where one clip of a player stands.
class ClipState {
public:
    float Time() const { return static_cast<float>(_time); }  // seconds; a looping clip counts on over its length
    void SetTime(float time);                                 // an event exactly there is called with the next update
    float Speed() const { return _speed; }
    void SetSpeed(float speed) { _speed = speed; }
    float Length() const;
    float NormalizedTime() const;  // in lengths
    void SetNormalizedTime(float time) { SetTime(time * Length()); }

private:
    friend class ClipAnimation;
    std::string _name;
    Ref<AnimationClip> _clip;
    double _time = 0, _told = -1;  // _told: the events up to here have been called
    float _speed = 1;
};

// Plays one clip at a time on its object and everything below, in scaled time, and calls the clip's events as an animator does. The
// last pose of a clip that does not loop stays. Destroyed, it puts what it moved back to where it was.
class ClipAnimation : public Component {
public:
    static void Describe(TypeBuilder<ClipAnimation>& type);
    ClipAnimation();
    ~ClipAnimation() override;

    void AddClip(Ref<AnimationClip> clip, std::string name);
    void SetClip(Ref<AnimationClip> clip) { _Clip = clip; }  // the current one
    Ref<AnimationClip> Clip() const { return _Clip; }
    void SetPlayAutomatically(bool automatically) { _PlayAutomatically = automatically; }
    void Play(std::string_view name = {});    // from where its state stands, an ended one anew; none: the current clip
    ClipState* State(std::string_view name);  // none when unknown
    bool IsPlaying() const { return _isRunning && _playing->Speed() != 0; }

    static void UpdateAll(float delta);

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;

private:
    struct Moved;
    ClipState& StateOf(Ref<AnimationClip> clip, std::string_view name);
    void Bind();
    void Update(float delta);

    Ref<AnimationClip> _Clip;
    bool _PlayAutomatically = true;

    std::vector<std::unique_ptr<ClipState>> _states;
    ClipState* _playing = nullptr;
    std::vector<Moved> _moved;         // everything that any clip has moved so far
    std::vector<std::size_t> _tracks;  // of the playing clip: their places in _moved
    std::vector<std::size_t> _passed;
    bool _isRunning = false;
};

}  // namespace Engine
