#pragma once
#include "framework/currency/flyin/AChunksManager.h"
#include "framework/currency/flyin/PocketFollower.h"

// Fly-in animations for a display of a single currency. For several currencies, see MultiCurrencyChunksManager.h.
namespace Orvik::CurrencyFlyIn {
using CurrencySystem::Definitions::ACurrencyDefinition;
class CurrencyChunk;

class CurrencyChunksManager : public AChunksManager {
public:
    static void Describe(Engine::TypeBuilder<CurrencyChunksManager>& type);
    CurrencyChunksManager() : AChunksManager(/*useUnscaledTime=*/false, /*fallDistance=*/-100, /*fallDuration=*/1) {}

    // Animates a change of the balance. A gain flies from `position` to the target; if `position` is nullopt, the gain is added
    // immediately. A loss falls from the target. The overload for doubles animates `changeDelta` without its fraction.
    virtual void OnCurrencyChanged(int newValue, int changeDelta, OptionalPosition position,
                                   Engine::Ref<ACurrencyDefinition<int>> currency);
    virtual void OnCurrencyChanged(double newValue, double changeDelta, OptionalPosition position,
                                   Engine::Ref<ACurrencyDefinition<double>> currency);
    // Like the overloads above, but the falling chunk of a loss also shows the colours and sprites of the currency.
    virtual void OnCurrencyChanged(int newValue, int changeDelta, Currency currency, OptionalPosition position);

protected:
    void OnShow() override;
    void SpawnAdditionChunk(const Gain& gain, int chunkSize, LandedCallback onLanded) override;
    // Called to add an amount to the display value: for a gain, when a chunk lands, or immediately if no chunk can fly; for a loss (a
    // negative amount), immediately.
    virtual void UpdateCurrency(int /*chunkSize*/) {}

private:
    void ShowGain(int amount, OptionalPosition position, Currency currency);
    void SpawnSubtractionChunk(int amount, Currency currency);
    Engine::TweenSequence CreateFallAnimation(const CurrencyChunk& chunk) const;

    Engine::Ref<Engine::Transform> TweenTarget;
    int PoolSize = 5;
};

class AWalletChunksManager : public PocketFollower<CurrencyChunksManager> {
public:
    static void Describe(Engine::TypeBuilder<AWalletChunksManager>& type) { type.Base<PocketFollower>(); }
    void LinkCurrencyPocket(Pockets::ACurrencyPocket* pocket) override;

protected:
    void OnCurrencyAnimatedValueChange(Pockets::CurrencyPocket<int>&, const Pockets::CurrencyAnimatedChange<int>& change) override;
    void OnCurrencyAnimatedValueChange(Pockets::CurrencyPocket<double>&, const Pockets::CurrencyAnimatedChange<double>& change) override;
    void UpdateCurrency(int chunkSize) override { AddToDisplayValue(chunkSize); }
};

class GlobalCurrencyChunksManager : public AWalletChunksManager {  // animates a currency of the player's global wallet
public:
    static void Describe(Engine::TypeBuilder<GlobalCurrencyChunksManager>& type) { type.Base<AWalletChunksManager>(); }
    void SetCurrencyDefinition(Currency definition) override;

protected:
    void OnShow() override;
    void OnHide() override;

private:
    void LinkGlobalPocket();
};

class WalletChunksManager : public WalletFollower<AWalletChunksManager> {
public:
    static void Describe(Engine::TypeBuilder<WalletChunksManager>& type) { type.Base<WalletFollower>(); }
};

// For a game that animates the changes of a balance itself. OnCurrencyChanged reports the animated changes. The game has to call
// AddToDisplayValue() to show the new amount.
class AWalletChunksWrapper : public PocketFollower<View::AViewBehaviour> {
public:
    static void Describe(Engine::TypeBuilder<AWalletChunksWrapper>& type) { type.Base<PocketFollower>(); }
    Engine::CallbackList<int, std::optional<Engine::Vec3>, Currency> OnCurrencyChanged;  // amount, start position, currency

protected:
    void OnCurrencyAnimatedValueChange(Pockets::CurrencyPocket<int>&, const Pockets::CurrencyAnimatedChange<int>& change) override;
    void OnCurrencyAnimatedValueChange(Pockets::CurrencyPocket<double>&, const Pockets::CurrencyAnimatedChange<double>& change) override;
};
class WalletChunksWrapper : public WalletFollower<AWalletChunksWrapper> {
public:
    static void Describe(Engine::TypeBuilder<WalletChunksWrapper>& type) { type.Base<WalletFollower>(); }
};

}  // namespace Orvik::CurrencyFlyIn
