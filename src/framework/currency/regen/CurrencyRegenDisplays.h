#pragma once
#include "engine/core/DateTime.h"
#include "engine/core/Routine.h"
#include "framework/currency/view/CurrencyController.h"
#include "framework/currency/view/CurrencyDisplay.h"

namespace Orvik::CurrencySystem::Regen {
class CurrencyPocketRegenInt;

// Shows the balance and the maximum of a regenerating currency, for example "3/5".
class CurrencyDisplayRegen : public View::CurrencyDisplay {
public:
    static void Describe(Engine::TypeBuilder<CurrencyDisplayRegen>& type) { type.Base<CurrencyDisplay>(); }

protected:
    void SetValueText(const std::string& text) override;
};

// Shows the minutes and seconds until the next unit of a regenerating currency, for example "05:03". Hours are not shown.
class CurrencyRegenTimeDisplay : public Orvik::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<CurrencyRegenTimeDisplay>& type);

protected:
    void OnShow() override;
    void OnHide() override;

private:
    void StartIfTargetIsRegenCurrency();
    void DisableDisplay();
    void OnCurrencyDefinitionChange(View::ACurrencyController&) { StartIfTargetIsRegenCurrency(); }
    Engine::Routine Tick();
    std::optional<Engine::TimeSpan> RemainingTime() const;         // nullopt if the balance does not regenerate
    const CurrencyPocketRegenInt* FindRegeneratingPocket() const;  // null if the currency does not regenerate
    void SetText(const std::string& text);

    Engine::Ref<View::ACurrencyController> _targetCurrencyController;
    Engine::Ref<Engine::RichTextLabel> _timeToNextRegenTick;
    Engine::RoutineHandle _tickRoutine;
};

}  // namespace Orvik::CurrencySystem::Regen
