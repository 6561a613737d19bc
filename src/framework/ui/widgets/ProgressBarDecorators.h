#pragma once
#include <string>
#include <vector>

#include "engine/core/MathTypes.h"
#include "framework/view/ViewBehaviour.h"

namespace Engine {
class RichTextLabel;
}
namespace Orvik::CustomUI::Progress {
class AProgressBarController;
class DeltaProgressBarController;
}  // namespace Orvik::CustomUI::Progress

// Optional components for progress bars. The two colour controllers must be on the same scene object as the bar's controller.
namespace Orvik::CustomUI::Progress::Decorators {

class DeltaProgressBarColorController : public Engine::Component {  // colours the second fill, depending on whether the bar rises or falls
public:
    static void Describe(Engine::TypeBuilder<DeltaProgressBarColorController>& type);
    void OnChange(AProgressBarController& bar);
    Engine::Color IncreasingColor{0, 1, 0, 1}, DecreasingColor{1, 0, 0, 1};

protected:
    void OnWake() override;

private:
    Engine::Ref<DeltaProgressBarController> _progressBarController;
};

class ProgressBarGradientColorController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ProgressBarGradientColorController>& type);
    void OnChange(AProgressBarController& bar);
    virtual Engine::Color GetColor(float value) const;  // blends by the square of the value: 0.5 is a quarter of the way to FullColor
    Engine::Color EmptyColor{1, 0, 0, 1}, FullColor{0, 1, 0, 1};

protected:
    void OnWake() override;

private:
    Engine::Ref<AProgressBarController> _progressBarController;
};

class ProgressBarPercentageDisplay : public View::AViewBehaviour {  // counts up or down while a DeltaProgressBarController is animated
public:
    static void Describe(Engine::TypeBuilder<ProgressBarPercentageDisplay>& type);
    void DisplayPercentage(float value);
    static std::string GetPercentageString(float value);  // 0.456: "46%"
    Engine::Ref<AProgressBarController> ProgressBarController;
    Engine::Ref<Engine::RichTextLabel> ValueText;

protected:
    void OnShow() override;
    void OnHide() override;

private:
    void OnProgressChanged(AProgressBarController& bar);

    float _currentTweenTarget = 0, _lastShownValue = 0;
    bool _isCounting = false;
};

class ProgressBarSegmentsController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ProgressBarSegmentsController>& type);
    void SetSegmentCount(int count);

private:
    std::vector<Engine::Ref<Engine::SceneObject>> _segments;
    Engine::Ref<Engine::SceneObject> _segmentTemplate;
};

}  // namespace Orvik::CustomUI::Progress::Decorators
