#pragma once
#include "engine/core/Signal.h"
#include "engine/scene/Component.h"

namespace Orvik::Utils {
class PooledObjects;
}

namespace Kelmar {
class AOneShotFxBehaviour;

struct SpawnedFxInstanceRecord {  // an effect and the pool to which it returns
    Engine::Ref<Orvik::Utils::PooledObjects> Pool;
    Engine::Ref<AOneShotFxBehaviour> Instance;
    bool operator==(const SpawnedFxInstanceRecord&) const = default;
};

// Base for pooled effects. An effect plays once each time it is spawned and then requests to be returned to its pool.
class AOneShotFxBehaviour : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<AOneShotFxBehaviour>& type);
    void Initialize(const SpawnedFxInstanceRecord& record);  // plays the effect

    Engine::Signal<SpawnedFxInstanceRecord> SignalRequestDespawn;

protected:
    virtual void Play() = 0;
    void RequestDespawn() { SignalRequestDespawn.Dispatch(_record); }

private:
    SpawnedFxInstanceRecord _record;
};

}  // namespace Kelmar
