#pragma once
#include "engine/core/MathTypes.h"
#include "engine/core/Ref.h"
#include "engine/core/Routine.h"
#include "engine/motion/Tween.h"

namespace Engine {
class CanvasGroup;
class Graphic;
class Image;
class ParticleSystem;
class Sprite;
class Transform;
}  // namespace Engine

namespace Orvik::Utils {

// Blendable ones add only their own changes, so that several of them and other motions of the same transform go together. All belong
// to the transform: killing its tweens ends them where they are.
struct TweenExtensions {
    static Engine::Tween TweenBlendablePunchPosition(Engine::Transform& target, Engine::Vec3 punch, float duration, int vibrato,
                                                     float elasticity);
    static Engine::Tween TweenBlendablePunchLocalPosition(Engine::Transform& target, Engine::Vec3 punch, float duration, int vibrato,
                                                          float elasticity);
    static Engine::Tween TweenBlendablePunchRotation(Engine::Transform& target, Engine::Vec3 punch, float duration, int vibrato,
                                                     float elasticity);  // degrees
    static Engine::Tween TweenBlendablePunchScale(Engine::Transform& target, Engine::Vec3 punch, float duration, int vibrato,
                                                  float elasticity);
    static Engine::Tween TweenBlendableShakeLocalPosition(Engine::Transform& target, float duration, Engine::Vec3 strength, int vibrato,
                                                          float randomness, bool fadeOut);

    // To a transform that may move meanwhile; they end exactly there, or with either of the two.
    static Engine::Tween TweenMove(Engine::Transform& t, Engine::Transform& to, float duration);
    static Engine::Tween TweenMove(Engine::Transform& t, Engine::Transform& to, Engine::Vec3 targetPosLocalOffset, float duration);
    // In an arc, farthest off in its middle, square to the way and to the forward direction; a negative amplitude bends to the other side.
    static Engine::Tween TweenMoveParabola(Engine::Transform& t, Engine::Transform& to, Engine::Vec3 targetPosLocalOffset,
                                           Engine::Vec3 forwardVector, float amplitude, float duration, bool rotate);
    static float ParabolaEase(float time, float duration, float overshootOrAmplitude, float period);  // up to 1 and back
};

struct CanvasGroupExtensions {  // an invisible group takes no taps
    static void SetVisible(Engine::CanvasGroup& cg, bool visible);
    static void SetVisible(Engine::CanvasGroup& cg, bool visible, float alphaFadeDuration, Engine::Ease alphaFadeEase);
    static Engine::Tween TweenVisible(Engine::CanvasGroup& cg, bool visible, float alphaFadeDuration, Engine::Ease alphaFadeEase);
};
struct GraphicExtensionMethods {
    static void SetAlpha(Engine::Graphic& g, float alpha);
};
struct ImageExtensionMethods {
    static void SetSprite(Engine::Image& img, Engine::Ref<Engine::Sprite> sprite);  // without one the image is disabled
};
struct ParticleSystemExtensions {
    static float GetDuration(const Engine::ParticleSystem& p);  // the longest life of a particle, also of the active systems below
    static Engine::Routine EmitParticlesOverTime(Engine::Ref<Engine::ParticleSystem> particleSystem, int count, float duration);
};

}  // namespace Orvik::Utils
