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

// The settings that the position, the rotation and the scale have in common.
struct TransformChannel {
    static void Describe(Engine::TypeBuilder<TransformChannel>& type);
    // Whether TimeSettings is used instead of GlobalTimeSettings.
    bool AdvancedTiming = false;
    TimeControler TimeSettings;
};

// The rotation about the z axis, in degrees.
struct RotationSettings : TransformChannel {
    static void Describe(Engine::TypeBuilder<RotationSettings>& type);
    bool AngleSettings = false;  // true: the object rotates through AngleRange; false: by 360 degrees
    Engine::Vec2 AngleRange{90, -90};
    float AngleShift = 0;         // added to both ends of AngleRange
    bool ReverseRotation = true;  // whether a rotation by 360 degrees is clockwise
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
    // Shape::Range is a straight line from StartPosition - Range to StartPosition + Range / 2.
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
        float MinimalDistance = 0.35f;  // the rotation is updated each time the object has moved this far
        bool FlipScaleY = false;        // whether the object is flipped along its y axis while it moves up
        bool InverseFlip = false;       // true: the object is flipped while it moves down, not up
    };
    struct PathEditor {
        static void Describe(Engine::TypeBuilder<PathEditor>& type);
        std::vector<Engine::Vec2> Path;
        // What the object does beyond the last point. true: it starts again at the first point; false: it continues straight on.
        bool ContinueToStart = true;
    };
    static void Describe(Engine::TypeBuilder<PositionSettings>& type);
    Engine::Vec2 PositionAt(float t) const;

    MoveModes MoveMode = MoveModes::Both;
    bool _RotationByDirection = false;  // whether the object is rotated so that its x axis points in the direction of movement
    RotationByDirectioan RotationSetting;
    Shape _Shape = Shape::Range;
    Engine::Vec2 StartPosition{0}, Range{0};          // for the shapes Circle, Rectangle, RectangleUniform and Range
    Engine::Vec2 _StartPosition{0}, _EndPosition{0};  // for Shape::Position
    Engine::Ref<Engine::Transform> StartTransform, EndTransform;
    PathEditor _PathEditor;
};

// An action that runs when the animator or a TimeControler sends an event. If an event triggers several actions, the last one in the
// list runs first.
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
    Targets Target = Targets::Position;  // the action runs if the animation of this target is enabled
    ActionTypes ActionType = ActionTypes::ResetTimer;
    Engine::Vec2 Position{0};
    float Rotation = 0;
    Engine::Vec2 Scale{0};
    Animators AnimatorToReset, AnimatorsPlay, AnimatorsStop;
    Engine::Ref<Engine::SceneObject> AnimatorsToReset;  // ResetAllTimersChildren resets all active animators on this object and below
    bool Active = true;  // for Renderer and RendererWithChildrens: true enables the renderers, false disables them
};

// Animates the position, rotation and scale of an object in the xy plane. An example in JSON:
//
//     { "type": "TransformAnimatorUltimate", "Position": true, "PositionSettings": { "_Shape": "Position", "_EndPosition": [4, 0] },
//       "GlobalTimeSettings": { "Duration": 8, "TDimension": { "YoyoEmulation": true } } }
//
// Animating the position sets the local z position to 0. To animate an object at another depth, give the object a parent at this depth.
class TransformAnimatorUltimate : public Core::Utilities::UpdateInEditorCore, public virtual IResetTimers {
public:
    using TimingCallback = Engine::Callback<void(TimeControler::ActionTypes)>;
    static void Describe(Engine::TypeBuilder<TransformAnimatorUltimate>& type);

    void Play();
    void Stop();
    void ResetTimers() override;  // calls OnEnable() again if the component is active and enabled
    bool isActiveAndEnabled() const override { return IsActiveAndEnabled(); }
    void ResetScaleTime() { ScaleSettings.TimeSettings.Reset(); }

    // These functions do not add a callback that has already been added.
    void AddActionEnabled(Engine::Callback<void()> callback);
    void AddActionOnPlay(Engine::Callback<void()> callback);
    // Adds a callback for the events of GlobalTimeSettings and of the target's own timing.
    void AddActionAnimation(TransformAction::Targets target, TimingCallback callback);

    void OnEnable() override;
    void OnUpdate() override;

    Engine::Ref<Engine::Transform> Target;  // the transform that is animated; by default, the transform of this component's object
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
    void RunAction(std::size_t index);  // does nothing if the channel of the action is disabled
    void ProcessAction(const TransformAction& action);
    // Returns the progress of the channel. If the channel has its own timing, returns nullopt while no loop is in progress,
    // such as during a delay, so that the object keeps its pose.
    std::optional<float> UpdateTiming(TransformChannel& channel, float globalProgress);
    void ApplyRotation(float progress);
    Engine::Vec3 ScaleAt(float progress) const;
    void ApplyPosition(float progress);
    void RotateToDirection();
    void FlipByDirection();

    Engine::CallbackList<> m_ActionEnable, m_ActionOnPlay;
    std::optional<Engine::Vec3> m_LastPositionHelper;  // position at the start or at the last update of the rotation
    bool _isStarting = false;                          // whether OnEnable() is running
    bool _isPlaying = false;                           // whether Play() is running the actions
    bool _isFlipped = false;                           // whether FlipScaleY has made the y scale negative
};

}  // namespace Brindle::Framework
