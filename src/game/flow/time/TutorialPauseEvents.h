#pragma once
#include <memory>

#include "engine/core/MathTypes.h"
#include "engine/core/Signal.h"
#include "engine/scene/Component.h"
#include "engine/text/Localization.h"
#include "game/playback/waypoints/LevelSegment.h"
#include "game/playback/waypoints/WaypointTemporalBounds.h"

namespace Engine {
class CanvasGroup;
class RichTextLabel;
}  // namespace Engine
namespace Kelmar {
class BaseNonPlayerCharacterController;
}

// Tutorial pauses: on some segments of predefined levels, time slows down and a hint floats over the scene. The pause ends early if the
// player follows the hint.
namespace Entities::TimeScale::TutorialPauseEvents {
class TutorialPauseEventDisplay;
class TutorialPauseEventInstance;

// What the player has to do during a tutorial pause, for example shoot at a character.
class ATutorialPauseTask : public Engine::RefTarget {
public:
    static void Describe(Engine::TypeBuilder<ATutorialPauseTask>& type);
    virtual ~ATutorialPauseTask() = default;
    virtual bool IsCompleted() const = 0;
    virtual bool IsValid() const = 0;  // false if the task is completed or cannot be done any more
    virtual void Initialize() = 0;     // from now until Terminate(), the task reports its completion with SignalOnCompleted
    virtual void Terminate() = 0;

    Engine::Signal<> SignalOnCompleted;
};

class TutorialPauseTaskShootAtCharacter : public ATutorialPauseTask {
public:
    static void Describe(Engine::TypeBuilder<TutorialPauseTaskShootAtCharacter>& type);
    bool IsCompleted() const override;
    bool IsValid() const override;
    void Initialize() override;
    void Terminate() override;

private:
    void OnMarkedForDeath();

    Engine::Ref<Kelmar::BaseNonPlayerCharacterController> _CharacterToShoot;
};

// The definition of a tutorial pause. The pause happens on the way to the waypoint that contains the definition.
class TutorialPauseEvent {
public:
    static void Describe(Engine::TypeBuilder<TutorialPauseEvent>& type);
    bool IsValid() const;

    ATutorialPauseTask* Task() const { return _Task.get(); }  // may be null
    float TimeScale() const { return _TimeScale; }
    const Engine::LocalizedString& Term() const { return _Term; }
    Engine::Ref<TutorialPauseEventDisplay> DisplayTemplate() const { return _DisplayTemplate; }
    float DisplayFloatSpeed() const { return _DisplayFloatSpeed; }
    Engine::Ref<Engine::Transform> PositionOrigin() const { return _PositionOrigin; }
    Engine::Vec3 PositionOffset() const { return _PositionOffset; }
    const Kelmar::Level::WaypointTemporalBounds& TemporalBounds() const { return _TemporalBounds; }

private:
    std::shared_ptr<ATutorialPauseTask> _Task;
    float _TimeScale = 1;
    Engine::LocalizedString _Term;
    Engine::Ref<TutorialPauseEventDisplay> _DisplayTemplate;
    float _DisplayFloatSpeed = 5;  // upwards, in units per second
    Engine::Ref<Engine::Transform> _PositionOrigin;
    Engine::Vec3 _PositionOffset{0};
    Kelmar::Level::WaypointTemporalBounds _TemporalBounds;
};

class TutorialPauseEventDisplay : public Engine::Component {  // shows the hint of a tutorial pause
public:
    static void Describe(Engine::TypeBuilder<TutorialPauseEventDisplay>& type);
    void SetUp(const TutorialPauseEventInstance& instance);
    void UpdatePosition(const TutorialPauseEventInstance& instance, float segmentProgress);
    void UpdateState(const TutorialPauseEventInstance& instance, float segmentProgress);

private:
    void FitIntoView();  // keeps the hint inside the view, turns it to the camera, and gives it the same size on the screen at any distance

    Engine::Ref<Engine::Transform> _RootTransform;
    Engine::Ref<Engine::CanvasGroup> _CanvasGroup;
    Engine::Ref<Engine::RichTextLabel> _Text;
};

// A tutorial pause whose segment is being played. The constructor creates the hint, the destructor removes it.
class TutorialPauseEventInstance : public Engine::RefTarget {
public:
    TutorialPauseEventInstance(std::shared_ptr<const TutorialPauseEvent> definition, const Kelmar::Level::LevelSegment& levelSegment);
    ~TutorialPauseEventInstance();

    void UpdateState(float currentTime);  // expects LevelSequencePlayback::CurrentTime()
    const TutorialPauseEvent& Definition() const { return *_definition; }
    const Kelmar::Level::LevelSegment& LevelSegment() const { return _levelSegment; }
    const Kelmar::Level::WaypointTemporalBounds& TemporalBounds() const { return _fadeTimes; }
    float CurrentIntensity() const { return _currentIntensity; }
    float CurrentTimeScale() const { return _currentTimeScale; }
    bool IsActive() const { return _isActive; }

private:
    void StartFadeOut(float segmentProgress);
    void UpdateTimeScale(float segmentProgress);
    float EvaluateIntensity(float segmentProgress) const;
    void SetActive(bool active);
    void Initialize();
    void Terminate();
    void OnCompleted() { Terminate(); }

    std::shared_ptr<const TutorialPauseEvent> _definition;
    const Kelmar::Level::LevelSegment _levelSegment;
    Kelmar::Level::WaypointTemporalBounds _fadeTimes;  // a copy of the times in the definition, because StartFadeOut() changes them
    float _currentIntensity = 0, _currentTimeScale = 1;
    bool _isActive = false;
    Engine::Ref<TutorialPauseEventDisplay> _displayInstance;
};

}  // namespace Entities::TimeScale::TutorialPauseEvents
