#include "game/playback/hero/EyesBlinkController.h"

#include <numbers>

#include "engine/audio/AudioManager.h"
#include "engine/core/Random.h"
#include "engine/core/Time.h"
#include "engine/core/TypeBuilder.h"
#include "engine/scene/Transform.h"

using namespace Engine;

namespace Kelmar::Characters::Hero {

void EyesBlinkController::Describe(TypeBuilder<EyesBlinkController>& type) {
    type.Base<Component>().Field<&EyesBlinkController::_Eye>("_Eye");
}

void EyesBlinkController::OnWake() { _origEyePos = _Eye->LocalPosition().y; }  // read before a squint can move the eye
void EyesBlinkController::OnStart() { StartRoutine(BlinkRoutine()); }

void EyesBlinkController::SquintToggle(bool squint) {
    const bool hasChanged = squint != _squinting;
    _squinting = squint;
    if (hasChanged) AudioManager::Play(squint ? "time_slow" : "time_speed", {.Position = SoundPosition::Following(&GetTransform())});
    if (squint)
        SetEye({1, 0.33f, 1}, 0.33f);
    else if (hasChanged)  // without this check, the call in every frame would interrupt each blink
        SetEye({1, 1, 1}, _origEyePos);
}
void EyesBlinkController::SetEye(Vec3 scale, float height) {
    _Eye->SetLocalScale(scale);
    _Eye->SetLocalPosition({0, height, 0});
}

Routine EyesBlinkController::BlinkRoutine() {
    for (;;) {
        co_await Seconds(GlobalRandom().Range(0.1f, 7.5f));
        for (float t = 0; t < 1 && !_squinting; t += Time::Delta() * 5) {
            const float closed = std::sin(std::numbers::pi_v<float> * t);
            SetEye({1, 1 - closed, 1 + closed}, _origEyePos * (1 + 0.5f * closed));
            co_await NextFrame{};
        }
        SetEye({1, 1, 1}, _origEyePos);
    }
}

}  // namespace Kelmar::Characters::Hero
