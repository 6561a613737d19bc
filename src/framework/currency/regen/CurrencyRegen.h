#pragma once
#include "engine/core/DateTime.h"
#include "engine/core/Routine.h"
#include "framework/currency/manager/CurrencyManager.h"

// The balance of a regenerating currency grows by a given number of units per day, up to a maximum, even while the game is closed.
// Regenerating currencies need a CurrencyManagerRegen instead of a CurrencyManager. CurrencyRegenDisplays.h contains displays for them.
namespace Orvik::CurrencySystem::Regen {
class CurrencyManagerRegen;

class CurrencyDefinitionRegenInt : public Definitions::CurrencyDefinitionInt {
public:
    static void Describe(Engine::TypeBuilder<CurrencyDefinitionRegenInt>& type);
    virtual int GetRegenMax() const { return regenMax; }
    virtual int GetRegenPerDay() const { return regenPerDay; }
    double RegenIntervalSeconds() const {
        constexpr double secondsPerDay = 24 * 60 * 60;
        return GetRegenPerDay() == 0 ? 0 : secondsPerDay / GetRegenPerDay();
    }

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
    std::int64_t NextRegenTime = 0;  // milliseconds since 1970 in local time; 0 means that the balance does not regenerate
};

class ICurrencyPocketRegen {
public:
    virtual ~ICurrencyPocketRegen() = default;
    virtual bool TryRegenerate() = 0;  // returns true if the balance has grown
};

// A new pocket does not regenerate until its balance changes for the first time, for example because the player spends something.
class CurrencyPocketRegenInt : public Pockets::CurrencyPocketInt, public virtual ICurrencyPocketRegen {
public:
    CurrencyPocketRegenInt(Engine::Ref<CurrencyDefinitionRegenInt> definition, std::shared_ptr<CurrencyPocketRegenIntSO> pocketIntSO,
                           Engine::Ref<SaveObject> saveObject);
    std::optional<Engine::DateTime> NextRegenTime() const;
    bool TryRegenerate() override;
    bool CopyBalanceFrom(const Pockets::ACurrencyPocketSO& other) override;  // also updates NextRegenTime()
    // Call this function if a new version of the game changes the initial balance of the currency. The player's balance changes by the
    // difference between the new and the old initial balance, but does not become negative. If the old initial balance is 0 or missing in
    // the save file, the player's balance stays the same.
    void OverrideInitialDeposit(int newInitialDeposit);
    static Engine::DateTime GetCurrentDateTime();  // local time, from the timer service if there is one

protected:
    ChangeEntry DispatchChange(int changeDelta) override;

private:
    void RegisterCurrency(Engine::Ref<Global::ICurrencyManager> manager);
    void SetNextRegenTime(std::optional<Engine::DateTime> time);
    void UpdateRegenTime();
    void ScheduleNextUnit(std::optional<Engine::DateTime> previousTime, Engine::DateTime now);
    Engine::DateTime LimitWaitingTime(Engine::DateTime plannedTime, Engine::DateTime now);
    void AddRegeneratedUnits(Engine::DateTime firstUnitTime, Engine::DateTime now);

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
