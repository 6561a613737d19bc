#pragma once
#include <memory>

#include "engine/core/Callback.h"
#include "engine/core/MathTypes.h"
#include "engine/motion/Ease.h"
#include "engine/scene/Component.h"

namespace Engine {
class Tween;
}
namespace Orvik::SequenceActions::Actions {
class TweenSequenceAction;
}

// Controllers of progress bars. A bar has a progress and a displayed progress, which lags behind while the bar is animated.
//
//     bar.Progress(0.7f);      sets the progress, redraws or animates the bar, and notifies the listeners
//     bar.SetProgress(0.7f);   only stores the progress, clamped to Range if Constrain is set
//
// DisplayedProgress() and SetDisplayedProgress() of a DeltaProgressBarController differ in the same way. Animations are played by the
// sequencer; without a sequencer, the displayed progress does not move.
namespace Orvik::CustomUI::Progress {
class ABaseDeltaProgressBarView;
class BasicProgressBarView;

class AProgressBarController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<AProgressBarController>& type);

    virtual float Progress() const { return _progress; }
    virtual void UpdateProgress(float progress);
    virtual float DisplayedProgress() const { return _displayedProgress; }
    virtual void UpdateDisplayedProgress(float progress) { _displayedProgress = progress; }
    virtual void SetFIllColor(Engine::Color color) = 0;
    virtual void SetProgress(float progress) { _progress = ClampIfConstrained(progress); }
    virtual void ProgressChanged() { OnChangeEvent(*this); }

    Engine::CallbackList<AProgressBarController&> OnChangeEvent;
    bool Constrain = true;
    Engine::Vec2 Range{0, 1};

protected:
    float ClampIfConstrained(float progress) const;

    float _progress = 1, _displayedProgress = 0;
};

class BasicProgressBarController : public AProgressBarController {  // shows each change immediately
public:
    static void Describe(Engine::TypeBuilder<BasicProgressBarController>& type);
    float DisplayedProgress() const override { return Progress(); }
    void UpdateDisplayedProgress(float progress) override { UpdateProgress(progress); }
    void SetFIllColor(Engine::Color color) override;
    void ProgressChanged() override;
    Engine::Ref<BasicProgressBarView> ProgressBarView;

protected:
    void OnWake() override { ProgressChanged(); }
    void SetViewFill(float amount);
};

class AnimatedProgressBarController : public BasicProgressBarController {  // animates the fill to the new progress
public:
    static void Describe(Engine::TypeBuilder<AnimatedProgressBarController>& type);
    float DisplayedProgress() const override { return _displayedProgress; }
    void UpdateDisplayedProgress(float progress) override;
    void ProgressChanged() override;
    virtual void JumpToProgress(float progress);  // a running animation is not stopped and continues towards this progress
    float Duration = 1, Delay = 0;
    Engine::Ease Ease = Engine::Ease::OutQuad;

protected:
    void OnWake() override { JumpToProgress(_progress); }

private:
    std::shared_ptr<SequenceActions::Actions::TweenSequenceAction> _sequenceAction;
};

// Marks each change with a second fill, then animates the bar to the new progress.
class DeltaProgressBarController : public AProgressBarController {
public:
    static void Describe(Engine::TypeBuilder<DeltaProgressBarController>& type);

    float DisplayedProgress() const override { return _displayedProgress; }
    void UpdateDisplayedProgress(float progress) override;
    void SetFIllColor(Engine::Color color) override;
    void SetDeltaFIllColor(Engine::Color color);
    void ProgressChanged() override;
    virtual float StaticProgress() const { return Progress(); }
    virtual void SetStaticProgress(float progress);  // sets the progress without animation; the second fill keeps marking the change
    virtual void SetDisplayedProgress(float displayedProgress) { _displayedProgress = ClampIfConstrained(displayedProgress); }

    bool Animate() const { return _animate; }
    void SetAnimate(bool state) { SetAnimateBehaviour(state); }
    void SetAnimateBehaviour(bool state);  // false stops a running animation where it is
    void JumpToProgress(float progress);
    void SetProgressFromTo(float from, float to);
    void SetProgressChange(float currentProgress, float newProgress) { SetProgressFromTo(currentProgress, newProgress); }
    void SetProgressFromToDelta(float from, float delta) { SetProgressFromTo(from, from + delta); }
    void SetProgressDelta(float currentProgress, float deltaProgress) { SetProgressFromToDelta(currentProgress, deltaProgress); }
    void EndAnimation();

    Engine::Ref<ABaseDeltaProgressBarView> ProgressBarView;
    float Duration = 1, Delay = 0.2f, MinimumDeltaAnimation = 0.01f;
    Engine::Ease Ease = Engine::Ease::OutQuad;

protected:
    void OnWake() override { JumpToProgress(_progress); }

private:
    void StartAnimation();
    void SetupView();

    bool _animate = true;
    std::shared_ptr<SequenceActions::Actions::TweenSequenceAction> _sequenceAction;
};

}  // namespace Orvik::CustomUI::Progress
