#pragma once
#include "engine/text/Label.h"
#include "engine/text/Localization.h"
#include "framework/ui/states/ToggleableBehaviour.h"

namespace Orvik::Rewards::Displays {

// Shows an amount or a range of amounts, as a field of a display. In the formats, {0} is the lower amount, {1} the upper one, and {2} to
// {4} are the translations of _term2 to _term4. All labels and toggles may be null.
template <class T> class MinMaxDisplay {
public:
    static void Describe(Engine::TypeBuilder<MinMaxDisplay>& type);
    void SetVisibility(bool visible);
    void UpdateDisplay(T min, T max);
    void UpdateDisplay(T value);

private:
    using Text = Engine::Ref<Engine::RichTextLabel>;
    using Toggle = Engine::Ref<StateControls::Toggle::AToggleableBehaviour>;
    void UpdateFirstAndSecondText(T min, T max);
    void Write(const Text& text, const std::string& format, T min, T max) const;

    Text _firstText, _secondText, _exactAmountText;
    std::string _firstFormat = "{2} {0}", _secondFormat = "{3} {1}", _exactAmountFormat = "{0} x";
    bool _useThousandsSeparator = true, _hideWhenAmountIsOne = false;
    Toggle _displayToggle;      // on while an amount is shown
    Toggle _exactAmountToggle;  // on for a single amount, off for a range
    Engine::LocalizedString _term2, _term3, _term4;
};
extern template class MinMaxDisplay<float>;
extern template class MinMaxDisplay<double>;
using FloatMinMaxDisplay = MinMaxDisplay<float>;
using DoubleMinMaxDisplay = MinMaxDisplay<double>;

}  // namespace Orvik::Rewards::Displays
