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

// Sets the colour of the delta fill, depending on whether the progress increases or decreases.
class DeltaProgressBarColorController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<DeltaProgressBarColorController>& type);
    void OnChange(AProgressBarController& bar);
    Engine::Color IncreasingColor{0, 1, 0, 1}, DecreasingColor{1, 0, 0, 1};

protected:
    void OnWake() override;

private:
    Engine::Ref<DeltaProgressBarController> _progressBarController;
};

// Changes the colour of the fill from EmptyColor to FullColor as the progress increases.
class ProgressBarGradientColorController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ProgressBarGradientColorController>& type);
    void OnChange(AProgressBarController& bar);
    virtual Engine::Color GetColor(float value) const;  // the weight of FullColor is the square of the value, for example 0.25 for 0.5
    Engine::Color EmptyColor{1, 0, 0, 1}, FullColor{0, 1, 0, 1};

protected:
    void OnWake() override;

private:
    Engine::Ref<AProgressBarController> _progressBarController;
};

// Shows the progress of a bar in percent. For an animated DeltaProgressBarController, the number counts up or down to the new percentage.
class ProgressBarPercentageDisplay : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ProgressBarPercentageDisplay>& type);
    void DisplayPercentage(float value);
    static std::string GetPercentageString(float value);  // returns "46%" for 0.456
    Engine::Ref<AProgressBarController> ProgressBarController;
    Engine::Ref<Engine::RichTextLabel> ValueText;

protected:
    void OnShow() override;
    void OnHide() override;

private:
    void OnProgressChanged(AProgressBarController& bar);
    void CountTo(float progress, float duration);
    void ShowImmediately(float progress);

    float _currentTweenTarget = 0, _lastShownValue = 0;
    bool _isCounting = false;  // true while a tween changes the number to _currentTweenTarget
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
