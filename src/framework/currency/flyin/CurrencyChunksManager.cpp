#include "framework/currency/flyin/CurrencyChunksManager.h"

#include "engine/motion/TransformTweens.h"
#include "engine/motion/Tweens.h"
#include "engine/motion/UiTweens.h"
#include "engine/scene/Transform.h"
#include "framework/currency/flyin/CurrencyChunk.h"

using namespace Engine;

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
void CurrencyChunksManager::OnCurrencyChanged(int, int changeDelta, OptionalPosition position, Ref<ACurrencyDefinition<int>> currency) {
    if (changeDelta > 0)
        ShowGain(changeDelta, position, currency);
    else
        SpawnSubtractionChunk(changeDelta, {});
}
void CurrencyChunksManager::OnCurrencyChanged(double, double changeDelta, OptionalPosition position,
                                              Ref<ACurrencyDefinition<double>> currency) {
    if (changeDelta > 0)
        ShowGain(TruncateToInt(changeDelta), position, currency);
    else
        SpawnSubtractionChunk(TruncateToInt(changeDelta), {});
}
void CurrencyChunksManager::OnCurrencyChanged(int, int changeDelta, Currency currency, OptionalPosition position) {
    if (changeDelta > 0)
        ShowGain(changeDelta, position, currency);
    else
        SpawnSubtractionChunk(changeDelta, currency);
}

// Splits the amount into equal chunks, and adds the remainder to the last one. Returns an empty list for an amount of 0.
static std::deque<int> SplitIntoChunks(int amount, int maxChunkCount) {
    if (amount == 0) return {};
    const bool hasRemainder = amount % maxChunkCount != 0;
    int chunkSize = amount / maxChunkCount;
    if (hasRemainder) ++chunkSize;  // round up, so that there are not more than maxChunkCount chunks
    const int chunkCount = amount / chunkSize;

    std::deque<int> chunkSizes;
    for (int i = 0; i < chunkCount; ++i) chunkSizes.push_back(chunkSize);
    chunkSizes.back() += amount % chunkSize;
    return chunkSizes;
}

void CurrencyChunksManager::ShowGain(int amount, OptionalPosition position, Currency currency) {
    // Without a start position, change the displayed value without an animation.
    if (!position) {
        UpdateCurrency(amount);
        return;
    }

    const int maxChunkCount = std::max(DesiredChunkCount, 1);
    AnimateGain({.Definition = currency,
                 .StartPosition = *position,
                 .Target = TweenTarget,
                 .PendingChunkSizes = SplitIntoChunks(amount, maxChunkCount),
                 .OnChunkLanded = [this](int chunkSize) { UpdateCurrency(chunkSize); }});
}

static Image* FindFirstImage(const SceneObject& object) {
    std::vector<Image*> images;
    object.GetAllInTree(images);
    return images.empty() ? nullptr : images.front();
}
void CurrencyChunksManager::SpawnAdditionChunk(const Gain& gain, int chunkSize, LandedCallback onLanded) {
    SceneObject* chunkObject = nullptr;
    if (gain.Target) chunkObject = AcquireAdditionChunk(gain.StartPosition);
    if (!chunkObject) {
        onLanded();  // no chunk can fly, so the amount arrives immediately
        return;
    }

    auto* chunk = chunkObject->Get<CurrencyChunk>();
    if (chunk) {
        chunk->SetAmount(chunkSize);
        chunk->SetCurrency(gain.Definition);
    }

    Image* icon = FindFirstImage(*chunkObject);
    const FlightStyle style{.MaxAmplitude = MaxParabolaAmplitude, .Scale = 1, .UseUnscaledTime = UseUnscaledTime};
    StartFlight(*chunkObject, icon, *gain.Target, style, std::move(onLanded));
}
void CurrencyChunksManager::SpawnSubtractionChunk(int amount, Currency currency) {
    UpdateCurrency(amount);  // a loss changes the display value immediately, not when the chunk has fallen

    if (!TweenTarget) return;
    SceneObject* chunkObject = AcquireSubtractionChunk(TweenTarget->Position());
    if (!chunkObject) return;

    const Ref<CurrencyChunk> chunk = chunkObject->Get<CurrencyChunk>();
    chunk->SetAmount(amount);
    chunk->SetCurrency(currency);
    StartFall(*chunkObject, CreateFallAnimation(*chunk), /*onLanded=*/{});
}
TweenSequence CurrencyChunksManager::CreateFallAnimation(const CurrencyChunk& chunk) const {
    Transform& transform = chunk.GetTransform();
    const float endY = transform.Position().y + FallDistance;  // a negative distance moves the chunk down
    TweenSequence fall = Tweens::Sequence(transform);
    fall.Append(Tweens::MoveY(transform, endY, FallDuration).SetEase(AdditionEase));

    // The icon and the number fade out during the second half of the fall.
    const float halfDuration = FallDuration / 2;
    chunk.InsertFadeOut(fall, /*startTime=*/halfDuration, /*duration=*/halfDuration);

    constexpr float pauseAfterFall = 0.25f;
    fall.AppendInterval(pauseAfterFall);
    return fall;
}

void AWalletChunksManager::LinkCurrencyPocket(Pockets::ACurrencyPocket* pocket) {
    if (pocket != CurrencyPocket()) FinishAllFlights();  // adds the flying chunks to the old pocket, where they belong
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
