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
    auto* hostage = Cast<HostageCharacterController>(&character);
    if (!character.IsAlive() || (hostage && hostage->IsSaved())) return;
    character.MarkForDeath();  // an enemy who is not marked counts as a survivor, even when dead
    character.Die();
    if (hostage) hostage->Kill();
    character.HitFlash().Flash(false);
    if (auto* time = Entities::TimeScale::TimeScaleManager::Instance()) time->HitStop();
    if (LevelFx* fx = LevelFx::Instance()) {
        fx->SpawnBonkBubble(character.GetTransform().Position() + Vec3(0, 1, 0));
        fx->SpawnWallHit(_CrushFxPoint->Position(), {1, 0, 0, 0});
    }
    AudioManager::Play("landing_hard", {.Volume = 3, .Position = SoundPosition::Following(_CrushFxPoint)});
    GetSceneObject().SetActive(false);
}

}  // namespace Kelmar
