#include "game/playback/camera/LastHitAccent.h"

#include <algorithm>

#include "engine/core/Time.h"
#include "engine/core/TypeBuilder.h"
#include "engine/motion/Tweens.h"
#include "engine/render/CameraRig.h"
#include "framework/core/game/KelmarGame.h"
#include "game/flow/events/GameplayEvents.h"
#include "game/flow/states/GameState.h"
#include "game/flow/time/TimeScaleManager.h"
#include "game/playback/characters/EnemyCharacterController.h"
#include "game/playback/waypoints/LevelSegment.h"
#include "game/playback/waypoints/Waypoint.h"

using namespace Engine;
using Kelmar::Entities::TimeScale::TimeScaleManager;

namespace Kelmar {

void LastHitAccent::Describe(TypeBuilder<LastHitAccent>& type) {
    type.Base<Component>()
        .Field<&LastHitAccent::_View>("_View")
        .Field<&LastHitAccent::_HitStopSeconds>("_LongerHitStop")
        .Field<&LastHitAccent::_Zoom>("_Closeness")
        .Field<&LastHitAccent::_ZoomInSeconds>("_PushSeconds")
        .Field<&LastHitAccent::_ZoomOutSeconds>("_ReturnSeconds");
}
void LastHitAccent::OnStart() {
    auto& events = KelmarGame::EventAggregator();
    events.Register<Events::EventLevelSegmentEntered>({this, &LastHitAccent::OnLevelSegmentEntered});
    events.Register<Events::EventEnemyKilled>({this, &LastHitAccent::OnEnemyKilled});
}
void LastHitAccent::OnLevelSegmentEntered(const Events::EventLevelSegmentEntered& evt) {
    const Ref<Level::Waypoint> end = evt.Segment->EndWaypoint;
    if (!end || !end->IsAimingSequenceEnabled()) return;  // keeps the previous enemies, which a projectile may still hit
    _enemies.clear();
    for (const auto& linked : end->AimingSequence().LinkedEnemies())
        if (auto* enemy = Cast<EnemyCharacterController>(linked.Get())) _enemies.push_back(enemy);
}
void LastHitAccent::OnEnemyKilled(const Events::EventEnemyKilled& evt) {
    if (evt.Enemy->IsBoss() || Gameplay::GameState::Current() != &Gameplay::GameState::Playing()) return;
    const bool isTracked = std::ranges::find(_enemies, evt.Enemy) != _enemies.end();
    const bool isLast = std::ranges::none_of(_enemies, [](const auto& enemy) { return enemy && enemy->IsAlive(); });
    if (!isTracked || !isLast) return;
    StartRoutine(ExtendHitStop());
    ZoomInAndOut();
}
Routine LastHitAccent::ExtendHitStop() const {
    const Ref time = TimeScaleManager::Instance();
    const double end = Time::UnscaledNow() + _HitStopSeconds;
    while (time && Time::UnscaledNow() < end) {
        time->HitStop();
        co_await NextFrame{};
    }
}
void LastHitAccent::ZoomInAndOut() {
    const auto setCloseness = [view = _View.Get()](float closeness) { view->SetExtraZoom(closeness); };
    Tweens::Kill(*this);
    TweenSequence push = Tweens::Sequence(*this);
    push.Append(Tweens::Run(*_View, 0.f, _Zoom, _ZoomInSeconds, setCloseness).SetEase(Ease::OutQuad));
    push.Append(Tweens::Run(*_View, _Zoom, 0.f, _ZoomOutSeconds, setCloseness).SetEase(Ease::InOutQuad));
    push.SetUnscaled();
}

}  // namespace Kelmar
