#pragma once
#include <array>

#include "engine/core/Type.h"
#include "engine/scene/Component.h"

namespace Orvik::CustomUI::Progress {

// Resizes its rectangle to the filled part of the parent rectangle, minus the paddings (in canvas units).
class AnchoredProgressBarFill : public Engine::Component {
public:
    enum class BarFillDirection { LeftToRight = 0, RightToLeft = 1, BottomToTop = 2, TopToBottom = 3 };
    friend std::array<Engine::EnumName, 4> EnumNames(BarFillDirection) {
        return {{{"LeftToRight", 0}, {"RightToLeft", 1}, {"BottomToTop", 2}, {"TopToBottom", 3}}};
    }
    static void Describe(Engine::TypeBuilder<AnchoredProgressBarFill>& type);

    float FillAmount() const { return _fillAmount; }
    void SetFillAmount(float amount);  // FillAmount() returns exactly this amount; the rectangle shows it clamped to 0..1
    void UpdateFill();

    float PaddingLeft = 0, PaddingTop = 0, PaddingRight = 0, PaddingBottom = 0;

private:
    BarFillDirection _fillDirection = BarFillDirection::LeftToRight;
    float _fillAmount = 0;
};

}  // namespace Orvik::CustomUI::Progress
