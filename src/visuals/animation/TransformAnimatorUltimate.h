#pragma once
#include <optional>
#include <vector>

#include "visuals/animation/TimeAnimatorEngine.h"

namespace Engine {
class SceneObject;
class Transform;
}  // namespace Engine

namespace Brindle::Framework {

class TransformAnimatorUltimate;

struct TransformChannel {  // base of the three
    static void Describe(Engine::TypeBuilder<TransformChannel>& type);
    bool AdvancedTiming = false;  // by its own timing; it then moves only while that progresses
    TimeControler TimeSettings;
};

struct RotationSettings : TransformChannel {  // about z, in degrees
    static void Describe(Engine::TypeBuilder<RotationSettings>& type);
    bool AngleSettings = false;  // the range, else a full turn
    Engine::Vec2 AngleRange{90, -90};
    float AngleShift = 0;
    bool ReverseRotation = true;  // clockwise
    bool UseLocalSpace = false;
};

struct ScaleSettings : TransformChannel {
    enum class ScaleMode { Together, x, y, Separately };
    friend std::array<Engine::EnumName, 4> EnumNames(ScaleMode) { return {{{"Together", 0}, {"x", 1}, {"y", 2}, {"Separately", 3}}}; }
    static void Describe(Engine::TypeBuilder<ScaleSettings>& type);
    ScaleMode _ScaleMode = ScaleMode::Together;
    Engine::Vec2 ScaleRange{1, 1.25f}, ScaleRangeX{1, 1.25f}, ScaleRangeY{1.25f, 1};
};

struct PositionSettings : TransformChannel {
    enum class MoveModes { Both, X, Y, Off };
    friend std::array<Engine::EnumName, 4> EnumNames(MoveModes) { return {{{"Both", 0}, {"X", 1}, {"Y", 2}, {"Off", 3}}}; }
    // Range leads from the start minus the whole range to the start plus half of it.
    enum class Shape { Circle = 1, Rectangle, RectangleUniform, Range, Position, PositionByTransform, Path };
    friend std::array<Engine::EnumName, 7> EnumNames(Shape) {
        return {{{"Circle", 1},
                 {"Rectangle", 2},
                 {"RectangleUniform", 3},
                 {"Range", 4},
                 {"Position", 5},
                 {"PositionByTransform", 6},
                 {"Path", 7}}};
    }
    struct RotationByDirectioan {
        static void Describe(Engine::TypeBuilder<RotationByDirectioan>& type);
        float MinimalDistance = 0.35f;  // it turns only after so long a way
        bool FlipScaleY = false, InverseFlip = false;
    };
    struct PathEditor {
        static void Describe(Engine::TypeBuilder<PathEditor>& type);
        std::vector<Engine::Vec2> Path;
        bool ContinueToStart = true;  // past its end, else straight on
    };
    static void Describe(Engine::TypeBuilder<PositionSettings>& type);
    Engine::Vec2 PlaceAt(float t) const;

    MoveModes MoveMode = MoveModes::Both;
    bool _RotationByDirection = false;  // the x axis points along the way
    RotationByDirectioan RotationSetting;
    Shape _Shape = Shape::Range;
    Engine::Vec2 StartPosition{0}, Range{0}, _StartPosition{0}, _EndPosition{0};
    Engine::Ref<Engine::Transform> StartTransform, EndTransform;
    PathEditor _PathEditor;
};

// What happens at a step of the timing; of several at one step the last listed comes first.
struct TransformAction {
    enum class Events { Enable, StartDelayFirstTime, Start, End, OnPlay };
    friend std::array<Engine::EnumName, 5> EnumNames(Events) {
        return {{{"Enable", 0}, {"StartDelayFirstTime", 1}, {"Start", 2}, {"End", 3}, {"OnPlay", 4}}};
    }
    enum class Targets { Position, Rotation, Scale };
    friend std::array<Engine::EnumName, 3> EnumNames(Targets) { return {{{"Position", 0}, {"Rotation", 1}, {"Scale", 2}}}; }
    enum class ActionTypes { Position, Rotation, Scale, Renderer, RendererWithChildrens, ResetTimer, ResetAllTimersChildren, Play, Stop };
    friend std::array<Engine::EnumName, 9> EnumNames(ActionTypes) {
        return {{{"Position", 0},
                 {"Rotation", 1},
                 {"Scale", 2},
                 {"Renderer", 3},
                 {"RendererWithChildrens", 4},
                 {"ResetTimer", 5},
                 {"ResetAllTimersChildren", 6},
                 {"Play", 7},
                 {"Stop", 8}}};
    }
    using Animators = std::vector<Engine::Ref<TransformAnimatorUltimate>>;
    static void Describe(Engine::TypeBuilder<TransformAction>& type);

