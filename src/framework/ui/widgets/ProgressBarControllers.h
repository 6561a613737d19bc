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

// Controllers of progress bars. The displayed progress of an animated bar moves gradually to the actual progress.
//
//     bar.UpdateProgress(0.7f);   changes the progress, redraws or animates the bar, and notifies the listeners
//     bar.SetProgress(0.7f);      only stores the progress
//
// A DeltaProgressBarController has two similar functions for the displayed progress, UpdateDisplayedProgress() and SetDisplayedProgress().
// The ISequencer service plays the animations. Without this service, animations do not start.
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
    bool Constrain = true;     // true clamps the progress to Range
    Engine::Vec2 Range{0, 1};  // minimum and maximum

protected:
    float ClampIfConstrained(float progress) const;

    float _progress = 1, _displayedProgress = 0;
};

class BasicProgressBarController : public AProgressBarController {  // shows each change without an animation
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

class AnimatedProgressBarController : public BasicProgressBarController {  // animates the fill from the old to the new progress
public:
    static void Describe(Engine::TypeBuilder<AnimatedProgressBarController>& type);
    float DisplayedProgress() const override { return _displayedProgress; }
    void UpdateDisplayedProgress(float progress) override;
    void ProgressChanged() override;
    // Shows the progress at once. An animation that is already running is not stopped: it continues from its own start value to the new
    // progress.
    virtual void JumpToProgress(float progress);
    float Duration = 1, Delay = 0;  // seconds
    Engine::Ease Ease = Engine::Ease::OutQuad;

protected:
    void OnWake() override { JumpToProgress(_progress); }

private:
    std::shared_ptr<SequenceActions::Actions::TweenSequenceAction> _sequenceAction;
};

// Marks the difference between the old and the new progress with a second fill, and animates the bar from the old to the new progress.
class DeltaProgressBarController : public AProgressBarController {
public:
    static void Describe(Engine::TypeBuilder<DeltaProgressBarController>& type);

    float DisplayedProgress() const override { return _displayedProgress; }
    void UpdateDisplayedProgress(float progress) override;
    void SetFIllColor(Engine::Color color) override;
    void SetDeltaFIllColor(Engine::Color color);
    void ProgressChanged() override;
    virtual float StaticProgress() const { return Progress(); }
    // Changes the progress but not the displayed progress, so the view keeps marking the difference.
    virtual void SetStaticProgress(float progress);
    virtual void SetDisplayedProgress(float displayedProgress) { _displayedProgress = ClampIfConstrained(displayedProgress); }

    bool Animate() const { return _animate; }
    void SetAnimate(bool animate) { SetAnimateBehaviour(animate); }
    void SetAnimateBehaviour(bool animate);  // a change to true starts an animation, a change to false stops the animation
    void JumpToProgress(float progress);
    void SetProgressFromTo(float from, float to);
    void SetProgressChange(float currentProgress, float newProgress) { SetProgressFromTo(currentProgress, newProgress); }
    void SetProgressFromToDelta(float from, float delta) { SetProgressFromTo(from, from + delta); }
    void SetProgressDelta(float currentProgress, float deltaProgress) { SetProgressFromToDelta(currentProgress, deltaProgress); }
    void EndAnimation();

    Engine::Ref<ABaseDeltaProgressBarView> ProgressBarView;
    float Duration = 1, Delay = 0.2f;     // seconds
    float MinimumDeltaAnimation = 0.01f;  // smaller changes of the progress are shown without an animation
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
