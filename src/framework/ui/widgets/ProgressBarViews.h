#pragma once
#include <cstdint>

#include "engine/core/MathTypes.h"
#include "engine/scene/Component.h"

namespace Engine {
class Image;
}

// Views of progress bars. References that are not set are skipped; a missing fill reads as 0.
namespace Orvik::CustomUI::Progress {
class AnchoredProgressBarFill;

class BasicProgressBarView : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<BasicProgressBarView>& type);
    void SetFill(float fill);
    void SetFillColor(Engine::Color color);
    Engine::Ref<Engine::Image> FillImage;  // must be of ImageKind::Filled
};

// A bar with two fills. While it rises, the delta fill marks the new value and the main fill grows into it; while it falls, the main fill
// stands at the new value and the delta fill shrinks onto it.
class ABaseDeltaProgressBarView : public Engine::Component {
public:
    enum class BarMode : std::int32_t { Increasing = 0, Decreasing = 1 };
    static void Describe(Engine::TypeBuilder<ABaseDeltaProgressBarView>& type);

    void Setup(float targetFill, float currentFill);
    void SetDeltaProgress(float deltaProgress);  // moves the main fill of a rising bar, the delta fill of a falling bar

    virtual void SetMainFill(float fill) = 0;
    virtual float GetMainFill() const = 0;
    virtual void SetMainFillColor(Engine::Color color) = 0;
    virtual void SetDeltaFill(float fill) = 0;
    virtual float GetDeltaFill() const = 0;
    virtual void SetDeltaFillColor(Engine::Color color) = 0;

private:
    float _targetFill = 0;
    BarMode _currentMode = BarMode::Increasing;
};

class DeltaProgressBarView : public ABaseDeltaProgressBarView {
public:
    static void Describe(Engine::TypeBuilder<DeltaProgressBarView>& type);
    void SetMainFill(float fill) override;
    float GetMainFill() const override;
    void SetMainFillColor(Engine::Color color) override;
    void SetDeltaFill(float fill) override;
    float GetDeltaFill() const override;
    void SetDeltaFillColor(Engine::Color color) override;
    Engine::Ref<Engine::Image> MainFillImage, DeltaFillImage;
};

// For sliced images: resizes their rectangles instead of setting their fill amount.
class DeltaProgressBarViewSliced : public ABaseDeltaProgressBarView {
public:
    static void Describe(Engine::TypeBuilder<DeltaProgressBarViewSliced>& type);
    void SetMainFill(float fill) override;
    float GetMainFill() const override;
    void SetMainFillColor(Engine::Color color) override;
    void SetDeltaFill(float fill) override;
    float GetDeltaFill() const override;
    void SetDeltaFillColor(Engine::Color color) override;
    Engine::Ref<AnchoredProgressBarFill> MainFill, DeltaFill;
    Engine::Ref<Engine::Image> MainFillImage, DeltaFillImage;
};

}  // namespace Orvik::CustomUI::Progress
