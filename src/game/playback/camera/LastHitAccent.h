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

// The last one of a stretch falls with weight: the hit stop lasts longer, and the camera comes nearer for a moment. A boss has an end of
// his own.
class LastHitAccent : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<LastHitAccent>& type);

protected:
    void OnStart() override;

private:
    void OnLevelSegmentEntered(const Events::EventLevelSegmentEntered& evt);
    void OnEnemyKilled(const Events::EventEnemyKilled& evt);
    Engine::Routine HoldTime() const;
    void PushIn();

    std::vector<Engine::Ref<EnemyCharacterController>> _enemies;  // of the stretch he aims on, or did last
    Engine::Ref<Engine::VirtualCamera> _View;
    float _LongerHitStop = 0.15f;                      // real seconds
    float _Closeness = 0.1f;                           // of the view's width
    float _PushSeconds = 0.1f, _ReturnSeconds = 0.6f;  // real time
};

}  // namespace Kelmar
