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

// Lets a tween animate a single number around zero. Each change of this number, multiplied by Amplitude, is added to the transform.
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

// For a tween to a moving target: StepTo() converts the progress of the tween to the fraction of the remaining distance to move now.
struct Progress {
    float Current = 0;
    float StepTo(float value) {
        const float previous = Current;
        Current = value;
        return previous >= 1 ? 1 : Math::Clamp01((value - previous) / (1 - previous));
    }
};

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

Tween TweenExtensions::TweenMove(Transform& t, Transform& to, float duration) { return TweenMove(t, to, Vec3(0), duration); }
Tween TweenExtensions::TweenMove(Transform& t, Transform& to, Vec3 targetPosLocalOffset, float duration) {
    const auto step = [&t, &to, targetPosLocalOffset, progress = Progress()](float value) mutable {
        const Vec3 position = t.Position(), destination = to.PointToWorld(targetPosLocalOffset);
        const float fraction = progress.StepTo(value);
        t.SetPosition(fraction == 1 ? destination : position + (destination - position) * fraction);
    };
    return Tweens::Run(t, 0.0f, 1, duration, step).KillWhenDestroyed(to);
}
Tween TweenExtensions::TweenMoveParabola(Transform& t, Transform& to, Vec3 targetPosLocalOffset, Vec3 forwardVector, float amplitude,
                                         float duration, bool rotate) {
    const auto step = [&t, &to, targetPosLocalOffset, forwardVector, amplitude, rotate, progress = Progress(),
                       straightPosition = t.Position()](float value) mutable {
        const Vec3 destination = to.PointToWorld(targetPosLocalOffset), previous = t.Position();
        const Vec3 bendDirection = Math::Normalize(glm::cross(destination - straightPosition, forwardVector));
        const float fraction = progress.StepTo(value), centeredValue = 2 * value - 1;
        straightPosition = fraction == 1 ? destination : straightPosition + (destination - straightPosition) * fraction;
        t.SetPosition(straightPosition + bendDirection * ((1 - centeredValue * centeredValue) * amplitude));
        if (rotate && t.Position() != previous) t.SetRotation(Math::LookRotation(t.Position() - previous));
    };
    return Tweens::Run(t, 0.0f, 1, duration, step).KillWhenDestroyed(to);
}
float TweenExtensions::ParabolaEase(float time, float duration, float /*overshootOrAmplitude*/, float /*period*/) {
    const float t = duration > 0 ? time / duration : 1;
    return 4 * t * (1 - t);
}

void CanvasGroupExtensions::SetVisible(CanvasGroup& cg, bool visible) {
    Tweens::Kill(cg);
    cg.SetInteractable(visible);
    cg.SetBlocksRaycasts(visible);
    cg.SetAlpha(visible ? 1 : 0);
}
void CanvasGroupExtensions::SetVisible(CanvasGroup& cg, bool visible, float alphaFadeDuration, Ease alphaFadeEase) {
    Tweens::Kill(cg);
    cg.SetInteractable(visible);
    cg.SetBlocksRaycasts(visible);
    Tweens::Fade(cg, visible ? 1 : 0, alphaFadeDuration).SetEase(alphaFadeEase);
}
Tween CanvasGroupExtensions::TweenVisible(CanvasGroup& cg, bool visible, float alphaFadeDuration, Ease alphaFadeEase) {
    const auto updateInput = [&cg, visible] {
        cg.SetInteractable(visible);
        cg.SetBlocksRaycasts(visible);
    };
    return Tweens::Fade(cg, visible ? 1 : 0, alphaFadeDuration).SetEase(alphaFadeEase).OnStart({&cg, updateInput});
}
void GraphicExtensionMethods::SetAlpha(Graphic& g, float alpha) { g.SetColor(Core::ExtensionMethods::WithA(g.Color(), alpha)); }
void ImageExtensionMethods::SetSprite(Image& img, Ref<Sprite> sprite) {
    img.SetEnabled(static_cast<bool>(sprite));
    img.SetSprite(sprite);
}

float ParticleSystemExtensions::GetDuration(const ParticleSystem& p) {
    std::vector<ParticleSystem*> systems;
    p.GetSceneObject().GetAllInTree(systems);
    float longest = std::max(p.LongestLifetime(), 0.0f);
    for (const ParticleSystem* system : systems) longest = std::max(longest, system->LongestLifetime());
    return longest;
}
Routine ParticleSystemExtensions::EmitParticlesOverTime(Ref<ParticleSystem> particleSystem, int count, float duration) {
    int emitted = 0;
    // t is the progress. If there is no duration, it exceeds 1 after the first frame.
    for (float t = 0; t <= 1 && particleSystem; t += duration > 0 ? Time::Delta() / duration : 2) {
        const int due = Math::RoundToInt(Math::Lerp(1.0f, static_cast<float>(count), t)) - emitted;
        if (due > 0) particleSystem->Emit(due);
        emitted += std::max(due, 0);
        co_await NextFrame();
    }
    if (particleSystem && emitted < count) particleSystem->Emit(count - emitted);
}

}  // namespace Orvik::Utils
