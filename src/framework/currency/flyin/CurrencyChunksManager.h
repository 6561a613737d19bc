#pragma once
#include "framework/currency/flyin/AChunksManager.h"
#include "framework/currency/flyin/PocketFollower.h"

// Fly-ins for a display that always shows one currency. For several, with their own bars, see MultiCurrencyChunksManager.h.
namespace Orvik::CurrencyFlyIn {
using CurrencySystem::Definitions::ACurrencyDefinition;

class CurrencyChunksManager : public AChunksManager {
public:
    static void Describe(Engine::TypeBuilder<CurrencyChunksManager>& type);
    CurrencyChunksManager() : AChunksManager(false, -100, 1) {}

    // A gain flies in from its position; without one it is shown at once. A loss falls from the target.
    virtual void OnCurrencyChanged(int newValue, int changeDelta, Position position, Engine::Ref<ACurrencyDefinition<int>> currency);
    virtual void OnCurrencyChanged(double newValue, double changeDelta, Position position,
                                   Engine::Ref<ACurrencyDefinition<double>> currency);                    // whole parts fly
    virtual void OnCurrencyChanged(int newValue, int changeDelta, Currency currency, Position position);  // a loss shows its currency, too

protected:
    void OnShow() override;
    void SpawnAdditionChunk(const Gain& gain, int size, Landing land) override;
    virtual void UpdateCurrency(int /*chunkSize*/) {}  // a part has arrived

private:
    void ShowGain(int amount, Position position, Currency currency);
    void SpawnSubtractionChunk(int chunkSize, Currency currency);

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

class GlobalCurrencyChunksManager : public AWalletChunksManager {  // of the player's own wallet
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

// Hands the changes to code that has an animation of its own and calls AddToDisplayValue as its parts arrive.
class AWalletChunksWrapper : public PocketFollower<View::AViewBehaviour> {
public:
    static void Describe(Engine::TypeBuilder<AWalletChunksWrapper>& type) { type.Base<PocketFollower>(); }
    Engine::CallbackList<int, std::optional<Engine::Vec3>, Currency> OnCurrencyChanged;  // how much, from where

protected:
    void OnCurrencyAnimatedValueChange(Pockets::CurrencyPocket<int>&, const Pockets::CurrencyAnimatedChange<int>& change) override;
    void OnCurrencyAnimatedValueChange(Pockets::CurrencyPocket<double>&, const Pockets::CurrencyAnimatedChange<double>& change) override;
};
class WalletChunksWrapper : public WalletFollower<AWalletChunksWrapper> {
public:
    static void Describe(Engine::TypeBuilder<WalletChunksWrapper>& type) { type.Base<WalletFollower>(); }
};

}  // namespace Orvik::CurrencyFlyIn
