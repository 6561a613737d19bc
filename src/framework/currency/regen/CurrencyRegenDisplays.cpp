#include "framework/currency/regen/CurrencyRegenDisplays.h"

#include "framework/currency/regen/CurrencyRegen.h"
#include "framework/data/NumberText.h"
#include "framework/sequencing/timers/TimerManager.h"

using namespace Engine;

namespace Orvik::CurrencySystem::Regen {

void CurrencyDisplayRegen::SetValueText(const std::string& text) {
    const auto* currency = Cast<CurrencyDefinitionRegenInt>(CurrencyDefinition().Get());
    if (!currency) return CurrencyDisplay::SetValueText(text);
    SetLabelText(Prefix() + CurrentAmount().GetFormattedValue(UseThousandsSeparator()) + Suffix() + "/" + Prefix() +
                 std::to_string(currency->GetRegenMax()) + Suffix());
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
    if (Cast<CurrencyDefinitionRegenInt>(_targetCurrencyController->CurrencyDefinition().Get())) _tickRoutine = StartRoutine(Tick());
}
void CurrencyRegenTimeDisplay::DisableDisplay() {
    _tickRoutine.Stop();
    SetText("");
}
void CurrencyRegenTimeDisplay::SetText(const std::string& text) {
    if (_timeToNextRegenTick) _timeToNextRegenTick->SetText(text);
}

// Ends when nothing regenerates any more. Starts again when the view is shown or its currency changes.
Routine CurrencyRegenTimeDisplay::Tick() {
    while (const auto remaining = RemainingTime()) {
        const auto twoDigits = [](std::int64_t number) {
            return Orvik::Utils::StringHelper::AddLeadingChars(std::to_string(number), '0', 2);
        };
        const std::int64_t seconds = remaining->Ticks / Timer::TicksPerSecond;
        SetText(remaining->Ticks < 0 ? "" : twoDigits(seconds / 60 % 60) + ":" + twoDigits(seconds % 60));
        co_await Seconds(1);
    }
    SetText("");
}
std::optional<TimeSpan> CurrencyRegenTimeDisplay::RemainingTime() const {
    auto* manager = Core::AGame::Service<Global::ICurrencyManager>();
    if (!manager || !_targetCurrencyController || !_targetCurrencyController->CurrencyDefinition()) return {};
    auto* pocket = dynamic_cast<CurrencyPocketRegenInt*>(manager->GetCurrencyPocket(_targetCurrencyController->CurrencyDefinition()));
    const auto next = pocket ? pocket->NextRegenTime() : std::nullopt;
    return next ? std::optional(*next - CurrencyPocketRegenInt::GetCurrentDateTime()) : std::nullopt;
}

}  // namespace Orvik::CurrencySystem::Regen
