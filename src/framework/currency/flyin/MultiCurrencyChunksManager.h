#pragma once
#include "engine/core/Promise.h"
#include "framework/currency/flyin/AChunksManager.h"
#include "framework/data/SerializableValues.h"

namespace Engine {
class Sprite;
}
namespace Orvik::CurrencyFlyIn {

// Fly-in animations of any currency, item or sprite to a target that the caller chooses:
//
//     chunks.AnimateCurrency(25, bar, coins, chestPosition).Finally({this, &Shop::OnCoinsArrived});
//
// Also works while this view is hidden.
class MultiCurrencyChunksManager : public AChunksManager {
public:
    using Target = Engine::Ref<Engine::Transform>;
    using Sprite = Engine::Ref<Engine::Sprite>;
    using CurrencyPromise = Engine::Promise<Currency>;
    static void Describe(Engine::TypeBuilder<MultiCurrencyChunksManager>& type);
    MultiCurrencyChunksManager() : AChunksManager(true, -5, 0.3f) {}

    // A gain without a position is added at once. A loss falls from the target; its caller has to change the display value.
    virtual CurrencyPromise AnimateCurrency(int diff, Target target, Currency currencyDefinition, Position position = {}, float delay = 0);
    // Returns nullopt for a gain.
    virtual std::optional<CurrencyPromise> AnimateCurrencySpend(int diff, Target target, Currency currencyDefinition);
    virtual Engine::Promise<> AnimateItems(Target target, Sprite itemSprite, Engine::Vec3 position);
    virtual void AnimateCustomChunk(Target target, Sprite itemSprite, Engine::Vec3 position, Engine::Callback<void(int)> onComplete = {},
                                    int chunkSize = 1);

protected:
    void OnShow() override;
    void SpawnAdditionChunk(const Gain& gain, int size, LandedCallback onLanded) override;
    virtual void UpdateCurrency(int /*chunkSize*/, Currency /*currencyDefinition*/) {}  // called when a chunk has landed
    virtual void UpdateItems(int /*chunkSize*/, Sprite /*itemSprite*/) {}

private:
    struct AnimationGroup;
    // Shows `itemSprite`, three times as large, if the gain has no currency.
    void SpawnChunk(const Gain& gain, int size, Sprite itemSprite, bool unscaled, LandedCallback onLanded);
    void Rotate(Engine::Transform& chunk, bool unscaled) const;
    void SpawnSubtractionChunk(int chunkSize, Target target, Currency currencyDefinition, CurrencyPromise promise);

    int AdditionPoolSize = 15, SubtractionPoolSize = 5;
    bool RandomStartRotation = false, AnimateRotation = false;
    DataStructures::MinMax::MinMaxPair StartRotation{-180, 180}, EndRotation;  // degrees
    float SubtractionAppearTime = 0.3f, SubtractionStopDistance = -2, SubtractionStopTime = 0.5f;
};

class GlobalMultiCurrencyChunksManager : public MultiCurrencyChunksManager {  // for the player's global wallet
public:
    static void Describe(Engine::TypeBuilder<GlobalMultiCurrencyChunksManager>& type) { type.Base<MultiCurrencyChunksManager>(); }

protected:
    void UpdateCurrency(int chunkSize, Currency currencyDefinition) override;
};

}  // namespace Orvik::CurrencyFlyIn
