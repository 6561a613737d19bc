#pragma once
#include "engine/core/Signal.h"
#include "framework/core/EventAggregator.h"
#include "framework/core/ServiceBases.h"
#include "framework/sequencing/tutorials/TutorialStep.h"

namespace Orvik::Tutorials {
class ATutorialController;

namespace CompletionFlags {
class TutorialFlag : public Engine::DataAsset {  // a flag that tutorials can mark as completed
public:
    static void Describe(Engine::TypeBuilder<TutorialFlag>& type) { type.Base<DataAsset>(); }
    std::string Identifier() const;  // returns the name of the asset without the words "Tutorial" and "Flag"
};
}  // namespace CompletionFlags

struct OnTutorialInitialize : Core::Events::IEvent {};
struct OnTutorialDeactivate : Core::Events::IEvent {};

// Runs at most one tutorial at a time. The overlay of the tutorial is in the top layer of the UI. Derived classes store the flags.
//
//     AGame::Service<ITutorialsManager>()->TryStartTutorialIfReady(_Lesson, {this, &Shop::OnLessonOver});
class ATutorialsManager : public Core::AServiceManager<ATutorialsManager> {
public:
    using TutorialFlag = CompletionFlags::TutorialFlag;
    static void Describe(Engine::TypeBuilder<ATutorialsManager>& type);

    // Returns false if the tutorial was not started, for example because another one is running or its StartConditions are not fulfilled.
    bool TryStartTutorialIfReady(Engine::Ref<ATutorialStepList> stepList, Engine::Callback<void()> onFinishedCallback = {});
    virtual bool IsTutorialFlagCompleted(const TutorialFlag& flag) const = 0;
    virtual void SetTutorialFlagCompleted(const TutorialFlag& flag, bool completed) = 0;
    bool IsTutorialActive() const;

    Engine::Signal<> TutorialInitialized;  // dispatched after the first step of a tutorial has been entered
    Engine::Signal<> TutorialDeactivated;  // dispatched after the end of a tutorial

private:
    bool CanStart(const Engine::Ref<ATutorialStepList>& stepList) const;

    Engine::Ref<ATutorialController> TutorialTemplate, TutorialInstance;
};
using ITutorialsManager = ATutorialsManager;  // callers request the service with this name

}  // namespace Orvik::Tutorials
