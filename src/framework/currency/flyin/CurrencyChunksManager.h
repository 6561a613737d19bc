#pragma once
#include "framework/currency/flyin/AChunksManager.h"
#include "framework/currency/flyin/PocketFollower.h"

// Fly-in animations for a display of a single currency. For several currencies, see MultiCurrencyChunksManager.h.
namespace Orvik::CurrencyFlyIn {
using CurrencySystem::Definitions::ACurrencyDefinition;

class CurrencyChunksManager : public AChunksManager {
public:
    static void Describe(Engine::TypeBuilder<CurrencyChunksManager>& type);
    CurrencyChunksManager() : AChunksManager(false, -100, 1) {}

    // A gain flies in from `position`, or is added at once if there is no position. A loss falls from the target.
    virtual void OnCurrencyChanged(int newValue, int changeDelta, Position position, Engine::Ref<ACurrencyDefinition<int>> currency);
    virtual void OnCurrencyChanged(double newValue, double changeDelta, Position position,
                                   Engine::Ref<ACurrencyDefinition<double>> currency);  // truncates changeDelta to an int
    // The same, but the chunk of a loss also gets the skin of its currency.
    virtual void OnCurrencyChanged(int newValue, int changeDelta, Currency currency, Position position);

protected:
    void OnShow() override;
    void SpawnAdditionChunk(const Gain& gain, int size, LandedCallback onLanded) override;
    virtual void UpdateCurrency(int /*chunkSize*/) {}  // called when a chunk has landed; for a loss, with a negative amount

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

class GlobalCurrencyChunksManager : public AWalletChunksManager {  // for the player's global wallet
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

// Reports the changes to code that animates them itself. That code has to call AddToDisplayValue when its chunks land.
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
