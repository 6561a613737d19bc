#pragma once
#include <memory>
#include <vector>

#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"

namespace Orvik::Tweens {
namespace Segments {
class ITweenSequenceSegment;
}

// Plays a sequence of tweens that is authored in content: TweenSegments.h has its segments, TweenActionTable.cpp the actions. It can be
// played when the object starts or is enabled, by an authored event, or by code. Set _IgnoreEngineTimeScale for views that must also move
// while the game is paused.
class TweenAnimationController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<TweenAnimationController>& type);

    void Play();  // rebuilds the sequence and plays it from the start
    void Kill();  // ends the sequence; its targets keep their current values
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
    int _Loops = -1;  // -1 repeats endlessly
    Engine::LoopType _LoopType = Engine::LoopType::Restart;
    float _TimeScale = 1;
    bool _IgnoreEngineTimeScale = false;
    Engine::TweenUpdate _UpdateTime = Engine::TweenUpdate::Frame;
    bool _PlayOnStart = false, _PlayOnEnable = false, _ResumeOnEnable = false, _RewindOnDisable = false, _KillOnDisable = false;
    std::vector<std::shared_ptr<Segments::ITweenSequenceSegment>> _Sequence;
    Engine::TweenSequence _sequence;
};

}  // namespace Orvik::Tweens
