#include "game/playback/characters/CrushCollider.h"

#include "engine/audio/AudioManager.h"
#include "engine/core/Math.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "game/flow/time/TimeScaleManager.h"
#include "game/playback/characters/HostageCharacterController.h"
#include "game/playback/effects/LevelFx.h"

using namespace Engine;

namespace Kelmar {

void CrushCollider::Describe(TypeBuilder<CrushCollider>& type) {
    type.Base<Component>()
        .Field<&CrushCollider::_CharacterController>("_CharacterController")
        .Field<&CrushCollider::_CrushFxPoint>("_CrushFxPoint");
}
void CrushCollider::OnTriggerEntered(BoxCollider&) {
    BaseNonPlayerCharacterController& character = *_CharacterController;
    if (!character.IsAlive()) return;

    // Die() alone is not enough: an enemy who is not marked for death counts as missed, and only Kill() reports the death of a hostage.
    character.MarkForDeath();
    character.Die();
    if (auto* hostage = Cast<HostageCharacterController>(&character)) hostage->Kill();

    ShowCrushFx(character);
    GetSceneObject().SetActive(false);
}
void CrushCollider::ShowCrushFx(BaseNonPlayerCharacterController& character) const {
    constexpr bool Burns = false;
    character.HitFlash().Flash(Burns);
    if (auto* timeScaleManager = Entities::TimeScale::TimeScaleManager::Instance()) timeScaleManager->HitStop();
    if (LevelFx* fx = LevelFx::Instance()) {
        const Quat noRotation(1, 0, 0, 0);
        fx->SpawnBonkBubble(character.GetTransform().Position() + Vec3(0, 1, 0));
        fx->SpawnWallHit(_CrushFxPoint->Position(), noRotation);
    }
    AudioManager::Play("landing_hard", {.Volume = 3, .Position = SoundPosition::Following(_CrushFxPoint)});
}

}  // namespace Kelmar
