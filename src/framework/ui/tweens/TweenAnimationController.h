#pragma once
#include <memory>
#include <vector>

#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"

namespace Orvik::Tweens {
namespace Segments {
class ITweenSequenceSegment;
}

// Plays a sequence of tweens that is defined in content. TweenSegments.h describes the segments of a sequence, and TweenActionTable.cpp
// lists the tweens that they can contain. Set _IgnoreEngineTimeScale if the animation must continue while the time scale is 0.
class TweenAnimationController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<TweenAnimationController>& type);

    void Play();  // rebuilds the sequence and plays it from the start
    void Kill();  // ends the sequence; the targets keep the current values
    void Resume() { _sequence.Play(); }
    void Pause() { _sequence.Pause(); }
    void Rewind() { _sequence.Rewind(); }

    bool IsLoopSequence() const { return _Loops != 0; }
    bool IsPlaying() const { return _sequence.IsPlaying(); }
    bool IsPaused() const { return _sequence.HasStarted() && !_sequence.IsPlaying() && !_sequence.IsComplete(); }
    bool IsInitialized() const { return _sequence.HasStarted(); }

protected:
    void OnEnable() override;
    void OnStart() override;
    void OnDisable() override;
    void OnLateFrame() override;

private:
    int _Loops = -1;  // how often the sequence is played; -1 repeats it forever
    Engine::LoopType _LoopType = Engine::LoopType::Restart;
    float _TimeScale = 1;
    bool _IgnoreEngineTimeScale = false;
    Engine::TweenUpdate _UpdateTime = Engine::TweenUpdate::Frame;
    bool _PlayOnStart = false, _PlayOnEnable = false, _ResumeOnEnable = false, _RewindOnDisable = false, _KillOnDisable = false;
    std::vector<std::shared_ptr<Segments::ITweenSequenceSegment>> _Sequence;  // the segments from content
    Engine::TweenSequence _sequence;                                          // the tweens that Play() has created from the segments
};

}  // namespace Orvik::Tweens
