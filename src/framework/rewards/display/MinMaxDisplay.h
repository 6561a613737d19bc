#pragma once
#include "engine/text/Label.h"
#include "engine/text/Localization.h"
#include "framework/ui/states/ToggleableBehaviour.h"

namespace Orvik::Rewards::Displays {

// An amount or a range of amounts, a part of a display. Formats get the lower amount as {0}, the upper one as {1} and three words as
// {2} to {4}. What is not set is skipped.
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
    Toggle _displayToggle, _exactAmountToggle;  // whether there is anything to see; whether it is one amount
    Engine::LocalizedString _term2, _term3, _term4;
};
extern template class MinMaxDisplay<float>;
extern template class MinMaxDisplay<double>;
using FloatMinMaxDisplay = MinMaxDisplay<float>;
using DoubleMinMaxDisplay = MinMaxDisplay<double>;

}  // namespace Orvik::Rewards::Displays
