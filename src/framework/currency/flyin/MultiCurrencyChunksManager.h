#pragma once
#include "engine/core/Promise.h"
#include "framework/currency/flyin/AChunksManager.h"
#include "framework/data/SerializableValues.h"

namespace Engine {
class Sprite;
}
namespace Orvik::CurrencyFlyIn {

// Flies any currency, item or picture to where the caller says; the display value follows chunk by chunk:
//
//     chunks.AnimateCurrency(25, bar, coins, chestPosition).Finally({this, &Shop::OnCoinsArrived});
//
// It serves requests also while it is hidden.
class MultiCurrencyChunksManager : public AChunksManager {
public:
    using Target = Engine::Ref<Engine::Transform>;
    using Sprite = Engine::Ref<Engine::Sprite>;
    using CurrencyPromise = Engine::Promise<Currency>;
    static void Describe(Engine::TypeBuilder<MultiCurrencyChunksManager>& type);
    MultiCurrencyChunksManager() : AChunksManager(true, -5, 0.3f) {}

    // A gain without a position arrives at once. A loss only falls from the target: its display value was changed by others.
    virtual CurrencyPromise AnimateCurrency(int diff, Target target, Currency currencyDefinition, Position position = {}, float delay = 0);
    virtual std::optional<CurrencyPromise> AnimateCurrencySpend(int diff, Target target, Currency currencyDefinition);  // none: no loss
    virtual Engine::Promise<> AnimateItems(Target target, Sprite itemSprite, Engine::Vec3 position);
    virtual void AnimateCustomChunk(Target target, Sprite itemSprite, Engine::Vec3 position, Engine::Callback<void(int)> onComplete = {},
                                    int chunkSize = 1);

protected:
    void OnShow() override;
    void SpawnAdditionChunk(const Gain& gain, int size, Landing land) override;
    virtual void UpdateCurrency(int /*chunkSize*/, Currency /*currencyDefinition*/) {}  // a part has arrived
    virtual void UpdateItems(int /*chunkSize*/, Sprite /*itemSprite*/) {}

private:
    struct AnimationGroup;
    void SpawnChunk(const Gain& gain, int size, Sprite itemSprite, bool unscaled, Landing land);  // without currency: the sprite, larger
    void Turn(Engine::Transform& chunk, bool unscaled) const;
    void SpawnSubtractionChunk(int chunkSize, Target target, Currency currencyDefinition, CurrencyPromise promise);

    int AdditionPoolSize = 15, SubtractionPoolSize = 5;
    bool RandomStartRotation = false, AnimateRotation = false;
    DataStructures::MinMax::MinMaxPair StartRotation{-180, 180}, EndRotation;  // degrees
    float SubtractionAppearTime = 0.3f, SubtractionStopDistance = -2, SubtractionStopTime = 0.5f;
};

class GlobalMultiCurrencyChunksManager : public MultiCurrencyChunksManager {  // for the player's own wallet
public:
    static void Describe(Engine::TypeBuilder<GlobalMultiCurrencyChunksManager>& type) { type.Base<MultiCurrencyChunksManager>(); }

protected:
    void UpdateCurrency(int chunkSize, Currency currencyDefinition) override;
};

}  // namespace Orvik::CurrencyFlyIn
