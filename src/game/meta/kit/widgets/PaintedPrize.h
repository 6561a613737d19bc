#pragma once
#include "visuals/animation/TimeAnimatorEngine.h"

namespace Orvik::Render {
class BasePaintAnim;
}

namespace Kelmar::UI {

// Paints the prize beside it in when it appears, in real time as the windows. The paint animation on its object knows the brush.
class PaintedPrize : public Brindle::Framework::TimeAnimatorEngine {
public:
    static void Describe(Engine::TypeBuilder<PaintedPrize>& type);
    PaintedPrize();

protected:
    float GetDeltaTime() const override;
    void UpdateProgress(float progressValue, bool turnOff) override;

private:
    Engine::Ref<Orvik::Render::BasePaintAnim> _paint;
};

}  // namespace Kelmar::UI
