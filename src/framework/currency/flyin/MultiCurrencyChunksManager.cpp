#include "framework/currency/flyin/MultiCurrencyChunksManager.h"

#include "engine/core/Math.h"
#include "engine/motion/TransformTweens.h"
#include "engine/motion/Tweens.h"
#include "engine/motion/UiTweens.h"
#include "engine/scene/Transform.h"
#include "framework/currency/flyin/CurrencyChunk.h"
#include "framework/currency/manager/CurrencyManager.h"

using namespace Engine;

namespace Orvik::CurrencyFlyIn {

struct MultiCurrencyChunksManager::AnimationGroup {
    int RemainingChunks;
    CurrencyPromise CompletionPromise;
};

void MultiCurrencyChunksManager::Describe(TypeBuilder<MultiCurrencyChunksManager>& type) {
    type.Base<AChunksManager>()
        .Field<&MultiCurrencyChunksManager::UseUnscaledTime>("UseUnscaledTime")
        .Field<&MultiCurrencyChunksManager::AdditionPoolSize>("AdditionPoolSize")
        .Field<&MultiCurrencyChunksManager::SubtractionPoolSize>("SubtractionPoolSize")
        .Field<&MultiCurrencyChunksManager::RandomStartRotation>("RandomStartRotation")
        .Field<&MultiCurrencyChunksManager::StartRotation>("StartRotation")
        .Field<&MultiCurrencyChunksManager::AnimateRotation>("AnimateRotation")
        .Field<&MultiCurrencyChunksManager::EndRotation>("EndRotation")
        .Field<&MultiCurrencyChunksManager::SubtractionAppearTime>("SubtractionAppearTime")
        .Field<&MultiCurrencyChunksManager::SubtractionStopDistance>("SubtractionStopDistance")
        .Field<&MultiCurrencyChunksManager::SubtractionStopTime>("SubtractionStopTime");
}
void MultiCurrencyChunksManager::OnShow() {
    AChunksManager::OnShow();
    FindOrCreatePools(AdditionPoolSize, SubtractionPoolSize);
}

// ---- Currencies

MultiCurrencyChunksManager::CurrencyPromise MultiCurrencyChunksManager::AnimateCurrency(int amount, Target target, Currency currency,
                                                                                        OptionalPosition position, float delay) {
    CurrencyPromise promise;
    if (amount <= 0) {
        SpawnSubtractionChunk(amount, target, currency, promise);
        return promise;
    }
    if (!position) {
        UpdateCurrency(amount, currency);
        promise.Resolve(currency);
        return promise;
    }

    const int chunkCount = std::min(amount, std::max(DesiredChunkCount, 1));
    const auto group = std::make_shared<AnimationGroup>(AnimationGroup{chunkCount, promise});
    Gain gain{.Definition = currency, .StartPosition = *position, .Target = target};
    gain.OnChunkLanded = [this, group, currency](int chunkSize) {
        --group->RemainingChunks;
        if (group->RemainingChunks == 0) group->CompletionPromise.Resolve(currency);
        UpdateCurrency(chunkSize, currency);
    };

    // Split the gain into equal chunks. The remainder is distributed among the first chunks.
    const int minChunkSize = amount / chunkCount, remainder = amount % chunkCount;
    for (int i = 0; i < chunkCount; ++i) gain.PendingChunkSizes.push_back(i < remainder ? minChunkSize + 1 : minChunkSize);
    AnimateGain(std::move(gain), delay);
    return promise;
}
std::optional<MultiCurrencyChunksManager::CurrencyPromise> MultiCurrencyChunksManager::AnimateCurrencySpend(int amount, Target target,
                                                                                                            Currency currency) {
    if (amount > 0) return {};
    CurrencyPromise promise;
    SpawnSubtractionChunk(amount, target, currency, promise);
    return promise;
}
void MultiCurrencyChunksManager::SpawnAdditionChunk(const Gain& gain, int chunkSize, LandedCallback onLanded) {
    SpawnChunk(gain, chunkSize, /*itemSprite=*/{}, UseUnscaledTime, std::move(onLanded));
}
void MultiCurrencyChunksManager::SpawnChunk(const Gain& gain, int chunkSize, Sprite itemSprite, bool useUnscaledTime,
                                            LandedCallback onLanded) {
    SceneObject* chunkObject = nullptr;
    if (gain.Target) chunkObject = AcquireAdditionChunk(gain.StartPosition);
    if (!chunkObject) {
        onLanded();  // no chunk can fly, so the amount arrives immediately
        return;
    }

    // Set the number and the image. Currencies have a definition, items have a sprite.
    const Ref<CurrencyChunk> chunk = chunkObject->Get<CurrencyChunk>();
    chunk->SetAmount(chunkSize);
    const bool isItem = !gain.Definition;
    if (isItem)
        chunk->SetSprite(itemSprite);
    else
        chunk->SetCurrency(gain.Definition);

    SetAndAnimateRotation(chunkObject->GetTransform(), useUnscaledTime);

    // Items are larger than currencies and fly in a flatter arc.
    const FlightStyle style{.MaxAmplitude = isItem ? MaxParabolaAmplitude / 2 : MaxParabolaAmplitude,
                            .Scale = isItem ? 3.f : 1.f,
                            .UseUnscaledTime = useUnscaledTime};
    StartFlight(*chunkObject, chunk->CurrencyImage(), *gain.Target, style, std::move(onLanded));
}
void MultiCurrencyChunksManager::SetAndAnimateRotation(Transform& chunk, bool useUnscaledTime) const {
    const float startDegrees = RandomStartRotation ? StartRotation.RandomValue() : 0;
    chunk.SetLocalRotation(Math::FromEuler(Vec3(0, 0, startDegrees)));

    if (!AnimateRotation) return;
    const float endDegrees = EndRotation.RandomValue();
    Tweens::LocalRotate(chunk, Vec3(0, 0, endDegrees), TweenDuration).SetUnscaled(useUnscaledTime);
}

void MultiCurrencyChunksManager::SpawnSubtractionChunk(int amount, Target target, Currency currency, CurrencyPromise promise) {
    SceneObject* chunkObject = nullptr;
    if (target) chunkObject = AcquireSubtractionChunk(target->Position());
    if (!chunkObject) {
        promise.Resolve(currency);  // no chunk can fall, so the animation counts as finished
        return;
    }

    const Ref<CurrencyChunk> chunk = chunkObject->Get<CurrencyChunk>();
    chunk->SetAmount(amount);
    chunk->SetCurrency(currency);
    const auto onFallEnded = [promise, currency] { promise.Resolve(currency); };
    StartFall(*chunkObject, CreateFallAnimation(*chunk), onFallEnded);
}

TweenSequence MultiCurrencyChunksManager::CreateFallAnimation(const CurrencyChunk& chunk) const {
    // The chunk drops a little, stops so that its number can be read, and then falls. Negative distances move it down.
    Transform& transform = chunk.GetTransform();
    const float stopY = transform.Position().y + SubtractionStopDistance;
    const float dropDuration = SubtractionAppearTime, stopDuration = SubtractionStopTime;
    const float fallStartTime = dropDuration + stopDuration;

    TweenSequence motion = Tweens::Sequence(transform);
    motion.Append(Tweens::MoveY(transform, stopY, dropDuration).SetEase(Ease::OutQuad));
    motion.Insert(fallStartTime, Tweens::MoveY(transform, stopY + FallDistance, FallDuration).SetEase(Ease::InQuad));

    // The icon and the number fade out during the fall.
    chunk.InsertFadeOut(motion, fallStartTime, FallDuration);

    constexpr float pauseAfterFall = 0.2f;
    motion.AppendInterval(pauseAfterFall);
    motion.SetUnscaled(UseUnscaledTime);
    return motion;
}

// ---- Items and other sprites

Promise<> MultiCurrencyChunksManager::AnimateItems(Target target, Sprite itemSprite, Vec3 position) {
    const Promise<> promise;
    const auto onLanded = [this, promise, itemSprite] {
        promise.Resolve();
        UpdateItems(/*chunkSize=*/1, itemSprite);
    };
    const Gain gain{.StartPosition = position, .Target = target};
    SpawnChunk(gain, /*chunkSize=*/1, itemSprite, /*useUnscaledTime=*/true, onLanded);
    return promise;
}
void MultiCurrencyChunksManager::AnimateCustomChunk(Target target, Sprite itemSprite, Vec3 position, Callback<void(int)> onComplete,
                                                    int chunkSize) {
    const Gain gain{.StartPosition = position, .Target = target};
    SpawnChunk(gain, chunkSize, itemSprite, UseUnscaledTime, [onComplete, chunkSize] { onComplete(chunkSize); });
}

void GlobalMultiCurrencyChunksManager::UpdateCurrency(int chunkSize, Currency currency) {
    auto* manager = Core::AGame::Service<CurrencySystem::Global::ICurrencyManager>();
    if (!manager) return;
    // The pocket contains either ints or doubles. The call for the other type does nothing.
    manager->AddToCurrencyDisplayValue<int>(currency, chunkSize);
    manager->AddToCurrencyDisplayValue<double>(currency, chunkSize);
}

}  // namespace Orvik::CurrencyFlyIn
