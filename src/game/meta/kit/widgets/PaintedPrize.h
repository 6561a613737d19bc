#pragma once
#include "visuals/animation/TimeAnimatorEngine.h"

namespace Orvik::Render {
class BasePaintAnim;
}

namespace Kelmar::UI {

// Plays the BasePaintAnim on the same object once, even while the game is paused.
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
