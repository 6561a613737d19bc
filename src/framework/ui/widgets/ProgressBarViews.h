#pragma once
#include <cstdint>

#include "engine/core/MathTypes.h"
#include "engine/scene/Component.h"

namespace Engine {
class Image;
}

// Views of progress bars. All images and fills may be null.
namespace Orvik::CustomUI::Progress {
class AnchoredProgressBarFill;

class BasicProgressBarView : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<BasicProgressBarView>& type);
    void SetFill(float fill);
    void SetFillColor(Engine::Color color);
    Engine::Ref<Engine::Image> FillImage;  // must be of ImageKind::Filled
};

// A progress bar with two fills. When the progress increases, the delta fill shows the new progress immediately, and the main fill grows to
// the same length. When the progress decreases, the main fill shows the new progress immediately, and the delta fill shrinks.
class ABaseDeltaProgressBarView : public Engine::Component {
public:
    enum class BarMode : std::int32_t { Increasing = 0, Decreasing = 1 };
    static void Describe(Engine::TypeBuilder<ABaseDeltaProgressBarView>& type);

    void Setup(float targetFill, float currentFill);
    void SetDeltaProgress(float deltaProgress);  // sets the length of the fill that is growing or shrinking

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

// A view for sliced images. It resizes the rectangles of the images instead of setting their fill amount.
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
