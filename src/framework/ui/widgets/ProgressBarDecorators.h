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

// What can be added to a bar. The two that colour it stand on the bar's own object.
namespace Orvik::CustomUI::Progress::Decorators {

class DeltaProgressBarColorController : public Engine::Component {  // the second fill: rising or falling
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
    virtual Engine::Color GetColor(float value) const;  // half full is still a quarter of the way
    Engine::Color EmptyColor{1, 0, 0, 1}, FullColor{0, 1, 0, 1};

protected:
    void OnWake() override;

private:
    Engine::Ref<AProgressBarController> _progressBarController;
};

class ProgressBarPercentageDisplay : public View::AViewBehaviour {  // counts along with a bar that animates a delta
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
