#pragma once
#include <string>
#include <vector>

#include "engine/text/Localization.h"
#include "framework/saving/DataStorage.h"
#include "framework/sequencing/tutorials/TutorialController.h"
#include "framework/sequencing/tutorials/TutorialsManager.h"

// The game's tutorials. Their steps are defined in content/Tutorials. Saved flags record what the player has learned.
namespace Kelmar::Tutorials {

class KelmarTutorialStep : public Orvik::Tutorials::ATutorialStep {
public:
    static void Describe(Engine::TypeBuilder<KelmarTutorialStep>& type);
    std::string GetBubbleTerm() const override { return BubbleText.Term; }
    std::string GetBubbleMessage() const override { return BubbleText.HasValue() ? BubbleText.ToText() : ""; }

    Engine::LocalizedString BubbleText;
    bool StopsTime = false;  // if true, the level is paused during the step, and delays of the step run in unscaled time
    // Seconds in which the step does not show anything yet. A player who finishes the step in this time sees neither bubble nor spotlight.
    float HelpDelay = 0;
};
class KelmarTutorialStepList : public Orvik::Tutorials::ATutorialStepListOf<KelmarTutorialStep> {
public:
    static void Describe(Engine::TypeBuilder<KelmarTutorialStepList>& type) { type.Base<ATutorialStepListOf>(); }
};

class KelmarTutorialController : public Orvik::Tutorials::ATutorialControllerOf<KelmarTutorialStep> {
public:
    static void Describe(Engine::TypeBuilder<KelmarTutorialController>& type);

protected:
    void EnterStep(Orvik::Tutorials::ATutorialStep& step) override;
    void OnStepExit(Orvik::Tutorials::ATutorialStep& step, int stepIndex) override;
    Engine::Routine Wait(float seconds) override;
    void OnLateFrame() override;  // keeps the speech bubble near the hero's mouth
    void OnDestroy() override;

private:
    void SetTimeStopped(bool isStopped);
    void ShowHelpAfter(float delay);

    Engine::Ref<Engine::CanvasGroup> _help;  // contains everything that a tutorial shows
    Engine::Ref<Engine::RectTransform> _bubble;
    bool _isTimeStopped = false;
};

class TutorialsSO : public Orvik::Saving::Dirty::AJsonSaveObjectDirty {
public:
    static void Describe(Engine::TypeBuilder<TutorialsSO>& type);
    void WriteDefaults() override { _flags.clear(); }
    bool IsCompleted(const std::string& flag) const;
    void SetCompleted(const std::string& flag, bool completed);

private:
    std::vector<std::string> _flags;
};

class KelmarTutorialsManager : public Orvik::Tutorials::ATutorialsManager {
public:
    static void Describe(Engine::TypeBuilder<KelmarTutorialsManager>& type) { type.Base<ATutorialsManager>(); }
    bool IsTutorialFlagCompleted(const TutorialFlag& flag) const override { return _storage->Data().IsCompleted(flag.Identifier()); }
    void SetTutorialFlagCompleted(const TutorialFlag& flag, bool completed) override {
        _storage->Data().SetCompleted(flag.Identifier(), completed);
    }

protected:
    void OnWake() override;

private:
    std::unique_ptr<Orvik::Saving::Dirty::JsonDataStorageDirty<TutorialsSO>> _storage;
};

}  // namespace Kelmar::Tutorials
