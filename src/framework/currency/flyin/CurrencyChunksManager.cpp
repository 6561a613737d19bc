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

// Splits the amount into equal chunks. The last chunk also contains the remainder, so the last chunk may be larger.
static std::deque<int> SplitIntoChunks(int amount, int maxChunkCount) {
    const bool hasRemainder = amount % maxChunkCount != 0;
    const int normalChunkSize = amount / maxChunkCount + (hasRemainder ? 1 : 0);  // rounded up
    std::deque<int> chunkSizes;
    int remainingAmount = amount;
    while (remainingAmount > 0) {
        const int amountAfterChunk = remainingAmount - normalChunkSize;
        const bool isLastChunk = amountAfterChunk < normalChunkSize;  // the rest is smaller than a chunk, so add it to this one
        const int chunkSize = isLastChunk ? remainingAmount : normalChunkSize;
        chunkSizes.push_back(chunkSize);
        remainingAmount -= chunkSize;
    }
    return chunkSizes;
}

void CurrencyChunksManager::ShowGain(int amount, OptionalPosition position, Currency currency) {
    // Without a start position, change the displayed value without an animation.
    if (!position) {
        UpdateCurrency(amount);
        return;
    }

    Gain gain{.Definition = currency, .StartPosition = *position, .Target = TweenTarget};
    gain.OnChunkLanded = [this](int chunkSize) { UpdateCurrency(chunkSize); };
    gain.PendingChunkSizes = SplitIntoChunks(amount, /*maxChunkCount=*/std::max(DesiredChunkCount, 1));
    AnimateGain(std::move(gain));
}
void CurrencyChunksManager::SpawnAdditionChunk(const Gain& gain, int chunkSize, LandedCallback onLanded) {
    // If no chunk can fly, the amount arrives immediately.
    SceneObject* chunkObject = gain.Target ? AcquireAdditionChunk(gain.StartPosition) : nullptr;
    if (!chunkObject) {
        onLanded();
        return;
    }

    auto* chunk = chunkObject->Get<CurrencyChunk>();
    if (chunk) {
        chunk->SetAmount(chunkSize);
        chunk->SetCurrency(gain.Definition);
    }

    // The first image of the chunk is its icon, which fades in during the flight.
    std::vector<Image*> images;
    chunkObject->GetAllInTree(images);
    Image* firstImage = images.empty() ? nullptr : images.front();
    constexpr float scale = 1;
    StartFlight(*chunkObject, firstImage, *gain.Target, MaxParabolaAmplitude, scale, UseUnscaledTime, std::move(onLanded));
}
void CurrencyChunksManager::SpawnSubtractionChunk(int chunkSize, Currency currency) {
    UpdateCurrency(chunkSize);  // a loss changes the display value immediately, not when the chunk has fallen

    SceneObject* chunkObject = TweenTarget ? AcquireSubtractionChunk(TweenTarget->Position()) : nullptr;
    if (!chunkObject) return;

    const Ref<CurrencyChunk> chunk = chunkObject->Get<CurrencyChunk>();
    chunk->SetAmount(chunkSize);
    chunk->SetCurrency(currency);

    Transform& transform = chunkObject->GetTransform();
    const float endY = transform.Position().y + FallDistance;
    TweenSequence fall = Tweens::Sequence(transform);
    fall.Append(Tweens::MoveY(transform, endY, FallDuration).SetEase(AdditionEase));

    // The icon and the number fade out during the second half of the fall.
    const float halfDuration = FallDuration / 2;
    chunk->InsertFadeOut(fall, halfDuration, halfDuration);

    constexpr float pauseAfterFall = 0.25f;
    fall.AppendInterval(pauseAfterFall);
    StartFall(*chunkObject, fall, /*onLanded=*/{});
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
