#pragma once
#include <optional>
#include <vector>

#include "engine/motion/AnimatedProperty.h"
#include "engine/motion/AnimatorController.h"

namespace Engine {

// The running part of an animator: parameters, layers and the pose they make. Private to the room.
class AnimatorBody {
public:
    AnimatorBody(Animator& animator, Ref<AnimatorController> controller);

    AnimatorController& Controller() const { return *_controller; }
    void SetParameter(int id, float value);
    int FindLayer(std::string_view name);
    float Weight(int layer);
    void SetWeight(int layer, float weight);
    void Play(std::string_view state);

    void Update(float delta);  // time, transitions, pose; calls are only noted
    void CallNoted();
    void Reset();
    void LeaveMachine();

private:
    struct Pose {  // of one layer: a value for each slot, and how much of it there is
        std::vector<Vec4> Values;
        std::vector<float> Covers;
    };
    struct Layer {
        int State = 0;
        int Left = -1;           // by Play, and not told yet
        bool IsEntering = true;  // the state begins with the next update
        float Weight = 1;
        double Time = 0;
        float Faded = 0, Fade = 0;
        Pose Now, Frozen;
    };
    enum class Call { Event, StateEntered, StateLeft, MachineEntered };
    struct Note {
        Call Kind;
        int Layer, State;
        AnimationClip::EventList Events;
        std::size_t Event;
    };
    struct Place {  // of everything below, as it was at wake
        Ref<Transform> Target, Parent;
        Vec3 Position;
        Quat Rotation;
        Vec3 Scale;
    };

    void Remember(Transform& transform);
    void StartLayers();
    void Advance(int index, float delta);
    void TakeTransition(int index);
    bool Holds(const AnimatorTransition& transition, const Layer& layer, const AnimatorState& state) const;
    void NoteEvents(int index, double from, double to);
    void NoteEvents(const AnimationClip& clip, double from, double to);
    void WeighClips(const AnimatorState& state);
    void Sample(int index);
    void AddClip(Pose& pose, const StateClip& clip, double time, float weight);
    void FadeIn(Layer& layer);
    void WritePose();
    void Run(const Note& note);
    const AnimatorLayer& Authored(int layer) const { return _controller->Layers()[layer]; }
    bool IsRotation(std::size_t slot) const { return _controller->Slots()[slot].Channel == ClipChannel::Rotation; }
    void Warn(std::string_view what, int id);

    Animator& _animator;
    Ref<AnimatorController> _controller;
    std::vector<float> _parameters;
    std::vector<Layer> _layers;
    std::vector<AnimatedProperty> _properties;  // of each slot
    std::vector<Vec4> _rest, _result;
    std::vector<float> _weights;  // of the clips of the state in hand
    std::vector<int> _taken;      // triggers; all layers of one update see them
    std::vector<Note> _notes;
    std::vector<Place> _places;
    std::vector<int> _unknown;  // warned about already
    bool _isMachineEntered = false;
};

}  // namespace Engine
