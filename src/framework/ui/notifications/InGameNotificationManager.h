#pragma once
#include <deque>

#include "engine/audio/SoundName.h"
#include "framework/sequencing/sequencer/SequenceActions.h"
#include "framework/sequencing/sequencer/Sequencer.h"
#include "framework/ui/notifications/InGameNotification.h"
#include "framework/view/ParentViewBehaviour.h"

// Toasts: a few stand below each other, the others wait. When one is done, those below it climb.
//
//     AGame::Service<IInGameNotificationManager>()->ShowNotification(std::make_unique<InGameInfoNotification>("Saved", icon));
namespace Orvik::CustomUI::InGameNotifications {

class AInGameNotificationController : public Engine::Component {  // plays one toast, again and again
public:
    static void Describe(Engine::TypeBuilder<AInGameNotificationController>& type) { type.Base<Component>(); }
    virtual InGameNotificationView& View() = 0;
    // Puts the whole show into SequenceAction, whose end leads to OnSequenceComplete, and hands it to the sequencer.
    virtual void StartAnimation(SequenceActions::ISequencer& sequencer, const std::string& onCompleteSoundName) = 0;
    void OnSequenceComplete(SequenceActions::ISequenceAction& action);

    Engine::Signal<AInGameNotificationController&> OnComplete;
    std::shared_ptr<SequenceActions::Actions::TweenSequenceAction> SequenceAction;

protected:
    void OnDestroy() override;
};

class IInGameNotificationManager {
public:
    virtual ~IInGameNotificationManager() = default;
    virtual void ShowNotification(std::unique_ptr<IInGameNotification> notification) = 0;  // only an AInGameNotification is shown
};

class InGameNotificationManager : public View::BaseParentViewBehaviour, public virtual IInGameNotificationManager {
public:
    static void Describe(Engine::TypeBuilder<InGameNotificationManager>& type);
    void Initialize(SequenceActions::ISequencer& sequencer);
    void ShowNotification(std::unique_ptr<IInGameNotification> notification) override;
    virtual void RegisterListeners(Core::Events::EventAggregator* eventAggregator);
    virtual void UnRegisterListeners(Core::Events::EventAggregator* eventAggregator);

protected:
    void OnWake() override;
    void OnStart() override;
    void OnDestroy() override;

private:
    class IngameNotificationStacker;
    void OnSequencer(Engine::Ref<SequenceActions::ISequencer> sequencer) { Initialize(*sequencer); }
    void OnNotification(const CustomNotificationEvent& event);
    void OnLocalizedNotification(const CustomLocalizedNotificationEvent& event);
    void OnUniversalNotification(const CustomUniversalNotificationEvent& event);
    void OnControllerComplete(AInGameNotificationController& controller);
    bool ProcessWaitingList();  // shows one; false: none waits, or there is no room
    AInGameNotificationController& TakeController();
    float GetYPositionForNewNotification() const;
    void RunStacker();
    bool StackNotifications() const;  // one step; false: there are none

    bool RegInGlobalManager = false;
    Engine::Ref<Engine::SceneObject> NotificationTemplate;  // with an AInGameNotificationController
    Engine::Ref<Engine::RectTransform> ParentTransform;
    int MaxActiveNotifications = 3;
    float Spacing = 10, Speed = 6;
    Engine::SoundName DefaultSound;
    std::vector<Engine::Ref<AInGameNotificationController>> _activeNotifications, _inactiveNotifications;
    std::deque<std::unique_ptr<AInGameNotification>> _waitingList;
    std::shared_ptr<IngameNotificationStacker> _ingameNotificationStacker;
    Engine::Ref<SequenceActions::ISequencer> _sequencer;
};

}  // namespace Orvik::CustomUI::InGameNotifications
