#include "game/flow/controller/LevelController.h"

#include "engine/audio/AudioManager.h"
#include "engine/render/Camera.h"
#include "engine/scene/Transform.h"
#include "engine/ui/Controls.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/playback/hero/HeroCharacterController.h"

using namespace Engine;
using Orvik::Core::AGame;

namespace Kelmar::Level {

void ScreenTapDetector::Describe(TypeBuilder<ScreenTapDetector>& type) { type.Base<Component>(); }

}  // namespace Kelmar::Level

namespace Kelmar::Gameplay {

void LevelController::Describe(TypeBuilder<LevelController>& type) {
    type.Base<Component>()
        .Field<&LevelController::_Hero>("_Hero")
        .Field<&LevelController::_LevelCamera>("_LevelCamera")
        .Field<&LevelController::_ScreenTapDetector>("_ScreenTapDetector")
        .Field<&LevelController::_ButtonTapToPlay>("_ButtonTapToPlay");
}
void LevelController::OnWake() {
    AGame::RequiredService<GameplayManager>().SetLevelController(this);
    _ButtonTapToPlay->SignalClicked().AddListener({this, &LevelController::OnTapToPlay});
    // Start the level music, unless it is still playing since the previous level.
    if (!AudioManager::IsPlaying("game") && !AudioManager::IsPlaying("boss")) AudioManager::Play("game");
}
void LevelController::OnDestroy() {
    if (auto* manager = AGame::Service<GameplayManager>()) manager->ReleaseLevelController(*this);
}

}  // namespace Kelmar::Gameplay
