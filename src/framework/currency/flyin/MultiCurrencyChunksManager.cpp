#include "framework/currency/flyin/MultiCurrencyChunksManager.h"

#include "engine/core/Math.h"
#include "engine/motion/TransformTweens.h"
#include "engine/motion/Tweens.h"
#include "engine/motion/UiTweens.h"
#include "engine/scene/Transform.h"
#include "framework/currency/flyin/CurrencyChunk.h"
#include "framework/currency/manager/CurrencyManager.h"
#include "framework/data/TweenExtensions.h"

using namespace Engine;
using Orvik::Utils::GraphicExtensionMethods;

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

MultiCurrencyChunksManager::CurrencyPromise MultiCurrencyChunksManager::AnimateCurrency(int diff, Target target,
                                                                                        Currency currencyDefinition, Position position,
                                                                                        float delay) {
    CurrencyPromise promise;
    if (diff <= 0) {
        SpawnSubtractionChunk(diff, target, currencyDefinition, promise);
        return promise;
    }
    if (!position) {
        UpdateCurrency(diff, currencyDefinition);
        promise.Resolve(currencyDefinition);
        return promise;
    }

    const int count = std::min(diff, std::max(DesiredChunkCount, 1));
    const auto group = std::make_shared<AnimationGroup>(AnimationGroup{count, promise});
    Gain gain{.Definition = currencyDefinition, .From = *position, .Target = target};
    gain.OnChunkLanded = [this, group, currencyDefinition](int size) {
        if (--group->RemainingChunks == 0) group->CompletionPromise.Resolve(currencyDefinition);
        UpdateCurrency(size, currencyDefinition);
    };
    for (int i = 0; i < count; ++i) gain.PendingChunkSizes.push_back(diff / count + (i < diff % count));  // the larger ones first
    AnimateGain(std::move(gain), delay);
    return promise;
}
std::optional<MultiCurrencyChunksManager::CurrencyPromise> MultiCurrencyChunksManager::AnimateCurrencySpend(int diff, Target target,
                                                                                                            Currency currencyDefinition) {
    if (diff > 0) return {};
    CurrencyPromise promise;
    SpawnSubtractionChunk(diff, target, currencyDefinition, promise);
    return promise;
}
void MultiCurrencyChunksManager::SpawnAdditionChunk(const Gain& gain, int size, LandedCallback onLanded) {
    SpawnChunk(gain, size, {}, UseUnscaledTime, std::move(onLanded));
}
void MultiCurrencyChunksManager::SpawnChunk(const Gain& gain, int size, Sprite itemSprite, bool unscaled, LandedCallback onLanded) {
    SceneObject* object = gain.Target ? AcquireAdditionChunk(gain.From) : nullptr;
    if (!object) return onLanded();
    CurrencyChunk& chunk = *Ref(object->Get<CurrencyChunk>());
    chunk.SetAmount(size);
    const bool isItem = !gain.Definition;
    if (isItem)
        chunk.SetSprite(itemSprite);
    else
        chunk.SetCurrency(gain.Definition);
    Rotate(object->GetTransform(), unscaled);
    const float maxAmplitude = isItem ? MaxParabolaAmplitude / 2 : MaxParabolaAmplitude;
    const float scale = isItem ? 3 : 1;
    StartFlight(*object, chunk.CurrencyImage(), *gain.Target, maxAmplitude, scale, unscaled, std::move(onLanded));
}
void MultiCurrencyChunksManager::Rotate(Transform& chunk, bool unscaled) const {
    chunk.SetLocalRotation(Math::FromEuler(Vec3(0, 0, RandomStartRotation ? StartRotation.RandomValue() : 0)));
    if (AnimateRotation) Tweens::LocalRotate(chunk, Vec3(0, 0, EndRotation.RandomValue()), TweenDuration).SetUnscaled(unscaled);
}

// The chunk drops a little, stops so that its number can be read, and then falls.
void MultiCurrencyChunksManager::SpawnSubtractionChunk(int chunkSize, Target target, Currency currencyDefinition, CurrencyPromise promise) {
    SceneObject* object = target ? AcquireSubtractionChunk(target->Position()) : nullptr;
    if (!object) return promise.Resolve(currencyDefinition);
    CurrencyChunk& chunk = *Ref(object->Get<CurrencyChunk>());
    chunk.SetAmount(chunkSize);
    chunk.SetCurrency(currencyDefinition);
    Transform& transform = object->GetTransform();
    const float stopY = transform.Position().y + SubtractionStopDistance, fallStart = SubtractionAppearTime + SubtractionStopTime;
    TweenSequence motion = Tweens::Sequence(transform);
    motion.Append(Tweens::MoveY(transform, stopY, SubtractionAppearTime).SetEase(Ease::OutQuad));
    motion.Insert(fallStart, Tweens::MoveY(transform, stopY + FallDistance, FallDuration).SetEase(Ease::InQuad));
    for (Graphic* graphic : {static_cast<Graphic*>(chunk.CurrencyImage()), static_cast<Graphic*>(chunk.ValueText())})
        if (graphic) {
            GraphicExtensionMethods::SetAlpha(*graphic, 1);
            motion.Insert(fallStart, Tweens::Fade(*graphic, 0, FallDuration));
        }
    motion.AppendInterval(0.2f);
    motion.SetUnscaled(UseUnscaledTime);
    StartFall(*object, motion, [promise, currencyDefinition] { promise.Resolve(currencyDefinition); });
}

// ---- Items and other sprites

Promise<> MultiCurrencyChunksManager::AnimateItems(Target target, Sprite itemSprite, Vec3 position) {
    const Promise<> promise;
    SpawnChunk({.From = position, .Target = target}, 1, itemSprite, /*unscaled=*/true, [this, promise, itemSprite] {
        promise.Resolve();
        UpdateItems(1, itemSprite);
    });
    return promise;
}
void MultiCurrencyChunksManager::AnimateCustomChunk(Target target, Sprite itemSprite, Vec3 position, Callback<void(int)> onComplete,
                                                    int chunkSize) {
    SpawnChunk({.From = position, .Target = target}, chunkSize, itemSprite, UseUnscaledTime,
               [onComplete, chunkSize] { onComplete(chunkSize); });
}

void GlobalMultiCurrencyChunksManager::UpdateCurrency(int chunkSize, Currency currencyDefinition) {
    auto* manager = Core::AGame::Service<CurrencySystem::Global::ICurrencyManager>();
    if (!manager) return;
    // Only the call with the number type of the pocket has an effect.
    manager->AddToCurrencyDisplayValue<int>(currencyDefinition, chunkSize);
    manager->AddToCurrencyDisplayValue<double>(currencyDefinition, chunkSize);
}

}  // namespace Orvik::CurrencyFlyIn
