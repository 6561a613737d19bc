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

// A blendable tween adds its changes to the current value, so other tweens and movements can change the same transform at the same time.
// Each tween belongs to the transform in its first parameter, see Tweens::Kill().
struct TweenExtensions {
    static Engine::Tween TweenBlendablePunchPosition(Engine::Transform& target, Engine::Vec3 punch, float duration, int vibrato,
                                                     float elasticity);
    static Engine::Tween TweenBlendablePunchLocalPosition(Engine::Transform& target, Engine::Vec3 punch, float duration, int vibrato,
                                                          float elasticity);
    // `punch` contains angles in degrees.
    static Engine::Tween TweenBlendablePunchRotation(Engine::Transform& target, Engine::Vec3 punch, float duration, int vibrato,
                                                     float elasticity);
    static Engine::Tween TweenBlendablePunchScale(Engine::Transform& target, Engine::Vec3 punch, float duration, int vibrato,
                                                  float elasticity);
    static Engine::Tween TweenBlendableShakeLocalPosition(Engine::Transform& target, float duration, Engine::Vec3 strength, int vibrato,
                                                          float randomness, bool fadeOut);

    // Moves a transform to the destination, even if the destination is moving. The tween ends early if one of the transforms is destroyed.
    static Engine::Tween TweenMove(Engine::Transform& target, Engine::Transform& destination, float duration);
    static Engine::Tween TweenMove(Engine::Transform& target, Engine::Transform& destination, Engine::Vec3 destinationLocalOffset,
                                   float duration);
    // Like TweenMove(), but the path is a parabola, which bends sideways: perpendicular to the straight path and to forwardVector. The
    // amplitude is the greatest distance from the straight path. A negative amplitude bends the path to the other side. If `rotate` is
    // true, the transform looks in the direction of its movement.
    static Engine::Tween TweenMoveParabola(Engine::Transform& target, Engine::Transform& destination, Engine::Vec3 destinationLocalOffset,
                                           Engine::Vec3 forwardVector, float amplitude, float duration, bool rotate);
    // An ease function that rises from 0 to 1 and falls back to 0.
    static float ParabolaEase(float time, float duration, float overshootOrAmplitude, float period);
};

struct CanvasGroupExtensions {  // a group that is made invisible also ignores input
    static void SetVisible(Engine::CanvasGroup& group, bool visible);
    static void SetVisible(Engine::CanvasGroup& group, bool visible, float alphaFadeDuration, Engine::Ease alphaFadeEase);
    static Engine::Tween TweenVisible(Engine::CanvasGroup& group, bool visible, float alphaFadeDuration, Engine::Ease alphaFadeEase);
};
struct GraphicExtensionMethods {
    static void SetAlpha(Engine::Graphic& graphic, float alpha);
};
struct ImageExtensionMethods {
    // Sets the sprite and enables the image. If the sprite is null, the image is disabled.
    static void SetSprite(Engine::Image& image, Engine::Ref<Engine::Sprite> sprite);
};
struct ParticleSystemExtensions {
    // Returns the longest lifetime of a particle in this system and in the active systems below it.
    static float GetDuration(const Engine::ParticleSystem& particleSystem);
    static Engine::Routine EmitParticlesOverTime(Engine::Ref<Engine::ParticleSystem> particleSystem, int count, float duration);
};

}  // namespace Orvik::Utils
