#pragma once
#include <algorithm>
#include <deque>
#include <memory>
#include <optional>

#include "engine/core/Routine.h"
#include "engine/motion/Tween.h"
#include "framework/currency/definitions/CurrencyDefinitions.h"
#include "framework/view/ViewBehaviour.h"

namespace Engine {
class Graphic;
class RectTransform;
}  // namespace Engine
namespace Orvik::Utils {
class PooledObjects;
}
namespace Orvik::CurrencyFlyIn {
using CurrencySystem::Definitions::ABaseCurrencyDefinition;

// Base class of the fly-in animations of currencies. A gain is split into chunks, pooled objects that fly to a target. A loss is a single
// chunk that falls from the target. Subclasses add the amount of each chunk to the display value when it lands. So that no amount gets
// lost, a chunk that cannot fly lands at once, and all others land when the manager is disabled.
class AChunksManager : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<AChunksManager>& type);
    void FinishAllFlights();  // ends all flights at once, as if their chunks had arrived

protected:
    using Currency = Engine::Ref<ABaseCurrencyDefinition>;
    using Position = std::optional<Engine::Vec3>;  // in the world
    using LandedCallback = Engine::Callback<void()>;
    struct Gain {
        Currency Definition;
        Engine::Vec3 From;
        Engine::Ref<Engine::Transform> Target;
        std::deque<int> PendingChunkSizes;  // amounts of the chunks that have not started yet
        Engine::Callback<void(int size)> OnChunkLanded;
    };

    AChunksManager(bool useUnscaledTime, float fallDistance, float fallDuration)
        : UseUnscaledTime(useUnscaledTime), FallDistance(fallDistance), FallDuration(fallDuration) {}
    void FindOrCreatePools(int additionPoolSize, int subtractionPoolSize);  // pools with the same IDs are shared between managers
    void OnDisable() override;
    void OnDestroy() override;

    // Starts the chunks one after the other. Without a delay, the first one starts before Send() returns.
    void AnimateGain(Gain gain, float delay = 0);
    virtual void SpawnAdditionChunk(const Gain& gain, int size, LandedCallback onLanded) = 0;

    Engine::SceneObject* AcquireAdditionChunk(Engine::Vec3 position) {
        return AcquireChunk(_additionPool, position);
    }  // null without a pool
    Engine::SceneObject* AcquireSubtractionChunk(Engine::Vec3 position) { return AcquireChunk(_subtractionPool, position); }
    // Moves the chunk to the target on an arc with a random height, up to `maxAmplitude` to either side. `scale` multiplies FromScale and
    // ToScale.
    void StartFlight(Engine::SceneObject& chunk, Engine::Graphic* icon, Engine::Transform& target, float maxAmplitude, float scale,
                     bool unscaled, LandedCallback onLanded);
    void StartFall(Engine::SceneObject& chunk, Engine::Tween motion, LandedCallback onLanded) {
        AddFlight(_subtractionPool, chunk, motion, std::move(onLanded));
    }

    bool UseUnscaledTime;
    Engine::Ref<Engine::RectTransform> ParentTransform;
    int DesiredChunkCount = 10;
    float TimeIntervalBetweenChunks = 0.08f, TweenDuration = 0.75f, MaxParabolaAmplitude = 0.5f, AlphaAnimDuration = 0.5f;
    bool AnimateScale = false;
    float FromScale = 1, ToScale = 1;
    Engine::Ease AdditionEase = Engine::Ease::InCubic;
    float FallDistance, FallDuration;  // world units, seconds

private:
    using Pool = Engine::Ref<Orvik::Utils::PooledObjects>;
    struct Flight {
        int Id;
        Pool SourcePool;
        Engine::Ref<Engine::SceneObject> Chunk;
        LandedCallback OnLanded;
    };
    Pool FindOrCreatePool(const std::string& id, Engine::Ref<Engine::SceneObject> chunkTemplate, int size);
    static Engine::SceneObject* AcquireChunk(const Pool& pool, Engine::Vec3 position);
    Engine::Routine AnimateGainRoutine(std::shared_ptr<Gain> gain, float delay);
    Engine::Routine Wait(float seconds) const;
    void AddFlight(const Pool& sourcePool, Engine::SceneObject& chunk, Engine::Tween motion, LandedCallback onLanded);
    void OnFlightEnded(int id);
    static void FinishFlight(Flight flight);

    bool CreateGlobalPoolIfMissing = true;
    std::string AdditionPoolUniqueID, SubtractionPoolUniqueID;
    Engine::Ref<Engine::SceneObject> AdditionChunkTemplate, SubtractionChunkTemplate;

    Pool _additionPool, _subtractionPool;
    std::vector<std::shared_ptr<Gain>> _pendingGains;  // gains with chunks that have not started yet
    std::vector<Flight> _flights;
    int _lastFlightId = 0;
};

template <class T> int TruncateToInt(T amount) {
    if constexpr (std::same_as<T, int>)
        return amount;
    else
        return static_cast<int>(std::clamp(amount, -2147483648.0, 2147483647.0));
}

}  // namespace Orvik::CurrencyFlyIn
