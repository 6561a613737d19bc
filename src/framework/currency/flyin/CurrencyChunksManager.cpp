#include "framework/currency/flyin/CurrencyChunksManager.h"

#include "engine/motion/TransformTweens.h"
#include "engine/motion/Tweens.h"
#include "engine/motion/UiTweens.h"
#include "engine/scene/Transform.h"
#include "framework/currency/flyin/CurrencyChunk.h"
#include "framework/data/TweenExtensions.h"

using namespace Engine;
using Orvik::Utils::GraphicExtensionMethods;

namespace Orvik::CurrencyFlyIn {

void CurrencyChunksManager::Describe(TypeBuilder<CurrencyChunksManager>& type) {
    type.Base<AChunksManager>()
        .Field<&CurrencyChunksManager::TweenTarget>("TweenTarget")
        .Field<&CurrencyChunksManager::PoolSize>("PoolSize");
}
void CurrencyChunksManager::OnShow() {
    AChunksManager::OnShow();
    FindOrCreatePools(PoolSize, PoolSize);
}
void CurrencyChunksManager::OnCurrencyChanged(int, int changeDelta, Position position, Ref<ACurrencyDefinition<int>> currency) {
    if (changeDelta > 0)
        ShowGain(changeDelta, position, currency);
    else
        SpawnSubtractionChunk(changeDelta, {});
}
void CurrencyChunksManager::OnCurrencyChanged(double, double changeDelta, Position position, Ref<ACurrencyDefinition<double>> currency) {
    if (changeDelta > 0)
        ShowGain(TruncateToInt(changeDelta), position, currency);
    else
        SpawnSubtractionChunk(TruncateToInt(changeDelta), {});
}
void CurrencyChunksManager::OnCurrencyChanged(int, int changeDelta, Currency currency, Position position) {
    if (changeDelta > 0)
        ShowGain(changeDelta, position, currency);
    else
        SpawnSubtractionChunk(changeDelta, currency);
}

// Splits the gain into equal chunks. The last one also takes the remainder.
void CurrencyChunksManager::ShowGain(int amount, Position position, Currency currency) {
    if (!position) return UpdateCurrency(amount);
    Gain gain{.Definition = currency, .From = *position, .Target = TweenTarget};
    gain.OnChunkLanded = [this](int size) { UpdateCurrency(size); };
    const int maxCount = std::max(DesiredChunkCount, 1);
    const int chunkSize = amount / maxCount + (amount % maxCount != 0);  // rounded up
    for (int remaining = amount; remaining > 0; remaining -= gain.PendingChunkSizes.back()) {
        const bool isLast = remaining - chunkSize < chunkSize;
        gain.PendingChunkSizes.push_back(isLast ? remaining : chunkSize);
    }
    AnimateGain(std::move(gain));
}
void CurrencyChunksManager::SpawnAdditionChunk(const Gain& gain, int size, LandedCallback onLanded) {
    SceneObject* object = gain.Target ? AcquireAdditionChunk(gain.From) : nullptr;
    if (!object) return onLanded();
    if (auto* chunk = object->Get<CurrencyChunk>()) {
        chunk->SetAmount(size);
        chunk->SetCurrency(gain.Definition);
    }
    std::vector<Image*> images;
    object->GetAllInTree(images);
    StartFlight(*object, images.empty() ? nullptr : images.front(), *gain.Target, MaxParabolaAmplitude, 1, UseUnscaledTime,
                std::move(onLanded));
}
void CurrencyChunksManager::SpawnSubtractionChunk(int chunkSize, Currency currency) {
    UpdateCurrency(chunkSize);
    SceneObject* object = TweenTarget ? AcquireSubtractionChunk(TweenTarget->Position()) : nullptr;
    if (!object) return;
    CurrencyChunk& chunk = *Ref(object->Get<CurrencyChunk>());
    chunk.SetAmount(chunkSize);
    chunk.SetCurrency(currency);
    Transform& transform = object->GetTransform();
    TweenSequence fall = Tweens::Sequence(transform);
    fall.Append(Tweens::MoveY(transform, transform.Position().y + FallDistance, FallDuration).SetEase(AdditionEase));
    for (Graphic* graphic : {static_cast<Graphic*>(chunk.CurrencyImage()), static_cast<Graphic*>(chunk.ValueText())})
        if (graphic) {
            GraphicExtensionMethods::SetAlpha(*graphic, 1);
            fall.Insert(FallDuration / 2, Tweens::Fade(*graphic, 0, FallDuration / 2));
        }
    fall.AppendInterval(0.25f);
    StartFall(*object, fall, {});
}

void AWalletChunksManager::LinkCurrencyPocket(Pockets::ACurrencyPocket* pocket) {
    if (pocket != CurrencyPocket()) FinishAllFlights();  // flying chunks belong to the old pocket
    PocketFollower::LinkCurrencyPocket(pocket);
}
void AWalletChunksManager::OnCurrencyAnimatedValueChange(Pockets::CurrencyPocket<int>&,
                                                         const Pockets::CurrencyAnimatedChange<int>& change) {
    OnCurrencyChanged(change.CurrentValue, change.ChangeDelta, change.FromPosition, CurrencyAs<int>());
}
void AWalletChunksManager::OnCurrencyAnimatedValueChange(Pockets::CurrencyPocket<double>&,
                                                         const Pockets::CurrencyAnimatedChange<double>& change) {
    OnCurrencyChanged(change.CurrentValue, change.ChangeDelta, change.FromPosition, CurrencyAs<double>());
}

void GlobalCurrencyChunksManager::LinkGlobalPocket() {
    auto* manager = Core::AGame::Service<CurrencySystem::Global::ICurrencyManager>();
    if (manager && CurrencyDefinition()) LinkCurrencyPocket(manager->GetCurrencyPocket(CurrencyDefinition()));
}
void GlobalCurrencyChunksManager::SetCurrencyDefinition(Currency definition) {
    LinkCurrencyPocket(nullptr);
    AWalletChunksManager::SetCurrencyDefinition(definition);
    LinkGlobalPocket();
}
void GlobalCurrencyChunksManager::OnShow() {
    LinkGlobalPocket();
    AWalletChunksManager::OnShow();
}
void GlobalCurrencyChunksManager::OnHide() {
    AWalletChunksManager::OnHide();
    LinkCurrencyPocket(nullptr);
}

void AWalletChunksWrapper::OnCurrencyAnimatedValueChange(Pockets::CurrencyPocket<int>&,
                                                         const Pockets::CurrencyAnimatedChange<int>& change) {
    OnCurrencyChanged(change.ChangeDelta, change.FromPosition, CurrencyAs<int>());
}
void AWalletChunksWrapper::OnCurrencyAnimatedValueChange(Pockets::CurrencyPocket<double>&,
                                                         const Pockets::CurrencyAnimatedChange<double>& change) {
    OnCurrencyChanged(TruncateToInt(change.ChangeDelta), change.FromPosition, CurrencyAs<double>());
}

}  // namespace Orvik::CurrencyFlyIn
