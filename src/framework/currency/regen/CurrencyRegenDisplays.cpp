#include "framework/currency/regen/CurrencyRegenDisplays.h"

#include "framework/currency/regen/CurrencyRegen.h"
#include "framework/data/NumberText.h"
#include "framework/sequencing/timers/TimerManager.h"

using namespace Engine;

namespace Orvik::CurrencySystem::Regen {

void CurrencyDisplayRegen::SetValueText(const std::string& text) {
    const auto* currency = Cast<CurrencyDefinitionRegenInt>(CurrencyDefinition().Get());
    if (!currency) {
        CurrencyDisplay::SetValueText(text);
        return;
    }
    const std::string balanceText = Prefix() + CurrentAmount().GetFormattedValue(UseThousandsSeparator()) + Suffix();
    const std::string maxText = Prefix() + std::to_string(currency->GetRegenMax()) + Suffix();
    SetLabelText(balanceText + "/" + maxText);
}

void CurrencyRegenTimeDisplay::Describe(TypeBuilder<CurrencyRegenTimeDisplay>& type) {
    type.Base<AViewBehaviour>()
        .Field<&CurrencyRegenTimeDisplay::_targetCurrencyController>("_targetCurrencyController")
        .Field<&CurrencyRegenTimeDisplay::_timeToNextRegenTick>("_timeToNextRegenTick");
}
void CurrencyRegenTimeDisplay::OnShow() {
    AViewBehaviour::OnShow();
    if (!_targetCurrencyController) return;
    StartIfTargetIsRegenCurrency();
    _targetCurrencyController->OnCurrencyDefinitionChange.Add({this, &CurrencyRegenTimeDisplay::OnCurrencyDefinitionChange});
}
void CurrencyRegenTimeDisplay::OnHide() {
    AViewBehaviour::OnHide();
    DisableDisplay();
    if (_targetCurrencyController)
        _targetCurrencyController->OnCurrencyDefinitionChange.Remove({this, &CurrencyRegenTimeDisplay::OnCurrencyDefinitionChange});
}
void CurrencyRegenTimeDisplay::StartIfTargetIsRegenCurrency() {
    DisableDisplay();
    const bool isRegenCurrency = Cast<CurrencyDefinitionRegenInt>(_targetCurrencyController->CurrencyDefinition().Get()) != nullptr;
    if (isRegenCurrency) _tickRoutine = StartRoutine(Tick());
}
void CurrencyRegenTimeDisplay::DisableDisplay() {
    _tickRoutine.Stop();
    SetText("");
}
void CurrencyRegenTimeDisplay::SetText(const std::string& text) {
    if (_timeToNextRegenTick) _timeToNextRegenTick->SetText(text);
}

static std::string FormatMinutesAndSeconds(TimeSpan time) {
    const auto formatTwoDigits = [](std::int64_t number) {
        return Orvik::Utils::StringHelper::AddLeadingChars(std::to_string(number), '0', 2);
    };
    const std::int64_t seconds = time.Ticks / Timer::TicksPerSecond, minutes = seconds / 60;
    return formatTwoDigits(minutes % 60) + ":" + formatTwoDigits(seconds % 60);
}
// Updates the text every second. The coroutine ends when the balance no longer regenerates. It is started again when the view is shown or
// its currency changes.
Routine CurrencyRegenTimeDisplay::Tick() {
    while (const std::optional<TimeSpan> remainingTime = RemainingTime()) {
        const bool isOverdue = remainingTime->Ticks < 0;
        SetText(isOverdue ? "" : FormatMinutesAndSeconds(*remainingTime));
        co_await Seconds(1);
    }
    SetText("");
}
std::optional<TimeSpan> CurrencyRegenTimeDisplay::RemainingTime() const {
    const CurrencyPocketRegenInt* pocket = FindRegeneratingPocket();
    const std::optional<DateTime> nextRegenTime = pocket ? pocket->NextRegenTime() : std::nullopt;
    if (!nextRegenTime) return std::nullopt;
    return *nextRegenTime - CurrencyPocketRegenInt::GetCurrentDateTime();
}
const CurrencyPocketRegenInt* CurrencyRegenTimeDisplay::FindRegeneratingPocket() const {
    auto* manager = Core::AGame::Service<Global::ICurrencyManager>();
    if (!manager || !_targetCurrencyController) return nullptr;
    const auto currency = _targetCurrencyController->CurrencyDefinition();
    if (!currency) return nullptr;
    return dynamic_cast<const CurrencyPocketRegenInt*>(manager->GetCurrencyPocket(currency));
}

}  // namespace Orvik::CurrencySystem::Regen
