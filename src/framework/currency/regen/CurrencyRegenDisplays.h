#pragma once
#include "engine/core/DateTime.h"
#include "engine/core/Routine.h"
#include "framework/currency/view/CurrencyController.h"
#include "framework/currency/view/CurrencyDisplay.h"

namespace Orvik::CurrencySystem::Regen {

class CurrencyDisplayRegen : public View::CurrencyDisplay {  // "3/5" for a currency that regenerates
public:
    static void Describe(Engine::TypeBuilder<CurrencyDisplayRegen>& type) { type.Base<CurrencyDisplay>(); }

protected:
    void SetValueText(const std::string& text) override;
};

class CurrencyRegenTimeDisplay : public Orvik::View::AViewBehaviour {  // "05:03" until the next unit of the controller's currency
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
    std::optional<Engine::TimeSpan> RemainingTime() const;  // nullopt if nothing regenerates
    void SetText(const std::string& text);

    Engine::Ref<View::ACurrencyController> _targetCurrencyController;
    Engine::Ref<Engine::RichTextLabel> _timeToNextRegenTick;
    Engine::RoutineHandle _tickRoutine;
};

}  // namespace Orvik::CurrencySystem::Regen
