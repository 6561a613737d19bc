#pragma once
#include <deque>

#include "engine/audio/SoundName.h"
#include "framework/sequencing/sequencer/SequenceActions.h"
#include "framework/sequencing/sequencer/Sequencer.h"
#include "framework/ui/notifications/InGameNotification.h"
#include "framework/view/ParentViewBehaviour.h"

// Shows toast notifications below each other, at most MaxActiveNotifications at the same time; further notifications wait. When a
// notification ends, the notifications below it move up.
//
//     AGame::Service<IInGameNotificationManager>()->ShowNotification(std::make_unique<InGameInfoNotification>("Saved", icon));
namespace Orvik::CustomUI::InGameNotifications {

class AInGameNotificationController : public Engine::Component {  // animates one toast; the toast is reused for later notifications
public:
    static void Describe(Engine::TypeBuilder<AInGameNotificationController>& type) { type.Base<Component>(); }
    virtual InGameNotificationView& View() = 0;
    // Overrides must store the animation in SequenceAction, add OnSequenceComplete() to SequenceAction->OnComplete, and pass SequenceAction
    // to the sequencer.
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
    // Only notifications that derive from AInGameNotification can be shown. Others are ignored.
    virtual void ShowNotification(std::unique_ptr<IInGameNotification> notification) = 0;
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
    void ShowToast(const AInGameNotification& notification);
    AInGameNotificationController& AcquireController();
    float GetYPositionForNewNotification() const;
    void RunStacker();
    void MoveNotificationsUp() const;  // moves the toasts up by the distance for one frame

    bool RegInGlobalManager = false;                        // true registers the manager as the IInGameNotificationManager service
    Engine::Ref<Engine::SceneObject> NotificationTemplate;  // must have an AInGameNotificationController
    Engine::Ref<Engine::RectTransform> ParentTransform;
    int MaxActiveNotifications = 3;
    float Spacing = 10, Speed = 6;  // canvas units; Speed is the distance that toasts move up in each frame
    Engine::SoundName DefaultSound;
    std::vector<Engine::Ref<AInGameNotificationController>> _activeNotifications, _inactiveNotifications;
    std::deque<std::unique_ptr<AInGameNotification>> _waitingList;
    std::shared_ptr<IngameNotificationStacker> _ingameNotificationStacker;
    Engine::Ref<SequenceActions::ISequencer> _sequencer;
};

}  // namespace Orvik::CustomUI::InGameNotifications
