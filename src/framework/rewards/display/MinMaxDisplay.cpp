#include "framework/rewards/display/MinMaxDisplay.h"

#include "engine/core/Text.h"
#include "engine/scene/SceneObject.h"
#include "framework/currency/definitions/CurrencyAmount.h"

using namespace Engine;

namespace Orvik::Rewards::Displays {

template <class T> void MinMaxDisplay<T>::Describe(TypeBuilder<MinMaxDisplay>& type) {
    type.template Name<T>("Orvik.Rewards.Displays.MinMaxDisplay")
        .template Field<&MinMaxDisplay::_firstText>("_firstText")
        .template Field<&MinMaxDisplay::_firstFormat>("_firstFormat")
        .template Field<&MinMaxDisplay::_secondText>("_secondText")
        .template Field<&MinMaxDisplay::_secondFormat>("_secondFormat")
        .template Field<&MinMaxDisplay::_exactAmountText>("_exactAmountText")
        .template Field<&MinMaxDisplay::_exactAmountFormat>("_exactAmountFormat")
        .template Field<&MinMaxDisplay::_useThousandsSeparator>("_useThousandsSeparator")
        .template Field<&MinMaxDisplay::_hideWhenAmountIsOne>("_hideWhenAmountIsOne")
        .template Field<&MinMaxDisplay::_displayToggle>("_displayToggle")
        .template Field<&MinMaxDisplay::_exactAmountToggle>("_exactAmountToggle")
        .template Field<&MinMaxDisplay::_term2>("_term2")
        .template Field<&MinMaxDisplay::_term3>("_term3")
        .template Field<&MinMaxDisplay::_term4>("_term4");
}
template <class T> void MinMaxDisplay<T>::SetVisibility(bool visible) {
    if (_displayToggle) _displayToggle->SetState(visible);
}
template <class T> void MinMaxDisplay<T>::UpdateDisplay(T min, T max) {
    if (min == max) {
        UpdateDisplay(min);
        return;
    }
    SetVisibility(true);
    if (_exactAmountToggle) _exactAmountToggle->SetState(false);
    UpdateFirstAndSecondText(min, max);
}
template <class T> void MinMaxDisplay<T>::UpdateDisplay(T value) {
    const bool isHidden = value == T(1) && _hideWhenAmountIsOne;
    SetVisibility(!isHidden);
    if (isHidden) return;

    if (_exactAmountToggle) _exactAmountToggle->SetState(true);
    if (_exactAmountText)
        UpdateLabel(_exactAmountText, _exactAmountFormat, value, value);
    else
        UpdateFirstAndSecondText(value, value);
}
template <class T> void MinMaxDisplay<T>::UpdateFirstAndSecondText(T min, T max) {
    UpdateLabel(_firstText, _firstFormat, min, max);
    UpdateLabel(_secondText, _secondFormat, min, max);
}
template <class T> void MinMaxDisplay<T>::UpdateLabel(const Label& label, const std::string& format, T min, T max) const {
    if (!label) return;
    const auto formatNumber = [&](T value) { return CurrencySystem::GenericCurrencyUtility::FormatNumber(value, _useThousandsSeparator); };
    const auto translate = [](const LocalizedString& term) { return term.HasValue() ? term.ToText() : std::string(); };
    label->GetSceneObject().SetActive(true);
    label->SetText(Text::Format(format, {formatNumber(min), formatNumber(max), translate(_term2), translate(_term3), translate(_term4)}));
}
template class MinMaxDisplay<float>;
template class MinMaxDisplay<double>;

}  // namespace Orvik::Rewards::Displays