    Events Event = Events::Enable;
    Targets Target = Targets::Position;  // only while this channel is on
    ActionTypes ActionType = ActionTypes::ResetTimer;
    Engine::Vec2 Position{0};
    float Rotation = 0;
    Engine::Vec2 Scale{0};
    Animators AnimatorToReset, AnimatorsPlay, AnimatorsStop;
    Engine::Ref<Engine::SceneObject> AnimatorsToReset;  // all on it and below
    bool Active = true;                                 // what renderers become
};

// Moves, turns and scales an object in its plane by timings, from content alone:
//
//     { "type": "TransformAnimatorUltimate", "Position": true, "PositionSettings": { "_Shape": "Position", "_EndPosition": [4, 0] },
//       "GlobalTimeSettings": { "Duration": 8, "TDimension": { "YoyoEmulation": true } } }
//
// A position that is set has z = 0: to move something in the distance, put it below an object that stands there.
class TransformAnimatorUltimate : public Core::Utilities::UpdateInEditorCore, public virtual IResetTimers {
public:
    using StepCallback = Engine::Callback<void(TimeControler::ActionTypes)>;
    static void Describe(Engine::TypeBuilder<TransformAnimatorUltimate>& type);

    void Play();
    void Stop();
    void ResetTimers() override;  // from the start, if it is active
    bool isActiveAndEnabled() const override { return IsActiveAndEnabled(); }
    void ResetScaleTime() { ScaleSettings.TimeSettings.Reset(false, false); }
    void AddActionEnabled(Engine::Callback<void()> callback);  // these three: unless it is there already
    void AddActionOnPlay(Engine::Callback<void()> callback);
    void AddActionAnimation(TransformAction::Targets target, StepCallback callback);  // of the global and the channel's own timing

    void OnEnable() override;
    void OnUpdate() override;

    Engine::Ref<Engine::Transform> Target;  // none: its own object's
    TimeControler GlobalTimeSettings;
    bool Position = false, Rotation = false, Scale = false;
    Framework::PositionSettings PositionSettings;
    Framework::RotationSettings RotationSettings;
    Framework::ScaleSettings ScaleSettings;
    std::vector<TransformAction> Actions;

protected:
    void OnWake() override;

private:
    TimeControler& TimingOf(TransformChannel& channel) { return channel.AdvancedTiming ? channel.TimeSettings : GlobalTimeSettings; }
    bool IsOn(TransformAction::Targets target) const;
    void Register(std::size_t action);
    void Process(const TransformAction& action);
    std::optional<float> Progress(TransformChannel& channel, float global);  // none: it rests
    void Turn(float t);
    void Resize(float t);
    void Move(Engine::Vec2 place);
    void TurnByDirection();

    Engine::CallbackList<> m_ActionEnable, m_ActionOnPlay;
    std::optional<Engine::Vec3> m_LastPositionHelper;
    bool _isStarting = false, _isPlaying = false;
    bool _isTurnedOver = false;  // by the direction of its way
};

}  // namespace Brindle::Framework
