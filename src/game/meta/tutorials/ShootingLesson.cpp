#include "game/meta/tutorials/ShootingLesson.h"

#include "engine/physics/BoxCollider.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "engine/ui/Canvas.h"
#include "framework/core/game/KelmarGame.h"
#include "framework/saving/game/SaveData.h"
#include "framework/saving/game/WorldProgressSO.h"
#include "framework/sequencing/tutorials/TutorialsManager.h"
#include "framework/view/ViewBehaviour.h"
#include "game/flow/events/GameplayEvents.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/playback/aim/AimInterfaces.h"
#include "game/playback/aim/AimLaser.h"
#include "game/playback/characters/EnemyCharacterController.h"
#include "game/playback/characters/Hitbox.h"
#include "game/playback/hero/HeroCharacterController.h"

using namespace Engine;
using Kelmar::Gameplay::GameplayManager;
using Orvik::Core::AGame;

namespace Kelmar::Tutorials {

void AimViews::Describe(TypeBuilder<AimViews>& type) {
    type.Base<Component>()
        .Field<&AimViews::_searchingView>("_Searching")
        .Field<&AimViews::_aimedEnemyView>("_Found")
        .Field<&AimViews::_completionFlag>("learned");
}
void AimViews::OnWake() { KelmarGame::EventAggregator().Register<Events::EventLevelFailed>({this, &AimViews::OnLevelFailed}); }
void AimViews::OnLevelFailed(const Events::EventLevelFailed&) {
    auto* tutorials = AGame::Service<Orvik::Tutorials::ITutorialsManager>();
    if (tutorials && Data::SaveData::WorldProgress().MainFlowProgress().CurrentLevelIndex() == 0)
        tutorials->SetTutorialFlagCompleted(*_completionFlag, false);
}

static void SetShown(Orvik::View::ABaseViewBehaviour& view, bool shown) {
    if (view.IsViewVisible() == shown) return;
    if (shown)
        view.OnShowView(nullptr);
    else
        view.OnHideView(nullptr);
}
void AimViews::OnLateFrame() {  // late, so that the hero's aim of this frame is already known
    const auto* gameplay = AGame::Service<GameplayManager>();
    const auto* hero = gameplay ? gameplay->Hero() : nullptr;
    const bool isAiming = hero && hero->AimLaser().CurrentOpacity() > 0;
    const EnemyCharacterController* enemy = isAiming ? AimedEnemy(*hero) : nullptr;
    SetShown(*_searchingView, isAiming && !enemy);
    if (enemy) {  // also while the level is paused, because the camera still moves
        constexpr Vec3 FeetToCenter(0, 0.9f, 0);
        const Vec3 center = enemy->GetTransform().Position() + FeetToCenter;
        const Ref<Canvas> canvas = _aimedEnemyView->GetSceneObject().FindUpwards<Canvas>();
        _aimedEnemyView->GetTransform().SetPosition(AGame::TransformPositionToUISpace(center, *gameplay->LevelCamera(), canvas->Root()));
    }
    SetShown(*_aimedEnemyView, enemy);
}
EnemyCharacterController* AimViews::AimedEnemy(const Characters::Hero::HeroCharacterController& hero) {
    for (const RaycastHit& hit : hero.AimLaser().CurrentCast()) {
        const Transform* target = hit.HitTransform();
        if (target && target->Get<Physics::IAimBlocker>()) return nullptr;
        const Hitbox* hitbox = hit.Collider ? hit.Collider->Get<Hitbox>() : nullptr;
        auto* enemy = hitbox ? Cast<EnemyCharacterController>(hitbox->Owner().Get()) : nullptr;
        if (enemy && enemy->IsAwake() && !enemy->IsMarkedForDeath()) return enemy;
    }
    return nullptr;
}

void ShootAction::Execute() {
    if (auto* gameplay = AGame::Service<GameplayManager>()) gameplay->SignalScreenTap.Dispatch();
}

}  // namespace Kelmar::Tutorials
