#pragma once
#include "engine/scene/Component.h"

namespace Engine {
class ALabel;
class Image;
class RectTransform;
class Slider;
}  // namespace Engine
namespace Orvik::CustomUI::Progress {
class AnchoredProgressBarFill;
}

namespace Orvik::Core {
class AGameLoader;

// Shows the progress of a loader as a percentage and a bar, which never move backwards. If _Loader is null, uses the first loader in the
// scenes.
class ABaseLoaderDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ABaseLoaderDisplay>& type);
    void SetPercentage(float percentage);  // 1 is 100 %; a lower value than before is ignored

protected:
    void OnStart() override;
    void OnDestroy() override;
    virtual void SetFillAmount(float fillAmount) = 0;  // 1 is a full bar; the value may be above 1

private:
    Engine::Ref<AGameLoader> _Loader;
    Engine::Ref<Engine::ALabel> _LoadPercentageText;
    float _currentPercentage = 0;
};

class LoaderDisplaySliced : public ABaseLoaderDisplay {
public:
    static void Describe(Engine::TypeBuilder<LoaderDisplaySliced>& type);

protected:
    void SetFillAmount(float fillAmount) override;

private:
    Engine::Ref<CustomUI::Progress::AnchoredProgressBarFill> _ProgressBar;
};
class SliderLoaderDisplay : public ABaseLoaderDisplay {
public:
    static void Describe(Engine::TypeBuilder<SliderLoaderDisplay>& type);

protected:
    void SetFillAmount(float fillAmount) override;

private:
    Engine::Ref<Engine::Slider> _ProgressSlider;
};
class SparkedLoaderDisplay : public ABaseLoaderDisplay {  // fills an image, and moves a spark along with the end of the filled part
public:
    static void Describe(Engine::TypeBuilder<SparkedLoaderDisplay>& type);
    void SetSparkPosition(float t);

protected:
    void SetFillAmount(float fillAmount) override;

private:
    Engine::Ref<Engine::Image> _ImageLoading;
    Engine::Ref<Engine::RectTransform> _RectTransformSpark, _RectTransformLoadingBar;
};

class LoadingScreenController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<LoadingScreenController>& type);
    Engine::Ref<ABaseLoaderDisplay> LoaderDisplay() const { return _LoaderDisplay; }
    void SetLoaderDisplay(Engine::Ref<ABaseLoaderDisplay> display) { _LoaderDisplay = display; }

private:
    Engine::Ref<ABaseLoaderDisplay> _LoaderDisplay;
};

}  // namespace Orvik::Core
