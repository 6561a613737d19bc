#include "game/playback/camera/LastHitAccent.h"

#include <algorithm>

#include "engine/core/TypeBuilder.h"
#include "engine/motion/Tweens.h"
#include "engine/render/CameraRig.h"
#include "framework/core/game/KelmarGame.h"
#include "game/flow/events/GameplayEvents.h"
#include "game/flow/states/GameState.h"
#include "game/playback/characters/EnemyCharacterController.h"
#include "game/playback/waypoints/LevelSegment.h"
#include "game/playback/waypoints/Waypoint.h"

using namespace Engine;

namespace Kelmar {

void LastHitAccent::Describe(TypeBuilder<LastHitAccent>& type) {
    type.Base<Component>()
        .Field<&LastHitAccent::_View>("_View")
        .Field<&LastHitAccent::_Zoom>("_Closeness")
        .Field<&LastHitAccent::_ZoomInSeconds>("_PushSeconds")
        .Field<&LastHitAccent::_ZoomOutSeconds>("_ReturnSeconds");
}
void LastHitAccent::OnStart() {
    auto& events = KelmarGame::EventAggregator();
    events.Register<Events::EventLevelSegmentEntered>({this, &LastHitAccent::OnLevelSegmentEntered});
    events.Register<Events::EventEnemyKilled>({this, &LastHitAccent::OnEnemyKilled});
}
void LastHitAccent::OnLevelSegmentEntered(const Events::EventLevelSegmentEntered& event) {
    // Without an aiming sequence, keep the enemies of the previous segment. A projectile may still hit them.
    const Ref<Level::Waypoint> endWaypoint = event.Segment->EndWaypoint;
    if (!endWaypoint || !endWaypoint->IsAimingSequenceEnabled()) return;

    _enemies.clear();
    for (const auto& character : endWaypoint->AimingSequence().LinkedEnemies())
        if (auto* enemy = Cast<EnemyCharacterController>(character.Get())) _enemies.push_back(enemy);
}
void LastHitAccent::OnEnemyKilled(const Events::EventEnemyKilled& event) {
    if (event.Enemy->IsBoss() || Gameplay::GameState::Current() != &Gameplay::GameState::Playing()) return;
    const bool isTracked = std::ranges::find(_enemies, event.Enemy) != _enemies.end();
    const bool isAnyoneAlive = std::ranges::any_of(_enemies, [](const auto& enemy) { return enemy && enemy->IsAlive(); });
    if (isTracked && !isAnyoneAlive) ZoomInAndOut();
}
void LastHitAccent::ZoomInAndOut() {
    constexpr float NoZoom = 0;
    const auto setZoom = [view = _View.Get()](float zoom) { view->SetExtraZoom(zoom); };
    Tweens::Kill(*this);
    TweenSequence sequence = Tweens::Sequence(*this);
    sequence.Append(Tweens::Run(*_View, NoZoom, _Zoom, _ZoomInSeconds, setZoom).SetEase(Ease::OutQuad));
    sequence.Append(Tweens::Run(*_View, _Zoom, NoZoom, _ZoomOutSeconds, setZoom).SetEase(Ease::InOutQuad));
    sequence.SetUnscaled();
}

}  // namespace Kelmar
