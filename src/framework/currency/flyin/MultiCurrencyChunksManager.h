#pragma once
#include "engine/core/Promise.h"
#include "framework/currency/flyin/AChunksManager.h"
#include "framework/data/SerializableValues.h"

namespace Engine {
class Sprite;
}
namespace Orvik::CurrencyFlyIn {
class CurrencyChunk;

// Lets any currency, item or sprite fly to a target that the caller chooses:
//
//     chunks.AnimateCurrency(25, bar, coins, chestPosition).Finally({this, &Shop::OnCoinsArrived});
//
// If this view has never been shown, gains arrive without an animation. Gains of a currency also arrive without an animation while this
// view is inactive or disabled.
class MultiCurrencyChunksManager : public AChunksManager {
public:
    using Target = Engine::Ref<Engine::Transform>;
    using Sprite = Engine::Ref<Engine::Sprite>;
    using CurrencyPromise = Engine::Promise<Currency>;
    static void Describe(Engine::TypeBuilder<MultiCurrencyChunksManager>& type);
    MultiCurrencyChunksManager() : AChunksManager(/*useUnscaledTime=*/true, /*fallDistance=*/-5, /*fallDuration=*/0.3f) {}

    // Animates a change of the balance by `amount`.
    // - A gain flies from `position` to the target. If `position` is nullopt, the gain arrives immediately.
    // - A loss falls from the target. The caller has to change the display value.
    virtual CurrencyPromise AnimateCurrency(int amount, Target target, Currency currency, OptionalPosition position = {}, float delay = 0);
    // Animates a loss. If `amount` is positive, does nothing and returns nullopt.
    virtual std::optional<CurrencyPromise> AnimateCurrencySpend(int amount, Target target, Currency currency);
    virtual Engine::Promise<> AnimateItems(Target target, Sprite itemSprite, Engine::Vec3 position);
    virtual void AnimateCustomChunk(Target target, Sprite itemSprite, Engine::Vec3 position, Engine::Callback<void(int)> onComplete = {},
                                    int chunkSize = 1);

protected:
    void OnShow() override;
    void SpawnAdditionChunk(const Gain& gain, int chunkSize, LandedCallback onLanded) override;
    // Called when a chunk of a gain arrives. A gain without a start position arrives as one chunk.
    virtual void UpdateCurrency(int /*chunkSize*/, Currency /*currency*/) {}
    virtual void UpdateItems(int /*chunkSize*/, Sprite /*itemSprite*/) {}

private:
    struct AnimationGroup;
    // If the gain has no currency, the chunk shows `itemSprite` and is three times as large as the chunk of a currency.
    void SpawnChunk(const Gain& gain, int chunkSize, Sprite itemSprite, bool useUnscaledTime, LandedCallback onLanded);
    Engine::TweenSequence CreateFallAnimation(const CurrencyChunk& chunk) const;
    void SetAndAnimateRotation(Engine::Transform& chunk, bool useUnscaledTime) const;
    void SpawnSubtractionChunk(int amount, Target target, Currency currency, CurrencyPromise promise);

    int AdditionPoolSize = 15, SubtractionPoolSize = 5;
    bool RandomStartRotation = false, AnimateRotation = false;
    DataStructures::MinMax::MinMaxPair StartRotation{-180, 180}, EndRotation;  // degrees
    float SubtractionAppearTime = 0.3f, SubtractionStopDistance = -2, SubtractionStopTime = 0.5f;
};

class GlobalMultiCurrencyChunksManager : public MultiCurrencyChunksManager {  // animates the currencies of the player's global wallet
public:
    static void Describe(Engine::TypeBuilder<GlobalMultiCurrencyChunksManager>& type) { type.Base<MultiCurrencyChunksManager>(); }

protected:
    void UpdateCurrency(int chunkSize, Currency currency) override;
};

}  // namespace Orvik::CurrencyFlyIn
