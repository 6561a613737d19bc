#pragma once
#include "engine/text/Label.h"
#include "engine/text/Localization.h"
#include "framework/ui/states/ToggleableBehaviour.h"

namespace Orvik::Rewards::Displays {

// Shows either a single amount or a range of amounts. In the format strings, {0} is the minimum, {1} the maximum, and {2} to {4} are the
// translations of _term2 to _term4. Labels and toggles may be null.
template <class T> class MinMaxDisplay {
public:
    static void Describe(Engine::TypeBuilder<MinMaxDisplay>& type);
    void SetVisibility(bool visible);
    void UpdateDisplay(T min, T max);
    void UpdateDisplay(T value);

private:
    using Label = Engine::Ref<Engine::RichTextLabel>;
    using Toggle = Engine::Ref<StateControls::Toggle::AToggleableBehaviour>;
    void UpdateFirstAndSecondText(T min, T max);
    void UpdateLabel(const Label& label, const std::string& format, T min, T max) const;

    Label _firstText, _secondText, _exactAmountText;
    std::string _firstFormat = "{2} {0}", _secondFormat = "{3} {1}", _exactAmountFormat = "{0} x";
    bool _useThousandsSeparator = true, _hideWhenAmountIsOne = false;
    Toggle _displayToggle;      // off while the amount is hidden
    Toggle _exactAmountToggle;  // on for a single amount, off for a range of amounts
    Engine::LocalizedString _term2, _term3, _term4;
};
extern template class MinMaxDisplay<float>;
extern template class MinMaxDisplay<double>;
using FloatMinMaxDisplay = MinMaxDisplay<float>;
using DoubleMinMaxDisplay = MinMaxDisplay<double>;

}  // namespace Orvik::Rewards::Displays
