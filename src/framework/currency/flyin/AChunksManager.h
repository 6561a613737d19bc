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

// What all fly-ins share: chunks out of two pools, some that fly to a target with a part of a gain, some that fall from it after a
// loss. The number on the screen waits for them, so nothing may get lost: what cannot fly lands at once, and so does everything that
// is still on its way when the manager stops.
class AChunksManager : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<AChunksManager>& type);
    void LandAll();  // what is still on its way arrives at once

protected:
    using Currency = Engine::Ref<ABaseCurrencyDefinition>;
    using Position = std::optional<Engine::Vec3>;  // in the world
    using Landing = Engine::Callback<void()>;
    struct Gain {
        Currency Definition;
        Engine::Vec3 From;
        Engine::Ref<Engine::Transform> Target;
        std::deque<int> Chunks;  // sizes of those that have not left yet
        Engine::Callback<void(int size)> Land;
    };

    AChunksManager(bool useUnscaledTime, float fallDistance, float fallDuration)
        : UseUnscaledTime(useUnscaledTime), FallDistance(fallDistance), FallDuration(fallDuration) {}
    void OpenPools(int additions, int subtractions);  // where others opened them under the same names, they are shared
    void OnDisable() override;
    void OnDestroy() override;

    void Send(Gain gain, float delay = 0);  // one chunk after the other, the first within the call
    virtual void SpawnAdditionChunk(const Gain& gain, int size, Landing land) = 0;

    Engine::SceneObject* TakeAdditionChunk(Engine::Vec3 position) { return TakeOut(_additionPool, position); }  // none: there is no pool
    Engine::SceneObject* TakeSubtractionChunk(Engine::Vec3 position) { return TakeOut(_subtractionPool, position); }
    // In an arc to either side, up to the amplitude. The scale is a factor of the authored ones.
    void Fly(Engine::SceneObject& chunk, Engine::Graphic* icon, Engine::Transform& target, float amplitude, float scale, bool unscaled,
             Landing land);
    void Fall(Engine::SceneObject& chunk, Engine::Tween motion, Landing land) { Track(_subtractionPool, chunk, motion, std::move(land)); }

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
        int Number;
        Pool Home;
        Engine::Ref<Engine::SceneObject> Chunk;
        Landing Land;
    };
    Pool OpenPool(const std::string& id, Engine::Ref<Engine::SceneObject> chunkTemplate, int size);
    static Engine::SceneObject* TakeOut(const Pool& pool, Engine::Vec3 position);
    Engine::Routine SendChunks(std::shared_ptr<Gain> gain, float delay);
    Engine::Routine Wait(float seconds) const;
    void Track(const Pool& home, Engine::SceneObject& chunk, Engine::Tween motion, Landing land);
    void OnFlightEnded(int number);
    static void End(Flight flight);

    bool CreateGlobalPoolIfMissing = true;
    std::string AdditionPoolUniqueID, SubtractionPoolUniqueID;
    Engine::Ref<Engine::SceneObject> AdditionChunkTemplate, SubtractionChunkTemplate;

    Pool _additionPool, _subtractionPool;
    std::vector<std::shared_ptr<Gain>> _leaving;
    std::vector<Flight> _flights;
    int _lastNumber = 0;
};

template <class T> int WholePart(T amount) {  // towards zero
    if constexpr (std::same_as<T, int>)
        return amount;
    else
        return static_cast<int>(std::clamp(amount, -2147483648.0, 2147483647.0));
}

}  // namespace Orvik::CurrencyFlyIn
