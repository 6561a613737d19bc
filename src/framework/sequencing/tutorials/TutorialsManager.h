#pragma once
#include "engine/core/Signal.h"
#include "framework/core/EventAggregator.h"
#include "framework/core/ServiceBases.h"
#include "framework/sequencing/tutorials/TutorialStep.h"

namespace Orvik::Tutorials {
class ATutorialController;

namespace CompletionFlags {
class TutorialFlag : public Engine::DataAsset {  // identifies something that the player can learn
public:
    static void Describe(Engine::TypeBuilder<TutorialFlag>& type) { type.Base<DataAsset>(); }
    std::string Identifier() const;  // the name without "Tutorial" and "Flag"
};
}  // namespace CompletionFlags

struct OnTutorialInitialize : Core::Events::IEvent {};
struct OnTutorialDeactivate : Core::Events::IEvent {};

// Runs at most one tutorial at a time, above all windows. The game derives its own manager, which saves the flags.
//
//     AGame::Service<ITutorialsManager>()->TryStartTutorialIfReady(_Lesson, {this, &Shop::OnLessonOver});
class ATutorialsManager : public Core::AServiceManager<ATutorialsManager> {
public:
    using TutorialFlag = CompletionFlags::TutorialFlag;
    static void Describe(Engine::TypeBuilder<ATutorialsManager>& type);

    // Returns false if a tutorial is already running or if the StartConditions of this one are not fulfilled.
    bool TryStartTutorialIfReady(Engine::Ref<ATutorialStepList> stepList, Engine::Callback<void()> onFinishedCallback = {});
    virtual bool IsTutorialFlagCompleted(const TutorialFlag& flag) const = 0;
    virtual void SetTutorialFlagCompleted(const TutorialFlag& flag, bool completed) = 0;
    bool IsTutorialActive() const;

    Engine::Signal<> TutorialInitialized, TutorialDeactivated;  // after the first step has been entered; after the end

private:
    Engine::Ref<ATutorialController> TutorialTemplate, TutorialInstance;
};
using ITutorialsManager = ATutorialsManager;  // the name used with AGame::Service()

}  // namespace Orvik::Tutorials
