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
    if (!tutorials) return;
    const bool isFirstLevel = Data::SaveData::WorldProgress().MainFlowProgress().CurrentLevelIndex() == 0;
    if (isFirstLevel) tutorials->SetTutorialFlagCompleted(*_completionFlag, /*completed=*/false);
}

static void SetViewVisible(Orvik::View::ABaseViewBehaviour& view, bool visible) {
    if (view.IsViewVisible() == visible) return;
    if (visible)
        view.OnShowView(nullptr);
    else
        view.OnHideView(nullptr);
}
static void MoveViewToEnemy(Orvik::View::ABaseViewBehaviour& view, const EnemyCharacterController& enemy, const GameplayManager& gameplay) {
    constexpr Vec3 FeetToCenter(0, 0.9f, 0);
    const Vec3 enemyCenter = enemy.GetTransform().Position() + FeetToCenter;
    const Ref<Canvas> canvas = view.GetSceneObject().FindUpwards<Canvas>();
    view.GetTransform().SetPosition(AGame::TransformPositionToUISpace(enemyCenter, *gameplay.LevelCamera(), canvas->Root()));
}
// A coroutine updates the hero's aim in each frame. OnLateFrame() runs after all coroutines, so it sees the new aim.
void AimViews::OnLateFrame() {
    const auto* gameplay = AGame::Service<GameplayManager>();
    const auto* hero = gameplay ? gameplay->Hero() : nullptr;
    const bool isAiming = hero && hero->IsAiming();
    const EnemyCharacterController* enemy = isAiming ? AimedEnemy(*hero) : nullptr;
    SetViewVisible(*_searchingView, isAiming && !enemy);
    if (enemy) MoveViewToEnemy(*_aimedEnemyView, *enemy, *gameplay);
    SetViewVisible(*_aimedEnemyView, enemy != nullptr);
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
