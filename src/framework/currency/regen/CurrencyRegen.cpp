#include "framework/currency/regen/CurrencyRegen.h"

#include <cmath>

#include "engine/core/Log.h"
#include "framework/data/DateTimeHelper.h"
#include "framework/sequencing/timers/TimerManager.h"

using namespace Engine;
using Orvik::Utils::Helpers::DateTimeHelper;

namespace Orvik::CurrencySystem::Regen {
namespace {

double SecondsBetween(DateTime from, DateTime to) { return static_cast<double>((to - from).Ticks) / Timer::TicksPerSecond; }

}  // namespace

void CurrencyDefinitionRegenInt::Describe(TypeBuilder<CurrencyDefinitionRegenInt>& type) {
    type.Base<CurrencyDefinitionInt>()
        .Field<&CurrencyDefinitionRegenInt::regenMax>("regenMax")
        .Field<&CurrencyDefinitionRegenInt::regenPerDay>("regenPerDay");
}
bool CurrencyDefinitionRegenInt::CanInitializeFrom(const Pockets::ACurrencyPocketSO& currencyPocketSO) const {
    return dynamic_cast<const CurrencyPocketRegenIntSO*>(&currencyPocketSO);
}
std::unique_ptr<Pockets::ACurrencyPocket> CurrencyDefinitionRegenInt::InitCurrencyPocket(
    std::shared_ptr<Pockets::ACurrencyPocketSO> currencyPocketSO, SaveObject saveObject) {
    auto savedBalance = std::dynamic_pointer_cast<CurrencyPocketRegenIntSO>(std::move(currencyPocketSO));
    if (!savedBalance) return nullptr;
    return std::make_unique<CurrencyPocketRegenInt>(this, std::move(savedBalance), saveObject);
}
std::unique_ptr<Pockets::ACurrencyPocket> CurrencyDefinitionRegenInt::CreateNewCurrencyPocket(SaveObject saveObject) {
    auto balance = std::make_shared<CurrencyPocketRegenIntSO>();
    balance->CurrencyID = UniqueID;
    balance->Value = InitialAmount;
    balance->InitialDeposit = InitialAmount;
    return InitCurrencyPocket(std::move(balance), saveObject);
}

void CurrencyPocketRegenIntSO::Describe(TypeBuilder<CurrencyPocketRegenIntSO>& type) {
    type.Base<CurrencyPocketSO<int>>()
        .JsonName("_CRInt")
        .Json<&CurrencyPocketRegenIntSO::InitialDeposit>("i")
        .Json<&CurrencyPocketRegenIntSO::NextRegenTime>("r");
}

CurrencyPocketRegenInt::CurrencyPocketRegenInt(Ref<CurrencyDefinitionRegenInt> definition,
                                               std::shared_ptr<CurrencyPocketRegenIntSO> pocketIntSO, Ref<SaveObject> saveObject)
    : CurrencyPocket(definition, pocketIntSO, saveObject), _regenDefinition(definition), _regenPocketSO(std::move(pocketIntSO)) {
    Core::AGame::WhenService<Global::ICurrencyManager>().Then({this, &CurrencyPocketRegenInt::RegisterCurrency});
}
void CurrencyPocketRegenInt::RegisterCurrency(Ref<Global::ICurrencyManager> manager) {
    auto* regenManager = dynamic_cast<CurrencyManagerRegen*>(manager.Get());
    if (regenManager)
        regenManager->RegisterCurrency(*this);
    else  // log instead of throwing, because the player can still use the balance
        Log::Error("The currency '" + CurrencyIDOf(Definition()) + "' does not regenerate, because the game has no CurrencyManagerRegen");
}
DateTime CurrencyPocketRegenInt::GetCurrentDateTime() {
    const auto* timers = Core::AGame::Service<Timer::ITimerManager>();
    return timers ? timers->GetCurrentLocalDateTime() : DateTime::Now();
}

std::optional<DateTime> CurrencyPocketRegenInt::NextRegenTime() const {
    if (_regenPocketSO->NextRegenTime == 0) return {};
    return DateTimeHelper::FromEpochTime(_regenPocketSO->NextRegenTime);
}
void CurrencyPocketRegenInt::SetNextRegenTime(std::optional<DateTime> time) {
    _regenPocketSO->NextRegenTime = time ? DateTimeHelper::ToEpochTime(*time) : 0;
}
CurrencyPocketRegenInt::ChangeEntry CurrencyPocketRegenInt::DispatchChange(int changeDelta) {
    UpdateRegenTime();
    return CurrencyPocket::DispatchChange(changeDelta);
}

void CurrencyPocketRegenInt::UpdateRegenTime() {
    // If the balance is full or regeneration is turned off, no unit will follow, so clear the time of the next unit.
    const bool isFull = Value() >= _regenDefinition->GetRegenMax();
    const bool isRegenerationOn = _regenDefinition->GetRegenPerDay() >= 1;
    if (isFull || !isRegenerationOn) {
        SetNextRegenTime({});
        return;
    }

    const DateTime now = GetCurrentDateTime();
    const std::optional<DateTime> previousTime = NextRegenTime();
    const bool isAlreadyWaiting = previousTime && *previousTime > now;
    if (!isAlreadyWaiting) ScheduleNextUnit(previousTime, now);
}
void CurrencyPocketRegenInt::ScheduleNextUnit(std::optional<DateTime> previousTime, DateTime now) {
    const double interval = _regenDefinition->RegenIntervalSeconds();
    const double elapsedInCurrentInterval = previousTime ? std::fmod(SecondsBetween(*previousTime, now), interval) : 0;

    // This is the end of the following interval, which is too late. The next call of TryRegenerate() limits the wait to one interval.
    const double secondsToWait = 2 * interval - elapsedInCurrentInterval;
    SetNextRegenTime(now + DateTimeHelper::FromSeconds(secondsToWait));
}
bool CurrencyPocketRegenInt::TryRegenerate() {
    const std::optional<DateTime> plannedTime = NextRegenTime();
    if (!plannedTime) return false;

    const bool isFull = Value() >= _regenDefinition->GetRegenMax();
    if (isFull) {
        UpdateRegenTime();  // clears the time, because the balance cannot grow
        return false;
    }
    const bool isRegenerationOn = _regenDefinition->GetRegenPerDay() >= 1;
    if (!isRegenerationOn) return false;

    const DateTime now = GetCurrentDateTime();
    const DateTime nextRegenTime = LimitWaitingTime(*plannedTime, now);
    if (nextRegenTime > now) return false;

    AddRegeneratedUnits(nextRegenTime, now);
    return true;
}

// Limits the wait for the next unit to one interval, and returns the time of this unit. Without the limit, a player who has set back the
// clock of the device by a day would wait for a day.
DateTime CurrencyPocketRegenInt::LimitWaitingTime(DateTime plannedTime, DateTime now) {
    const DateTime latestTime = now + DateTimeHelper::FromSeconds(_regenDefinition->RegenIntervalSeconds());
    if (plannedTime <= latestTime) return plannedTime;
    SetNextRegenTime(latestTime);
    return latestTime;
}

void CurrencyPocketRegenInt::AddRegeneratedUnits(DateTime firstUnitTime, DateTime now) {
    // Add one unit for `firstUnitTime`, and one for each whole interval since then.
    const auto elapsedSeconds = static_cast<float>(SecondsBetween(firstUnitTime, now));
    const auto intervalSeconds = static_cast<float>(_regenDefinition->RegenIntervalSeconds());
    const float newUnits = 1 + std::floor(elapsedSeconds / intervalSeconds);
    const double newBalance = std::min(static_cast<double>(Value()) + newUnits, static_cast<double>(_regenDefinition->GetRegenMax()));
    Set(static_cast<int>(newBalance)).ApplyToDisplayValue();
}

bool CurrencyPocketRegenInt::CopyBalanceFrom(const Pockets::ACurrencyPocketSO& other) {
    if (!CurrencyPocket::CopyBalanceFrom(other)) return false;
    UpdateRegenTime();
    return true;
}

void CurrencyPocketRegenInt::OverrideInitialDeposit(int newInitialDeposit) {
    const int oldInitialDeposit = _regenPocketSO->InitialDeposit;
    _regenPocketSO->InitialDeposit = newInitialDeposit;
    if (oldInitialDeposit == 0 || oldInitialDeposit == newInitialDeposit) return;
    const int newValue = Orvik::Utils::Operator::Add(Value(), newInitialDeposit - oldInitialDeposit);
    Set(std::max(newValue, 0)).ApplyToDisplayValue();
}

Routine CurrencyManagerRegen::RegenRoutine() {
    constexpr double checkInterval = 0.2;
    while (true) {
        // Not a range-based loop: listeners of a balance may add pockets to the list.
        for (std::size_t i = 0; i < _regeneratingCurrencies.size(); ++i)
            if (_regeneratingCurrencies[i]) _regeneratingCurrencies[i]->TryRegenerate();
        co_await Seconds(checkInterval);
    }
}

}  // namespace Orvik::CurrencySystem::Regen
