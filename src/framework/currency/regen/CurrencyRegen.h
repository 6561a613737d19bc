#pragma once
#include "engine/core/DateTime.h"
#include "engine/core/Routine.h"
#include "framework/currency/manager/CurrencyManager.h"

// Currencies that regenerate up to a maximum, with a given number of units per day, also while the game is closed. They need a
// CurrencyManagerRegen instead of a CurrencyManager. CurrencyRegenDisplays.h contains their displays.
namespace Orvik::CurrencySystem::Regen {
class CurrencyManagerRegen;

class CurrencyDefinitionRegenInt : public Definitions::CurrencyDefinitionInt {
public:
    static void Describe(Engine::TypeBuilder<CurrencyDefinitionRegenInt>& type);
    virtual int GetRegenMax() const { return regenMax; }
    virtual int GetRegenPerDay() const { return regenPerDay; }
    double RegenIntervalSeconds() const { return GetRegenPerDay() == 0 ? 0 : 86400.0 / GetRegenPerDay(); }

    bool CanInitializeFrom(const Pockets::ACurrencyPocketSO& currencyPocketSO) const override;
    std::unique_ptr<Pockets::ACurrencyPocket> InitCurrencyPocket(std::shared_ptr<Pockets::ACurrencyPocketSO> currencyPocketSO,
                                                                 SaveObject saveObject) override;
    std::unique_ptr<Pockets::ACurrencyPocket> CreateNewCurrencyPocket(SaveObject saveObject) override;

private:
    int regenMax = 0, regenPerDay = 0;
};

class CurrencyPocketRegenIntSO : public Pockets::CurrencyPocketIntSO {
public:
    static void Describe(Engine::TypeBuilder<CurrencyPocketRegenIntSO>& type);
    int InitialDeposit = 0;
    std::int64_t NextRegenTime = 0;  // milliseconds since 1970 on the local clock; 0 while nothing regenerates
};

class ICurrencyPocketRegen {
public:
    virtual ~ICurrencyPocketRegen() = default;
    virtual bool TryRegenerate() = 0;  // returns true if the balance has grown
};

// Regeneration starts when the balance changes; the first unit comes one interval later. A new pocket does not regenerate until then.
class CurrencyPocketRegenInt : public Pockets::CurrencyPocketInt, public virtual ICurrencyPocketRegen {
public:
    CurrencyPocketRegenInt(Engine::Ref<CurrencyDefinitionRegenInt> definition, std::shared_ptr<CurrencyPocketRegenIntSO> pocketIntSO,
                           Engine::Ref<SaveObject> saveObject);
    std::optional<Engine::DateTime> NextRegenTime() const;
    bool TryRegenerate() override;
    bool CopyBalanceFrom(const Pockets::ACurrencyPocketSO& other) override;  // also starts to regenerate
    void OverrideInitialDeposit(int newInitialDeposit);                      // adds the difference to the balance
    static Engine::DateTime GetCurrentDateTime();                            // the local time of the timers

protected:
    ChangeEntry DispatchChange(int changeDelta) override;

private:
    void RegisterCurrency(Engine::Ref<Global::ICurrencyManager> manager);
    void SetNextRegenTime(std::optional<Engine::DateTime> time);
    void UpdateRegenTime();

    Engine::Ref<CurrencyDefinitionRegenInt> _regenDefinition;
    std::shared_ptr<CurrencyPocketRegenIntSO> _regenPocketSO;
};

class CurrencyManagerRegen : public Global::CurrencyManager {
public:
    static void Describe(Engine::TypeBuilder<CurrencyManagerRegen>& type) { type.Base<CurrencyManager>(); }
    void RegisterCurrency(ICurrencyPocketRegen& currency) { _regeneratingCurrencies.push_back(&currency); }

protected:
    void OnStart() override { StartRoutine(RegenRoutine()); }

private:
    Engine::Routine RegenRoutine();
    std::vector<Engine::Ref<ICurrencyPocketRegen>> _regeneratingCurrencies;
};

}  // namespace Orvik::CurrencySystem::Regen
