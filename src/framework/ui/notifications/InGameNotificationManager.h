#pragma once
#include <deque>

#include "engine/audio/SoundName.h"
#include "framework/sequencing/sequencer/SequenceActions.h"
#include "framework/sequencing/sequencer/Sequencer.h"
#include "framework/ui/notifications/InGameNotification.h"
#include "framework/view/ParentViewBehaviour.h"

// Shows toast notifications below each other. Those beyond MaxActiveNotifications wait. When one ends, those below it move up.
//
//     AGame::Service<IInGameNotificationManager>()->ShowNotification(std::make_unique<InGameInfoNotification>("Saved", icon));
namespace Orvik::CustomUI::InGameNotifications {

class AInGameNotificationController : public Engine::Component {  // animates one toast; reused for later notifications
public:
    static void Describe(Engine::TypeBuilder<AInGameNotificationController>& type) { type.Base<Component>(); }
    virtual InGameNotificationView& View() = 0;
    // Stores the whole animation in SequenceAction, connects its OnComplete to OnSequenceComplete() and adds it to the sequencer.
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
    virtual void ShowNotification(std::unique_ptr<IInGameNotification> notification) = 0;  // ignores it unless it is an AInGameNotification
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
    void OnSequencerAvailable(Engine::Ref<SequenceActions::ISequencer> sequencer) { Initialize(*sequencer); }
    void OnNotification(const CustomNotificationEvent& event);
    void OnLocalizedNotification(const CustomLocalizedNotificationEvent& event);
    void OnUniversalNotification(const CustomUniversalNotificationEvent& event);
    void OnControllerComplete(AInGameNotificationController& controller);
    bool ProcessWaitingList();  // shows the next waiting notification; returns false if none can be shown now
    AInGameNotificationController& AcquireController();
    float GetYPositionForNewNotification() const;
    void RunStacker();
    bool MoveNotificationsUp() const;  // moves the toasts up by one step; returns false if there are none

    bool RegInGlobalManager = false;
    Engine::Ref<Engine::SceneObject> NotificationTemplate;  // must have an AInGameNotificationController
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
