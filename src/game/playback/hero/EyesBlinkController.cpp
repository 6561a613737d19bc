#include "game/playback/hero/EyesBlinkController.h"

#include <numbers>

#include "engine/audio/AudioManager.h"
#include "engine/core/Random.h"
#include "engine/core/Time.h"
#include "engine/core/TypeBuilder.h"
#include "engine/scene/Transform.h"

using namespace Engine;

namespace Kelmar::Characters::Hero {

static constexpr Vec3 OpenEyeScale{1, 1, 1};

void EyesBlinkController::Describe(TypeBuilder<EyesBlinkController>& type) {
    type.Base<Component>().Field<&EyesBlinkController::_Eye>("_Eye");
}

// Stores the height of the open eyes before SquintToggle() moves them.
void EyesBlinkController::OnWake() { _origEyePos = _Eye->LocalPosition().y; }
void EyesBlinkController::OnStart() { StartRoutine(BlinkRoutine()); }

void EyesBlinkController::SquintToggle(bool squint) {
    constexpr Vec3 SquintScale{1, 0.33f, 1};
    constexpr float SquintHeight = 0.33f;
    const bool hasChanged = squint != _squinting;
    _squinting = squint;

    if (hasChanged) {
        const std::string_view sound = squint ? "time_slow" : "time_speed";
        AudioManager::Play(sound, {.Position = SoundPosition::Following(&GetTransform())});
    }

    // Narrow the eyes in every call, because BlinkRoutine() may have opened them. Open them only when the hero stops squinting, because
    // further calls with false must not interrupt a blink.
    if (squint)
        SetEyeTransform(SquintScale, SquintHeight);
    else if (hasChanged)
        SetEyeTransform(OpenEyeScale, _origEyePos);
}
void EyesBlinkController::SetEyeTransform(Vec3 scale, float height) {
    _Eye->SetLocalScale(scale);
    _Eye->SetLocalPosition({0, height, 0});
}

Routine EyesBlinkController::BlinkRoutine() {
    constexpr float MinPause = 0.1f, MaxPause = 7.5f;
    constexpr float BlinkSpeed = 5;  // a blink takes 0.2 seconds
    for (;;) {
        co_await Seconds(GlobalRandom().Range(MinPause, MaxPause));

        // Close and open the eyes, unless the hero squints. Closed eyes are flat and wide.
        for (float progress = 0; progress < 1 && !_squinting; progress += Time::Delta() * BlinkSpeed) {
            const float closedRatio = std::sin(std::numbers::pi_v<float> * progress);
            const Vec3 scale{1, 1 - closedRatio, 1 + closedRatio};
            const float height = _origEyePos * (1 + 0.5f * closedRatio);
            SetEyeTransform(scale, height);
            co_await NextFrame{};
        }
        SetEyeTransform(OpenEyeScale, _origEyePos);
    }
}

}  // namespace Kelmar::Characters::Hero
