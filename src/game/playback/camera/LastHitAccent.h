#pragma once
#include "engine/core/Routine.h"
#include "engine/scene/Component.h"

namespace Engine {
class VirtualCamera;
}
namespace Kelmar::Events {
struct EventAllEnemiesInLevelSegmentKilled;
}

namespace Kelmar {

// The last one of a stretch falls with weight: the hit stop lasts longer, and the camera comes nearer for a moment. A boss has an end of
// his own.
class LastHitAccent : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<LastHitAccent>& type);

protected:
    void OnStart() override;

private:
    void OnAllEnemiesKilled(const Events::EventAllEnemiesInLevelSegmentKilled& evt);
    Engine::Routine HoldTime() const;
    void PushIn();

    Engine::Ref<Engine::VirtualCamera> _View;
    float _LongerHitStop = 0.15f;                     // real seconds
    float _Closeness = 0.1f;                          // of the view's width
    float _PushSeconds = 0.1f, _ReturnSeconds = 0.6f;  // real time
};

}  // namespace Kelmar
