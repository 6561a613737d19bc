#pragma once
#include "engine/core/Signal.h"
#include "framework/core/EventAggregator.h"
#include "framework/core/ServiceBases.h"
#include "framework/sequencing/tutorials/TutorialStep.h"

namespace Orvik::Tutorials {
class ATutorialController;

namespace CompletionFlags {
class TutorialFlag : public Engine::DataAsset {  // something that the player has learned
public:
    static void Describe(Engine::TypeBuilder<TutorialFlag>& type) { type.Base<DataAsset>(); }
    std::string Identifier() const;  // the name without "Tutorial" and "Flag"
};
}  // namespace CompletionFlags

struct OnTutorialInitialize : Core::Events::IEvent {};
struct OnTutorialDeactivate : Core::Events::IEvent {};

// Runs one tutorial at a time, above the windows. The game's own manager keeps the flags.
//
//     AGame::Service<ITutorialsManager>()->TryStartTutorialIfReady(_Lesson, {this, &Shop::OnLessonOver});
class ATutorialsManager : public Core::AServiceManager<ATutorialsManager> {
public:
    using TutorialFlag = CompletionFlags::TutorialFlag;
    static void Describe(Engine::TypeBuilder<ATutorialsManager>& type);

    // False: one is running, or this one's conditions do not hold.
    bool TryStartTutorialIfReady(Engine::Ref<ATutorialStepList> stepList, Engine::Callback<void()> onFinishedCallback = {});
    virtual bool IsTutorialFlagCompleted(const TutorialFlag& flag) const = 0;
    virtual void SetTutorialFlagCompleted(const TutorialFlag& flag, bool completed) = 0;
    bool IsTutorialActive() const;

    Engine::Signal<> TutorialInitialized, TutorialDeactivated;  // after its first step was entered, and at its end

private:
    Engine::Ref<ATutorialController> TutorialTemplate, TutorialInstance;
};
using ITutorialsManager = ATutorialsManager;  // the name that it is asked for by

}  // namespace Orvik::Tutorials
