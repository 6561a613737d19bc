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

struct TransformChannel {  // common settings of position, rotation and scale
    static void Describe(Engine::TypeBuilder<TransformChannel>& type);
    // Uses TimeSettings instead of the global timing. The object then changes only while one of its loops is progressing.
    bool AdvancedTiming = false;
    TimeControler TimeSettings;
};

struct RotationSettings : TransformChannel {  // about the z axis, in degrees
    static void Describe(Engine::TypeBuilder<RotationSettings>& type);
    bool AngleSettings = false;  // rotates through AngleRange instead of a full turn
    Engine::Vec2 AngleRange{90, -90};
    float AngleShift = 0;
    bool ReverseRotation = true;  // the full turn goes clockwise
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
    // "Range" moves from StartPosition - Range to StartPosition + Range / 2.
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
        float MinimalDistance = 0.35f;  // the object turns only after it has moved this far
        bool FlipScaleY = false, InverseFlip = false;
    };
    struct PathEditor {
        static void Describe(Engine::TypeBuilder<PathEditor>& type);
        std::vector<Engine::Vec2> Path;
        bool ContinueToStart = true;  // past its end the path starts again; otherwise its last segment is extended
    };
    static void Describe(Engine::TypeBuilder<PositionSettings>& type);
    Engine::Vec2 PositionAt(float t) const;

    MoveModes MoveMode = MoveModes::Both;
    bool _RotationByDirection = false;  // rotates the object so that its x axis points in the direction of movement
    RotationByDirectioan RotationSetting;
    Shape _Shape = Shape::Range;
    Engine::Vec2 StartPosition{0}, Range{0}, _StartPosition{0}, _EndPosition{0};
    Engine::Ref<Engine::Transform> StartTransform, EndTransform;
    PathEditor _PathEditor;
};

// An action that runs at an event of the timing. Actions of the same event run in reverse order, the last one in the list first.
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
    Targets Target = Targets::Position;  // the action runs only if this channel is enabled
    ActionTypes ActionType = ActionTypes::ResetTimer;
    Engine::Vec2 Position{0};
    float Rotation = 0;
    Engine::Vec2 Scale{0};
    Animators AnimatorToReset, AnimatorsPlay, AnimatorsStop;
    Engine::Ref<Engine::SceneObject> AnimatorsToReset;  // all active animators of this object and its descendants
    bool Active = true;                                 // whether the renderers are enabled or disabled
};

// Animates the position, rotation and scale of an object in the xy plane. Content files can set it up without any code:
//
//     { "type": "TransformAnimatorUltimate", "Position": true, "PositionSettings": { "_Shape": "Position", "_EndPosition": [4, 0] },
//       "GlobalTimeSettings": { "Duration": 8, "TDimension": { "YoyoEmulation": true } } }
//
// The animation sets the local z position to 0. To animate an object at another depth, make it the child of an object at that depth.
class TransformAnimatorUltimate : public Core::Utilities::UpdateInEditorCore, public virtual IResetTimers {
public:
    using StepCallback = Engine::Callback<void(TimeControler::ActionTypes)>;
    static void Describe(Engine::TypeBuilder<TransformAnimatorUltimate>& type);

    void Play();
    void Stop();
    void ResetTimers() override;  // restarts the animation if the component is active
    bool isActiveAndEnabled() const override { return IsActiveAndEnabled(); }
    void ResetScaleTime() { ScaleSettings.TimeSettings.Reset(false, false); }

    // These functions ignore a callback that has already been added.
    void AddActionEnabled(Engine::Callback<void()> callback);
    void AddActionOnPlay(Engine::Callback<void()> callback);
    void AddActionAnimation(TransformAction::Targets target, StepCallback callback);  // called by the global and the channel's own timing

    void OnEnable() override;
    void OnUpdate() override;

    Engine::Ref<Engine::Transform> Target;  // null: the animator's own transform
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
    bool IsChannelEnabled(TransformAction::Targets target) const;
    void RegisterAction(std::size_t index);
    void ProcessAction(const TransformAction& action);
    std::optional<float> UpdateTiming(TransformChannel& channel, float globalValue);  // nullopt if the channel must not change
    void ApplyRotation(float t);
    void ApplyScale(float t);
    void ApplyPosition(Engine::Vec2 position);
    void RotateToDirection();

    Engine::CallbackList<> m_ActionEnable, m_ActionOnPlay;
    std::optional<Engine::Vec3> m_LastPositionHelper;
    bool _isStarting = false, _isPlaying = false;
    bool _isFlipped = false;  // FlipScaleY has made the y scale negative
};

}  // namespace Brindle::Framework
