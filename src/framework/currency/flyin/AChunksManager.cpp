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

void AChunksManager::OpenPools(int additions, int subtractions) {
    if (!AGame::IsServiceRegistered<ObjectPools>() && CreateGlobalPoolIfMissing)
        AGame::RegisterService<ObjectPools>(std::make_shared<ObjectPools>());
    if (!ParentTransform) ParentTransform = RectTransform::From(&GetTransform());
    _additionPool = OpenPool(AdditionPoolUniqueID, AdditionChunkTemplate, additions);
    _subtractionPool = OpenPool(SubtractionPoolUniqueID, SubtractionChunkTemplate, subtractions);
}
AChunksManager::Pool AChunksManager::OpenPool(const std::string& id, Ref<SceneObject> chunkTemplate, int size) {
    auto* pools = AGame::Service<ObjectPools>();
    if (!pools) return {};
    if (auto* pool = pools->GetPool(id)) return pool;
    return pools->CreatePool(id, chunkTemplate, size, true, ParentTransform);
}
SceneObject* AChunksManager::TakeOut(const Pool& pool, Vec3 position) {
    if (!pool) return nullptr;
    SceneObject& chunk = pool->TakeOut();
    chunk.GetTransform().SetPosition(position);
    return &chunk;
}

void AChunksManager::OnDisable() {
    LandAll();  // while subclasses still know where to
    AViewBehaviour::OnDisable();
}
void AChunksManager::OnDestroy() {
    LandAll();
    AViewBehaviour::OnDestroy();
    auto* pools = AGame::Service<ObjectPools>();
    if (!pools || !_additionPool) return;
    pools->DestroyPool(AdditionPoolUniqueID);
    pools->DestroyPool(SubtractionPoolUniqueID);
}

// ---- Gains

void AChunksManager::Send(Gain gain, float delay) {
    std::erase_if(_leaving, [](const auto& each) { return each->Chunks.empty(); });
    _leaving.push_back(std::make_shared<Gain>(std::move(gain)));
    if (IsActiveAndEnabled())
        StartRoutine(SendChunks(_leaving.back(), delay));
    else
        LandAll();
}
Routine AChunksManager::SendChunks(std::shared_ptr<Gain> gain, float delay) {
    if (delay > 0) co_await Wait(delay);
    while (!gain->Chunks.empty()) {
        const int size = gain->Chunks.front();
        gain->Chunks.pop_front();
        SpawnAdditionChunk(*gain, size, [gain, size] { gain->Land(size); });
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

void AChunksManager::Fly(SceneObject& chunk, Graphic* icon, Transform& target, float amplitude, float scale, bool unscaled, Landing land) {
    using Orvik::Utils::TweenExtensions;
    Transform& place = chunk.GetTransform();
    place.SetLocalScale(Vec3(FromScale * scale));
    const float height = GlobalRandom().Range(-amplitude, amplitude);
    Tween flight = TweenExtensions::TweenMoveParabola(place, target, Vec3(0), Vec3(0, 0, 1), height, TweenDuration, false);
    flight.SetEase(AdditionEase).SetUnscaled(unscaled);
    if (AnimateScale) Tweens::Scale(place, ToScale * scale, TweenDuration).SetEase(AdditionEase).SetUnscaled(unscaled);
    if (icon) {
        Tweens::Kill(*icon);
        Orvik::Utils::GraphicExtensionMethods::SetAlpha(*icon, 0);
        Tweens::Fade(*icon, 1, AlphaAnimDuration).SetUnscaled(unscaled);  // or coins were invisible while the game stands still
    }
    Track(_additionPool, chunk, flight, std::move(land));
}
void AChunksManager::Track(const Pool& home, SceneObject& chunk, Tween motion, Landing land) {
    const int number = ++_lastNumber;
    const auto end = [this, number] { OnFlightEnded(number); };
    motion.OnComplete({this, end}).OnKilled({this, end});  // killed: the chunk or its target is gone
    _flights.push_back({number, home, &chunk, std::move(land)});
}
void AChunksManager::OnFlightEnded(int number) {
    const auto found = std::find_if(_flights.begin(), _flights.end(), [&](const Flight& flight) { return flight.Number == number; });
    if (found == _flights.end()) return;
    Flight flight = std::move(*found);
    _flights.erase(found);
    End(std::move(flight));
}
void AChunksManager::End(Flight flight) {
    flight.Land();
    if (!flight.Chunk) return;
    Tweens::Kill(flight.Chunk->GetTransform());
    if (flight.Home)
        flight.Home->Recycle(*flight.Chunk);
    else
        Destroy(flight.Chunk);
}
void AChunksManager::LandAll() {
    for (const auto& gain : std::exchange(_leaving, {}))
        for (const int size : std::exchange(gain->Chunks, {})) gain->Land(size);
    for (Flight& flight : std::exchange(_flights, {})) End(std::move(flight));
}

}  // namespace Orvik::CurrencyFlyIn
