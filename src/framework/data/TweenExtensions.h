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

// Blendable tweens only add their own changes, so that several of them and other movements can affect the same transform at the same time.
// All tweens belong to their first transform: Tweens::Kill() on it stops them where they are.
struct TweenExtensions {
    static Engine::Tween TweenBlendablePunchPosition(Engine::Transform& target, Engine::Vec3 punch, float duration, int vibrato,
                                                     float elasticity);
    static Engine::Tween TweenBlendablePunchLocalPosition(Engine::Transform& target, Engine::Vec3 punch, float duration, int vibrato,
                                                          float elasticity);
    static Engine::Tween TweenBlendablePunchRotation(Engine::Transform& target, Engine::Vec3 punch, float duration, int vibrato,
                                                     float elasticity);  // punch in degrees
    static Engine::Tween TweenBlendablePunchScale(Engine::Transform& target, Engine::Vec3 punch, float duration, int vibrato,
                                                  float elasticity);
    static Engine::Tween TweenBlendableShakeLocalPosition(Engine::Transform& target, float duration, Engine::Vec3 strength, int vibrato,
                                                          float randomness, bool fadeOut);

    // Moves to another transform, which may move too. The tween ends exactly there, or earlier if one of the two transforms is destroyed.
    static Engine::Tween TweenMove(Engine::Transform& t, Engine::Transform& to, float duration);
    static Engine::Tween TweenMove(Engine::Transform& t, Engine::Transform& to, Engine::Vec3 targetPosLocalOffset, float duration);
    // Like TweenMove, but along a parabola that bends at right angles to the straight path and to forwardVector. The amplitude is the
    // greatest distance from the straight path; a negative one bends to the other side.
    static Engine::Tween TweenMoveParabola(Engine::Transform& t, Engine::Transform& to, Engine::Vec3 targetPosLocalOffset,
                                           Engine::Vec3 forwardVector, float amplitude, float duration, bool rotate);
    // Rises from 0 to 1 and falls back to 0.
    static float ParabolaEase(float time, float duration, float overshootOrAmplitude, float period);
};

struct CanvasGroupExtensions {  // an invisible group also ignores input
    static void SetVisible(Engine::CanvasGroup& cg, bool visible);
    static void SetVisible(Engine::CanvasGroup& cg, bool visible, float alphaFadeDuration, Engine::Ease alphaFadeEase);
    static Engine::Tween TweenVisible(Engine::CanvasGroup& cg, bool visible, float alphaFadeDuration, Engine::Ease alphaFadeEase);
};
struct GraphicExtensionMethods {
    static void SetAlpha(Engine::Graphic& g, float alpha);
};
struct ImageExtensionMethods {
    static void SetSprite(Engine::Image& img, Engine::Ref<Engine::Sprite> sprite);  // disables the image if the sprite is null
};
struct ParticleSystemExtensions {
    static float GetDuration(const Engine::ParticleSystem& p);  // longest lifetime of a particle, including active child systems
    static Engine::Routine EmitParticlesOverTime(Engine::Ref<Engine::ParticleSystem> particleSystem, int count, float duration);
};

}  // namespace Orvik::Utils
