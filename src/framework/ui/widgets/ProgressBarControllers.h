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

// Bars hold a progress and the progress that they show, which may lag behind it.
//
//     bar.Progress(0.7f);      changes it: drawn, told to the listeners and, where the bar can, animated
//     bar.SetProgress(0.7f);   only stores it, held in Range when Constrain is set; DisplayedProgress and SetDisplayedProgress alike
//
// Animations run through the sequencer; without one the shown progress stands still.
namespace Orvik::CustomUI::Progress {
class ABaseDeltaProgressBarView;
class BasicProgressBarView;

class AProgressBarController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<AProgressBarController>& type);

    virtual float Progress() const { return _progress; }
    virtual void Progress(float progress);
    virtual float DisplayedProgress() const { return _displayedProgress; }
    virtual void DisplayedProgress(float progress) { _displayedProgress = progress; }
    virtual void SetFIllColor(Engine::Color color) = 0;
    virtual void SetProgress(float progress) { _progress = Constrained(progress); }
    virtual void ProgressChanged() { OnChangeEvent(*this); }

    Engine::CallbackList<AProgressBarController&> OnChangeEvent;
    bool Constrain = true;
    Engine::Vec2 Range{0, 1};

protected:
    float Constrained(float progress) const;

    float _progress = 1, _displayedProgress = 0;
};

class BasicProgressBarController : public AProgressBarController {  // shows the progress at once
public:
    static void Describe(Engine::TypeBuilder<BasicProgressBarController>& type);
    float DisplayedProgress() const override { return Progress(); }
    void DisplayedProgress(float progress) override { Progress(progress); }
    void SetFIllColor(Engine::Color color) override;
    void ProgressChanged() override;
    Engine::Ref<BasicProgressBarView> ProgressBarView;

protected:
    void OnWake() override { ProgressChanged(); }
    void Fill(float amount);
};

class AnimatedProgressBarController : public BasicProgressBarController {  // the fill glides to the progress
public:
    static void Describe(Engine::TypeBuilder<AnimatedProgressBarController>& type);
    float DisplayedProgress() const override { return _displayedProgress; }
    void DisplayedProgress(float progress) override;
    void ProgressChanged() override;
    virtual void JumpToProgress(float progress);  // an animation that runs goes on, to here
    float Duration = 1, Delay = 0;
    Engine::Ease Ease = Engine::Ease::OutQuad;

protected:
    void OnWake() override { JumpToProgress(_progress); }

private:
    std::shared_ptr<SequenceActions::Actions::TweenSequenceAction> _sequenceAction;
};

// Shows a change as a second fill and lets it glide away.
class DeltaProgressBarController : public AProgressBarController {
public:
    static void Describe(Engine::TypeBuilder<DeltaProgressBarController>& type);

    float DisplayedProgress() const override { return _displayedProgress; }
    void DisplayedProgress(float progress) override;
    void SetFIllColor(Engine::Color color) override;
    void SetDeltaFIllColor(Engine::Color color);
    void ProgressChanged() override;
    virtual float StaticProgress() const { return Progress(); }
    virtual void SetStaticProgress(float progress);  // changed without animation; the second fill stays
    virtual void SetDisplayedProgress(float displayedProgress) { _displayedProgress = Constrained(displayedProgress); }

    bool Animate() const { return _animate; }
    void SetAnimate(bool state) { SetAnimateBehaviour(state); }
    void SetAnimateBehaviour(bool state);  // off: stops where it is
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
