#pragma once
#include <vector>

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

// Lets the camera zoom in for a moment when a shot or explosion kills the last enemy in a segment. Does nothing when a boss dies, or when
// the level has already ended.
class LastHitAccent : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<LastHitAccent>& type);

protected:
    void OnStart() override;

private:
    void OnLevelSegmentEntered(const Events::EventLevelSegmentEntered& event);
    void OnEnemyKilled(const Events::EventEnemyKilled& event);
    void ZoomInAndOut();

    std::vector<Engine::Ref<EnemyCharacterController>> _enemies;  // the enemies of the latest aiming sequence
    Engine::Ref<Engine::VirtualCamera> _View;
    float _Zoom = 0.1f;                                   // strongest zoom; with 0.1, the camera shows 10 % less
    float _ZoomInSeconds = 0.1f, _ZoomOutSeconds = 0.6f;  // in real time
};

}  // namespace Kelmar
