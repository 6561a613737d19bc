#pragma once
#include <array>
#include <vector>

#include "engine/content/DataAsset.h"
#include "engine/motion/AnimationCurve.h"
#include "engine/motion/Tween.h"
#include "framework/data/SerializableValues.h"

namespace Engine {
class SceneObject;
}

namespace Orvik::View::Window::Animation::Tweening {

// Animation assets that move, rotate, scale or fade one part of a window from a start state to an end state, or back.
namespace Base {

enum class EaseType : int { Curve = 0, TweenEase = 1 };
inline std::array<Engine::EnumName, 2> EnumNames(EaseType) { return {{{"Curve", 0}, {"TweenEase", 1}}}; }

class ATweenAnimation : public Engine::DataAsset {
public:
    static void Describe(Engine::TypeBuilder<ATweenAnimation>& type);
    // onComplete is called once, when the tween ends or is killed. A timeScale of 2 doubles the duration.
    Engine::Tween Animate(Engine::SceneObject& target, Engine::Callback<void()> onComplete, float timeScale = 1) const;
    Engine::Tween AnimateBack(Engine::SceneObject& target, Engine::Callback<void()> onComplete, float timeScale = 1) const;
    virtual void SetToStartState(Engine::SceneObject& target) const = 0;
    virtual void SetToEndState(Engine::SceneObject& target) const = 0;

protected:
    virtual Engine::Tween Animate(Engine::SceneObject& target, float duration) const = 0;

private:
    Engine::Tween SetupAnimation(Engine::SceneObject& target, float timeScale) const;

    DataStructures::MinMax::MinMaxPair Duration{0, 1};  // start and end time in seconds
    float ReverseDelay = 0;                             // seconds that AnimateBack() waits before it starts
    bool TimeScaleIndependent = false;
    EaseType OpenEaseType = EaseType::Curve;
    Engine::AnimationCurve OpenCurve = Engine::AnimationCurve::Straight();
    Engine::Ease OpenEase = Engine::Ease::OutQuad;
};

class ATweenTransformAnimation : public ATweenAnimation {
public:
    static void Describe(Engine::TypeBuilder<ATweenTransformAnimation>& type);
    void SetToStartState(Engine::SceneObject& target) const override { SetState(target, StartState); }
    void SetToEndState(Engine::SceneObject& target) const override { SetState(target, EndState); }

protected:
    virtual void SetState(Engine::SceneObject& target, Engine::Vec3 state) const = 0;
    Engine::Vec3 StartState{1}, EndState{0};
};

class TweenAnchoredPos3DAnimation : public ATweenTransformAnimation {
public:
    static void Describe(Engine::TypeBuilder<TweenAnchoredPos3DAnimation>& type);

protected:
    void SetState(Engine::SceneObject& target, Engine::Vec3 state) const override;
    Engine::Tween Animate(Engine::SceneObject& target, float duration) const override;
};
class TweenRotateAnimation : public ATweenTransformAnimation {  // local Euler angles in degrees
public:
    static void Describe(Engine::TypeBuilder<TweenRotateAnimation>& type);

protected:
    void SetState(Engine::SceneObject& target, Engine::Vec3 state) const override;
    Engine::Tween Animate(Engine::SceneObject& target, float duration) const override;

private:
    Engine::RotateMode RotateMode = Engine::RotateMode::ShortestWay;
};
class TweenScaleAnimation : public ATweenTransformAnimation {
public:
    static void Describe(Engine::TypeBuilder<TweenScaleAnimation>& type);

protected:
    void SetState(Engine::SceneObject& target, Engine::Vec3 state) const override;
    Engine::Tween Animate(Engine::SceneObject& target, float duration) const override;
};
class TweenTranslateAnimation : public ATweenTransformAnimation {  // local position
public:
    static void Describe(Engine::TypeBuilder<TweenTranslateAnimation>& type);

protected:
    void SetState(Engine::SceneObject& target, Engine::Vec3 state) const override;
    Engine::Tween Animate(Engine::SceneObject& target, float duration) const override;
};

class TweenCanvasGroupAnimation : public ATweenAnimation {
public:
    static void Describe(Engine::TypeBuilder<TweenCanvasGroupAnimation>& type);
    void SetToStartState(Engine::SceneObject& target) const override;
    void SetToEndState(Engine::SceneObject& target) const override;

protected:
    Engine::Tween Animate(Engine::SceneObject& target, float duration) const override;

private:
    float StartAlpha = 0, EndAlpha = 1;
};
class TweenGraphicAlphaAnimation : public ATweenAnimation {
public:
    static void Describe(Engine::TypeBuilder<TweenGraphicAlphaAnimation>& type);
    void SetToStartState(Engine::SceneObject& target) const override;
    void SetToEndState(Engine::SceneObject& target) const override;

protected:
    Engine::Tween Animate(Engine::SceneObject& target, float duration) const override;

private:
    float StartAlpha = 0, EndAlpha = 1;
};

}  // namespace Base

class TweenWindowAnimationPreset : public Engine::DataAsset {  // the animations of a window's three parts
public:
    static void Describe(Engine::TypeBuilder<TweenWindowAnimationPreset>& type);
    std::vector<Engine::Ref<Base::ATweenAnimation>> Content, Background, Foreground;
};

}  // namespace Orvik::View::Window::Animation::Tweening
