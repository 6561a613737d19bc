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
    auto typed = std::dynamic_pointer_cast<CurrencyPocketRegenIntSO>(std::move(currencyPocketSO));
    return typed ? std::make_unique<CurrencyPocketRegenInt>(this, std::move(typed), saveObject) : nullptr;
}
std::unique_ptr<Pockets::ACurrencyPocket> CurrencyDefinitionRegenInt::CreateNewCurrencyPocket(SaveObject saveObject) {
    auto record = std::make_shared<CurrencyPocketRegenIntSO>();
    record->CurrencyID = UniqueID;
    record->Value = record->InitialDeposit = InitialAmount;
    return InitCurrencyPocket(std::move(record), saveObject);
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
    if (auto* regenerating = dynamic_cast<CurrencyManagerRegen*>(manager.Get()))
        regenerating->RegisterCurrency(*this);
    else  // no exception, because the constructor may call this function
        Log::Error("'" + CurrencyIDOf(Definition()) + "' never regenerates: that needs a CurrencyManagerRegen");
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

// The next unit is planned up to two intervals ahead. The next call of TryRegenerate() reduces that to one interval.
void CurrencyPocketRegenInt::UpdateRegenTime() {
    if (Value() >= _regenDefinition->GetRegenMax() || _regenDefinition->GetRegenPerDay() < 1) return SetNextRegenTime({});
    const DateTime now = GetCurrentDateTime();
    const std::optional<DateTime> next = NextRegenTime();
    if (next && *next > now) return;
    const double interval = _regenDefinition->RegenIntervalSeconds();
    const double elapsed = next ? std::fmod(SecondsBetween(*next, now), interval) : 0;
    SetNextRegenTime(now + DateTimeHelper::FromSeconds(2 * interval - elapsed));
}
bool CurrencyPocketRegenInt::TryRegenerate() {
    std::optional<DateTime> next = NextRegenTime();
    if (!next) return false;
    const int max = _regenDefinition->GetRegenMax();
    if (Value() >= max) {
        UpdateRegenTime();
        return false;
    }
    if (_regenDefinition->GetRegenPerDay() < 1) return false;
    const DateTime now = GetCurrentDateTime();
    const double interval = _regenDefinition->RegenIntervalSeconds();
    const DateTime latest = now + DateTimeHelper::FromSeconds(interval);
    if (*next > latest) {
        next = latest;
        SetNextRegenTime(next);
    }
    if (*next > now) return false;
    const float units = std::floor(static_cast<float>(SecondsBetween(*next, now)) / static_cast<float>(interval)) + 1;
    const double newValue = std::min(static_cast<double>(Value()) + units, static_cast<double>(max));
    Set(static_cast<int>(newValue)).ApplyToDisplayValue();
    return true;
}

bool CurrencyPocketRegenInt::CopyBalanceFrom(const Pockets::ACurrencyPocketSO& other) {
    if (!CurrencyPocket::CopyBalanceFrom(other)) return false;
    UpdateRegenTime();
    return true;
}

void CurrencyPocketRegenInt::OverrideInitialDeposit(int newInitialDeposit) {
    const int old = std::exchange(_regenPocketSO->InitialDeposit, newInitialDeposit);
    if (old == 0 || old == newInitialDeposit) return;
    Set(std::max(Orvik::Utils::Operator::Add(Value(), newInitialDeposit - old), 0)).ApplyToDisplayValue();
}

Routine CurrencyManagerRegen::RegenRoutine() {
    for (;; co_await Seconds(0.2))
        for (std::size_t i = 0; i < _regeneratingCurrencies.size(); ++i)
            if (_regeneratingCurrencies[i]) _regeneratingCurrencies[i]->TryRegenerate();
}

}  // namespace Orvik::CurrencySystem::Regen
