#include "framework/currency/flyin/AChunksManager.h"

#include "engine/core/Random.h"
#include "engine/motion/TransformTweens.h"
#include "engine/motion/Tweens.h"
#include "engine/motion/UiTweens.h"
#include "engine/scene/RectTransform.h"
#include "engine/ui/Graphic.h"
#include "framework/core/AGame.h"
#include "framework/data/ObjectPools.h"
#include "framework/data/TweenExtensions.h"

using namespace Engine;
using Orvik::Core::AGame;
using Orvik::Utils::ObjectPools;

namespace Orvik::CurrencyFlyIn {

void AChunksManager::Describe(TypeBuilder<AChunksManager>& type) {
    type.Base<AViewBehaviour>()
        .Field<&AChunksManager::ParentTransform>("ParentTransform")
        .Field<&AChunksManager::CreateGlobalPoolIfMissing>("CreateGlobalPoolIfMissing")
        .Field<&AChunksManager::AdditionPoolUniqueID>("AdditionPoolUniqueID")
        .Field<&AChunksManager::AdditionChunkTemplate>("AdditionChunkTemplate")
        .Field<&AChunksManager::SubtractionPoolUniqueID>("SubtractionPoolUniqueID")
        .Field<&AChunksManager::SubtractionChunkTemplate>("SubtractionChunkTemplate")
        .Field<&AChunksManager::DesiredChunkCount>("DesiredChunkCount")
        .Field<&AChunksManager::TimeIntervalBetweenChunks>("TimeIntervalBetweenChunks")
        .Field<&AChunksManager::TweenDuration>("TweenDuration")
        .Field<&AChunksManager::MaxParabolaAmplitude>("MaxParabolaAmplitude")
        .Field<&AChunksManager::AlphaAnimDuration>("AlphaAnimDuration")
        .Field<&AChunksManager::AnimateScale>("AnimateScale")
        .Field<&AChunksManager::FromScale>("FromScale")
        .Field<&AChunksManager::ToScale>("ToScale")
        .Field<&AChunksManager::AdditionEase>("AdditionEase")
        .Field<&AChunksManager::FallDistance>("FallDistance")
        .Field<&AChunksManager::FallDuration>("FallDuration");
}

// ---- Pools

void AChunksManager::FindOrCreatePools(int additionPoolSize, int subtractionPoolSize) {
    if (!AGame::IsServiceRegistered<ObjectPools>() && CreateGlobalPoolIfMissing)
        AGame::RegisterService<ObjectPools>(std::make_shared<ObjectPools>());
    if (!ParentTransform) ParentTransform = RectTransform::From(&GetTransform());
    _additionPool = FindOrCreatePool(AdditionPoolUniqueID, AdditionChunkTemplate, additionPoolSize);
    _subtractionPool = FindOrCreatePool(SubtractionPoolUniqueID, SubtractionChunkTemplate, subtractionPoolSize);
}
AChunksManager::Pool AChunksManager::FindOrCreatePool(const std::string& id, Ref<SceneObject> chunkTemplate, int size) {
    auto* pools = AGame::Service<ObjectPools>();
    if (!pools) return {};
    auto* existingPool = pools->GetPool(id);
    if (existingPool) return existingPool;
    return pools->CreatePool(id, chunkTemplate, size, /*instantiate=*/true, ParentTransform);
}
SceneObject* AChunksManager::AcquireChunk(const Pool& pool, Vec3 position) {
    if (!pool) return nullptr;
    SceneObject& chunk = pool->TakeOut();
    chunk.GetTransform().SetPosition(position);
    return &chunk;
}

void AChunksManager::OnDisable() {
    // Let all chunks land now. The routines that start further chunks end when the object is deactivated.
    FinishAllFlights();
    AViewBehaviour::OnDisable();
}
void AChunksManager::OnDestroy() {
    FinishAllFlights();
    AViewBehaviour::OnDestroy();
    auto* pools = AGame::Service<ObjectPools>();
    if (!pools || !_additionPool) return;
    pools->DestroyPool(AdditionPoolUniqueID);
    pools->DestroyPool(SubtractionPoolUniqueID);
}

// ---- Gains

void AChunksManager::AnimateGain(Gain gain, float delay) {
    const auto haveAllChunksStarted = [](const std::shared_ptr<Gain>& pendingGain) { return pendingGain->PendingChunkSizes.empty(); };
    std::erase_if(_pendingGains, haveAllChunksStarted);
    _pendingGains.push_back(std::make_shared<Gain>(std::move(gain)));

    if (IsActiveAndEnabled())
        StartRoutine(AnimateGainRoutine(_pendingGains.back(), delay));
    else
        FinishAllFlights();
}
Routine AChunksManager::AnimateGainRoutine(std::shared_ptr<Gain> gain, float delay) {
    if (delay > 0) co_await Wait(delay);
    while (!gain->PendingChunkSizes.empty()) {
        const int chunkSize = gain->PendingChunkSizes.front();
        gain->PendingChunkSizes.pop_front();
        SpawnAdditionChunk(*gain, chunkSize, [gain, chunkSize] { gain->OnChunkLanded(chunkSize); });
        co_await Wait(TimeIntervalBetweenChunks);
    }
}
Routine AChunksManager::Wait(float seconds) const {
    if (UseUnscaledTime)
        co_await RealSeconds(seconds);
    else
        co_await Seconds(seconds);
}

// ---- Flights

void AChunksManager::StartFlight(SceneObject& chunk, Graphic* icon, Transform& target, const FlightStyle& style, LandedCallback onLanded) {
    Transform& transform = chunk.GetTransform();
    transform.SetLocalScale(Vec3(FromScale * style.Scale));
    const Tween movement = MoveAlongArc(transform, target, style);
    if (AnimateScale) {
        Tween scaling = Tweens::Scale(transform, ToScale * style.Scale, TweenDuration);
        scaling.SetEase(AdditionEase).SetUnscaled(style.UseUnscaledTime);
    }
    if (icon) FadeIn(*icon, style.UseUnscaledTime);
    AddFlight(_additionPool, chunk, movement, std::move(onLanded));
}
Tween AChunksManager::MoveAlongArc(Transform& chunk, Transform& target, const FlightStyle& style) const {
    using Orvik::Utils::TweenExtensions;
    const Vec3 targetOffset(0), forward(0, 0, 1);
    const float arcHeight = GlobalRandom().Range(-style.MaxAmplitude, style.MaxAmplitude);  // a negative height bends to the other side
    Tween movement = TweenExtensions::TweenMoveParabola(chunk, target, targetOffset, forward, arcHeight, TweenDuration, /*rotate=*/false);
    movement.SetEase(AdditionEase).SetUnscaled(style.UseUnscaledTime);
    return movement;
}
void AChunksManager::FadeIn(Graphic& icon, bool useUnscaledTime) const {
    Tweens::Kill(icon);
    Orvik::Utils::GraphicExtensionMethods::SetAlpha(icon, 0);
    // The fade uses the same clock as the flight. Otherwise, a chunk that flies while the game is paused would stay invisible.
    Tweens::Fade(icon, 1, AlphaAnimDuration).SetUnscaled(useUnscaledTime);
}
void AChunksManager::AddFlight(const Pool& sourcePool, SceneObject& chunk, Tween motion, LandedCallback onLanded) {
    const int id = ++_lastFlightId;
    const auto onEnded = [this, id] { OnFlightEnded(id); };
    // If the chunk or its target is destroyed, the motion is killed instead of completed. The amount has to arrive in both cases.
    motion.OnComplete({this, onEnded}).OnKilled({this, onEnded});
    _flights.push_back({id, sourcePool, &chunk, std::move(onLanded)});
}
void AChunksManager::OnFlightEnded(int id) {
    const auto found = std::find_if(_flights.begin(), _flights.end(), [&](const Flight& flight) { return flight.Id == id; });
    if (found == _flights.end()) return;
    Flight flight = std::move(*found);
    _flights.erase(found);
    FinishFlight(std::move(flight));
}
void AChunksManager::FinishFlight(Flight flight) {
    flight.OnLanded();
    if (!flight.Chunk) return;
    Tweens::Kill(flight.Chunk->GetTransform());
    if (flight.SourcePool)
        flight.SourcePool->Recycle(*flight.Chunk);
    else
        Destroy(flight.Chunk);
}
void AChunksManager::FinishAllFlights() {
    // The callbacks may start new animations. So each list is moved to a local variable before its callbacks are called.
    const std::vector<std::shared_ptr<Gain>> pendingGains = std::exchange(_pendingGains, {});
    for (const auto& gain : pendingGains) {
        const std::deque<int> pendingChunkSizes = std::exchange(gain->PendingChunkSizes, {});
        for (const int chunkSize : pendingChunkSizes) gain->OnChunkLanded(chunkSize);
    }
    std::vector<Flight> flights = std::exchange(_flights, {});
    for (Flight& flight : flights) FinishFlight(std::move(flight));
}

}  // namespace Orvik::CurrencyFlyIn
