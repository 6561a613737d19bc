#include "framework/data/TweenExtensions.h"

#include <algorithm>
#include <memory>

#include "engine/core/Math.h"
#include "engine/core/Time.h"
#include "engine/motion/Tweens.h"
#include "engine/motion/UiTweens.h"
#include "engine/render/ParticleSystem.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "framework/core/VectorExtensions.h"

using namespace Engine;

namespace Orvik::Utils {
namespace {

void AddPosition(Transform& target, Vec3 offset) { target.SetPosition(target.Position() + offset); }
void AddLocalPosition(Transform& target, Vec3 offset) { target.SetLocalPosition(target.LocalPosition() + offset); }
void AddRotation(Transform& target, Vec3 offset) { target.SetLocalRotation(target.LocalRotation() * Math::FromEuler(offset)); }
void AddScale(Transform& target, Vec3 offset) { target.SetLocalScale(target.LocalScale() + offset); }

// The offset that a blendable tween adds to a transform. The tween animates Current, a number that starts and ends at zero. Each change of
// Current is multiplied by Amplitude and added to the transform.
struct BlendableOffset {
    Transform& Target;
    Vec3 Amplitude;
    void (*Add)(Transform& target, Vec3 offset);
    std::shared_ptr<float> Current = std::make_shared<float>(0.0f);

