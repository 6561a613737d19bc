#pragma once
#include <algorithm>
#include <deque>
#include <limits>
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

// Base class for animations of currencies. A gain is split into chunks, which are pooled objects that fly to a target. A loss is a single
// chunk that falls from the target. No amount gets lost: a chunk that cannot fly lands immediately, and all flying chunks land when the
// manager is disabled.
class AChunksManager : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<AChunksManager>& type);
    void FinishAllFlights();  // lets all chunks land immediately, even those that have not started yet

protected:
    using Currency = Engine::Ref<ABaseCurrencyDefinition>;
    using OptionalPosition = std::optional<Engine::Vec3>;  // world coordinates
    using LandedCallback = Engine::Callback<void()>;
    struct Gain {
        Currency Definition;
        Engine::Vec3 StartPosition;  // world coordinates
        Engine::Ref<Engine::Transform> Target;
        std::deque<int> PendingChunkSizes;  // amounts of the chunks that have not started yet
        Engine::Callback<void(int chunkSize)> OnChunkLanded;
    };

    AChunksManager(bool useUnscaledTime, float fallDistance, float fallDuration)
        : UseUnscaledTime(useUnscaledTime), FallDistance(fallDistance), FallDuration(fallDuration) {}
    void FindOrCreatePools(int additionPoolSize, int subtractionPoolSize);  // managers with the same pool IDs share their pools
    void OnDisable() override;
    void OnDestroy() override;

    // Starts the chunks of the gain one after the other. If this component is inactive or disabled, all chunks land immediately.
    void AnimateGain(Gain gain, float delay = 0);
    virtual void SpawnAdditionChunk(const Gain& gain, int chunkSize, LandedCallback onLanded) = 0;

    // Both functions return null if there is no pool, for example because the view has not been shown yet.
    Engine::SceneObject* AcquireAdditionChunk(Engine::Vec3 position) { return AcquireChunk(_additionPool, position); }
    Engine::SceneObject* AcquireSubtractionChunk(Engine::Vec3 position) { return AcquireChunk(_subtractionPool, position); }
    struct FlightStyle {
        float MaxAmplitude;  // the chunk flies along an arc, which bends to a random side by up to this distance
        float Scale;         // the chunk starts with the size `Scale * FromScale`; if AnimateScale is true, it ends with `Scale * ToScale`
        bool UseUnscaledTime;
    };
    // Moves the chunk to the target while its icon, which may be null, fades in.
    void StartFlight(Engine::SceneObject& chunk, Engine::Graphic* icon, Engine::Transform& target, const FlightStyle& style,
                     LandedCallback onLanded);
    // Call this function with the tween that moves a falling chunk. When the tween ends, the chunk returns to its pool.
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
    float FallDistance;  // change of the y coordinate, so a chunk that falls down needs a negative value
    float FallDuration;  // seconds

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
    Engine::Tween MoveAlongArc(Engine::Transform& chunk, Engine::Transform& target, const FlightStyle& style) const;
    void FadeIn(Engine::Graphic& icon, bool useUnscaledTime) const;
    void AddFlight(const Pool& sourcePool, Engine::SceneObject& chunk, Engine::Tween motion, LandedCallback onLanded);
    void OnFlightEnded(int id);
    static void FinishFlight(Flight flight);

    bool CreateGlobalPoolIfMissing = true;
    std::string AdditionPoolUniqueID, SubtractionPoolUniqueID;
    Engine::Ref<Engine::SceneObject> AdditionChunkTemplate, SubtractionChunkTemplate;

    Pool _additionPool, _subtractionPool;
    std::vector<std::shared_ptr<Gain>> _pendingGains;  // gains whose chunks may not all have started yet
    std::vector<Flight> _flights;
    int _lastFlightId = 0;
};

// Removes the fraction of a double and clamps the result to the range of int.
template <class T> int TruncateToInt(T amount) {
    if constexpr (std::same_as<T, int>) {
        return amount;
    } else {
        constexpr double min = std::numeric_limits<int>::min(), max = std::numeric_limits<int>::max();
        return static_cast<int>(std::clamp(amount, min, max));
    }
}

}  // namespace Orvik::CurrencyFlyIn
