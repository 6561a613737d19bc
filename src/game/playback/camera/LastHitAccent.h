#pragma once
#include <vector>

#include "engine/core/Routine.h"
#include "engine/scene/Component.h"

namespace Engine {
class VirtualCamera;
}
namespace Kelmar::Events {
struct EventEnemyKilled;
struct EventLevelSegmentEntered;
}  // namespace Kelmar::Events

namespace Kelmar {
class EnemyCharacterController;

// Emphasises the death of the last enemy in a segment: the hit stop lasts longer, and the camera zooms in for a moment. Bosses are left
// out, as LevelCameraController shows their death.
class LastHitAccent : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<LastHitAccent>& type);

protected:
    void OnStart() override;

private:
    void OnLevelSegmentEntered(const Events::EventLevelSegmentEntered& evt);
    void OnEnemyKilled(const Events::EventEnemyKilled& evt);
    Engine::Routine ExtendHitStop() const;
    void ZoomInAndOut();

    std::vector<Engine::Ref<EnemyCharacterController>> _enemies;  // linked to the latest segment with an aiming sequence
    Engine::Ref<Engine::VirtualCamera> _View;
    float _HitStopSeconds = 0.15f;                        // real seconds
    float _Zoom = 0.1f;                                   // zoom: 0.1 shows 10 % less
    float _ZoomInSeconds = 0.1f, _ZoomOutSeconds = 0.6f;  // real time
};

}  // namespace Kelmar