    auto Getter() const {
        return [current = Current] { return Vec3(*current, 0, 0); };
    }
    auto Setter() const {
        return [offset = *this](Vec3 value) {
            const float change = value.x - *offset.Current;
            *offset.Current = value.x;
            offset.Add(offset.Target, offset.Amplitude * change);
        };
    }
};
Tween Punch(const BlendableOffset& offset, float duration, int vibrato, float elasticity) {
    return Tweens::Punch(offset.Target, offset.Getter(), offset.Setter(), Vec3(1, 0, 0), duration, vibrato, elasticity);
}

// Helps a tween to reach a moving destination. Advance() sets the progress of the tween, from 0 to 1, and returns the fraction of the
// remaining distance that the transform has to cover in this frame.
struct MoveProgress {
    float Current = 0;
    float Advance(float newProgress) {
        const float previous = Current;
        Current = newProgress;
        return previous >= 1 ? 1 : Math::Clamp01((newProgress - previous) / (1 - previous));
    }
};
Vec3 MoveTowards(Vec3 position, Vec3 destination, float fraction) {
    if (fraction == 1) return destination;  // avoids rounding errors
    return position + (destination - position) * fraction;
}

}  // namespace

Tween TweenExtensions::TweenBlendablePunchPosition(Transform& target, Vec3 punch, float duration, int vibrato, float elasticity) {
    return Punch({target, punch, AddPosition}, duration, vibrato, elasticity);
}
Tween TweenExtensions::TweenBlendablePunchLocalPosition(Transform& target, Vec3 punch, float duration, int vibrato, float elasticity) {
    return Punch({target, punch, AddLocalPosition}, duration, vibrato, elasticity);
}
Tween TweenExtensions::TweenBlendablePunchRotation(Transform& target, Vec3 punch, float duration, int vibrato, float elasticity) {
    return Punch({target, punch, AddRotation}, duration, vibrato, elasticity);
}
Tween TweenExtensions::TweenBlendablePunchScale(Transform& target, Vec3 punch, float duration, int vibrato, float elasticity) {
    return Punch({target, punch, AddScale}, duration, vibrato, elasticity);
}
Tween TweenExtensions::TweenBlendableShakeLocalPosition(Transform& target, float duration, Vec3 strength, int vibrato, float randomness,
                                                        bool fadeOut) {
    const BlendableOffset offset{target, strength, AddLocalPosition};
    return Tweens::Shake(target, offset.Getter(), offset.Setter(), Vec3(1, 0, 0), duration, vibrato, randomness, fadeOut);
}

Tween TweenExtensions::TweenMove(Transform& target, Transform& destination, float duration) {
    return TweenMove(target, destination, Vec3(0), duration);
}
Tween TweenExtensions::TweenMove(Transform& target, Transform& destination, Vec3 destinationLocalOffset, float duration) {
    const auto onProgress = [&target, &destination, destinationLocalOffset, move = MoveProgress()](float progress) mutable {
        const Vec3 position = target.Position(), end = destination.PointToWorld(destinationLocalOffset);
        target.SetPosition(MoveTowards(position, end, move.Advance(progress)));
    };
    return Tweens::Run(target, 0.0f, 1, duration, onProgress).KillWhenDestroyed(destination);
}
Tween TweenExtensions::TweenMoveParabola(Transform& target, Transform& destination, Vec3 destinationLocalOffset, Vec3 forwardVector,
                                         float amplitude, float duration, bool rotate) {
    const auto onProgress = [&target, &destination, destinationLocalOffset, forwardVector, amplitude, rotate, move = MoveProgress(),
                             straightPosition = target.Position()](float progress) mutable {
        const Vec3 previousPosition = target.Position(), end = destination.PointToWorld(destinationLocalOffset);
        const Vec3 bendDirection = Math::Normalize(glm::cross(end - straightPosition, forwardVector));
        straightPosition = MoveTowards(straightPosition, end, move.Advance(progress));

        const float centeredProgress = 2 * progress - 1;                 // -1 at the start, 1 at the end
        const float parabola = 1 - centeredProgress * centeredProgress;  // 0 at both ends, 1 in the middle
        target.SetPosition(straightPosition + bendDirection * (parabola * amplitude));

        const Vec3 position = target.Position();
        if (rotate && position != previousPosition) target.SetRotation(Math::LookRotation(position - previousPosition));
    };
    return Tweens::Run(target, 0.0f, 1, duration, onProgress).KillWhenDestroyed(destination);
}
float TweenExtensions::ParabolaEase(float time, float duration, float /*overshootOrAmplitude*/, float /*period*/) {
    const float t = duration > 0 ? time / duration : 1;
    return 4 * t * (1 - t);
}

void CanvasGroupExtensions::SetVisible(CanvasGroup& group, bool visible) {
    Tweens::Kill(group);
    group.SetInteractable(visible);
    group.SetBlocksRaycasts(visible);
    group.SetAlpha(visible ? 1 : 0);
}
void CanvasGroupExtensions::SetVisible(CanvasGroup& group, bool visible, float alphaFadeDuration, Ease alphaFadeEase) {
    Tweens::Kill(group);
    group.SetInteractable(visible);
    group.SetBlocksRaycasts(visible);
    Tweens::Fade(group, visible ? 1 : 0, alphaFadeDuration).SetEase(alphaFadeEase);
}
Tween CanvasGroupExtensions::TweenVisible(CanvasGroup& group, bool visible, float alphaFadeDuration, Ease alphaFadeEase) {
    const auto updateInput = [&group, visible] {
        group.SetInteractable(visible);
        group.SetBlocksRaycasts(visible);
    };
    return Tweens::Fade(group, visible ? 1 : 0, alphaFadeDuration).SetEase(alphaFadeEase).OnStart({&group, updateInput});
}
void GraphicExtensionMethods::SetAlpha(Graphic& graphic, float alpha) {
    graphic.SetColor(Core::ExtensionMethods::WithA(graphic.Color(), alpha));
}
void ImageExtensionMethods::SetSprite(Image& image, Ref<Sprite> sprite) {
    image.SetEnabled(static_cast<bool>(sprite));
    image.SetSprite(sprite);
}

float ParticleSystemExtensions::GetDuration(const ParticleSystem& particleSystem) {
    std::vector<ParticleSystem*> activeSystems;
    particleSystem.GetSceneObject().GetAllInTree(activeSystems);
    float longestLifetime = std::max(particleSystem.LongestLifetime(), 0.0f);
    for (const ParticleSystem* system : activeSystems) longestLifetime = std::max(longestLifetime, system->LongestLifetime());
    return longestLifetime;
}
Routine ParticleSystemExtensions::EmitParticlesOverTime(Ref<ParticleSystem> particleSystem, int count, float duration) {
    int emittedCount = 0;
    const auto emitUpTo = [&](int targetCount) {
        if (!particleSystem || emittedCount >= targetCount) return;
        particleSystem->Emit(targetCount - emittedCount);
        emittedCount = targetCount;
    };

    float progress = 0;
    while (progress <= 1 && particleSystem) {
        const float targetCount = Math::Lerp(1.0f, static_cast<float>(count), progress);  // the first particle is emitted immediately
        emitUpTo(Math::RoundToInt(targetCount));
        co_await NextFrame();
        if (duration <= 0) break;
        progress += Time::Delta() / duration;
    }
    emitUpTo(count);  // the last frame may have passed the end of the duration
}

}  // namespace Orvik::Utils
