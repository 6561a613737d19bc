#include "framework/ui/notifications/InGameNotificationManager.h"

#include <algorithm>

#include "engine/core/Error.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/RectTransform.h"

using namespace Engine;
using Orvik::Core::AGame;
using Orvik::Core::Events::EventAggregator;
using Orvik::SequenceActions::ISequencer;

namespace Orvik::CustomUI::InGameNotifications {

void AInGameNotificationController::OnSequenceComplete(SequenceActions::ISequenceAction&) {
    if (SequenceAction) SequenceAction->OnComplete.Remove({this, &AInGameNotificationController::OnSequenceComplete});
    OnComplete.Dispatch(*this);
}
void AInGameNotificationController::OnDestroy() {
    if (SequenceAction && SequenceAction->IsActive()) SequenceAction->Kill();
    OnComplete.RemoveAllListeners();
}

// Moves the notifications up, frame by frame, until no notification is left.
class InGameNotificationManager::IngameNotificationStacker : public SequenceActions::Actions::ARoutineSequenceAction {
public:
    explicit IngameNotificationStacker(const InGameNotificationManager& manager) : _manager(&manager) {}

protected:
    Routine RoutineMethod() override {
        while (_manager && !_manager->_activeNotifications.empty()) {
            _manager->MoveNotificationsUp();
            co_await NextFrame();
        }
    }

private:
    Ref<const InGameNotificationManager> _manager;
};

void InGameNotificationManager::Describe(TypeBuilder<InGameNotificationManager>& type) {
    type.Base<BaseParentViewBehaviour>()
        .Field<&InGameNotificationManager::RegInGlobalManager>("RegInGlobalManager")
        .Field<&InGameNotificationManager::NotificationTemplate>("NotificationTemplate")
        .Field<&InGameNotificationManager::ParentTransform>("ParentTransform")
        .Field<&InGameNotificationManager::MaxActiveNotifications>("MaxActiveNotifications")
        .Field<&InGameNotificationManager::Spacing>("Spacing")
        .Field<&InGameNotificationManager::Speed>("Speed")
        .Field<&InGameNotificationManager::DefaultSound>("DefaultSound");
}
void InGameNotificationManager::OnWake() {
    BaseParentViewBehaviour::OnWake();
    if (RegInGlobalManager) AGame::RegisterService<IInGameNotificationManager>(this);
}
void InGameNotificationManager::OnStart() {
    AGame::WhenService<ISequencer>().Then({this, &InGameNotificationManager::OnSequencerAvailable});
}
void InGameNotificationManager::OnDestroy() {
    AGame::UnregisterService<IInGameNotificationManager>(this);
    BaseParentViewBehaviour::OnDestroy();
    _sequencer = {};
}
void InGameNotificationManager::Initialize(ISequencer& sequencer) {
    _sequencer = &sequencer;
    while (ProcessWaitingList()) {}  // shows as many of the waiting notifications as allowed
}

void InGameNotificationManager::ShowNotification(std::unique_ptr<IInGameNotification> notification) {
    auto* showableNotification = dynamic_cast<AInGameNotification*>(notification.get());
    if (!showableNotification) return;
    static_cast<void>(notification.release());  // The waiting list becomes the owner.
    _waitingList.emplace_back(showableNotification);
    ProcessWaitingList();
}
void InGameNotificationManager::RegisterListeners(EventAggregator* eventAggregator) {
    if (!eventAggregator) return;
    eventAggregator->Register<CustomUniversalNotificationEvent>({this, &InGameNotificationManager::OnUniversalNotification});
    eventAggregator->Register<CustomLocalizedNotificationEvent>({this, &InGameNotificationManager::OnLocalizedNotification});
    eventAggregator->Register<CustomNotificationEvent>({this, &InGameNotificationManager::OnNotification});
}
void InGameNotificationManager::UnRegisterListeners(EventAggregator* eventAggregator) {
    if (!eventAggregator) return;
    eventAggregator->Unregister<CustomUniversalNotificationEvent>({this, &InGameNotificationManager::OnUniversalNotification});
    eventAggregator->Unregister<CustomLocalizedNotificationEvent>({this, &InGameNotificationManager::OnLocalizedNotification});
    eventAggregator->Unregister<CustomNotificationEvent>({this, &InGameNotificationManager::OnNotification});
}
void InGameNotificationManager::OnNotification(const CustomNotificationEvent& event) {
    if (event.TitleText.empty())
        ShowNotification(std::make_unique<InGameInfoNotification>(event.InfoText, event.Icon));
    else
        ShowNotification(std::make_unique<InGameNotification>(event.TitleText, event.InfoText, event.TitleColor, event.Icon));
}
void InGameNotificationManager::OnLocalizedNotification(const CustomLocalizedNotificationEvent& event) {
    if (event.TitleTerm.empty())
        ShowNotification(std::make_unique<LocalizedInGameInfoNotification>(event.InfoTerm, event.Icon, ParamList()));
    else
        ShowNotification(std::make_unique<LocalizedInGameNotification>(event.TitleTerm, event.InfoTerm, event.TitleColor, event.Icon, ""));
}
void InGameNotificationManager::OnUniversalNotification(const CustomUniversalNotificationEvent& event) {
    ShowNotification(std::make_unique<UniversalInGameInfoNotification>(event.Translation, event.Icon));
}

bool InGameNotificationManager::ProcessWaitingList() {
    std::erase_if(_activeNotifications, [](const auto& controller) { return !controller; });  // forgets destroyed toasts
    const bool hasSpace = static_cast<int>(_activeNotifications.size()) < MaxActiveNotifications;
    if (!_sequencer || !hasSpace || _waitingList.empty()) return false;

    const std::unique_ptr<AInGameNotification> notification = std::move(_waitingList.front());
    _waitingList.pop_front();
    ShowToast(*notification);
    return true;
}
void InGameNotificationManager::ShowToast(const AInGameNotification& notification) {
    AInGameNotificationController& controller = AcquireController();
    controller.OnComplete.AddListener({this, &InGameNotificationManager::OnControllerComplete});
    if (auto* rectangle = controller.Get<RectTransform>()) rectangle->SetAnchoredPosition({0, GetYPositionForNewNotification()});
    _activeNotifications.push_back(&controller);

    notification.Apply(controller.View());
    controller.StartAnimation(*_sequencer, DefaultSound);
    RunStacker();
}
AInGameNotificationController& InGameNotificationManager::AcquireController() {
    while (!_inactiveNotifications.empty()) {
        const Ref<AInGameNotificationController> controller = _inactiveNotifications.back();
        _inactiveNotifications.pop_back();
        if (controller) return *controller;
    }
    if (!NotificationTemplate || !NotificationTemplate->Get<AInGameNotificationController>())
        throw InvalidOperationError("the template of the notifications has no AInGameNotificationController");
    return *Instantiate(NotificationTemplate, ParentTransform)->Get<AInGameNotificationController>();
}
float InGameNotificationManager::GetYPositionForNewNotification() const {
    const auto* last = _activeNotifications.empty() ? nullptr : _activeNotifications.back()->Get<RectTransform>();
    return last ? last->AnchoredPosition().y - last->SizeDelta().y - Spacing : 0;
}
void InGameNotificationManager::OnControllerComplete(AInGameNotificationController& controller) {
    controller.OnComplete.RemoveListener({this, &InGameNotificationManager::OnControllerComplete});
    std::erase(_activeNotifications, Ref(&controller));
    _inactiveNotifications.push_back(&controller);
    ProcessWaitingList();
}

void InGameNotificationManager::RunStacker() {
    if (_ingameNotificationStacker && _ingameNotificationStacker->IsActive()) return;
    if (_ingameNotificationStacker)
        _ingameNotificationStacker->Reset();
    else
        _ingameNotificationStacker = std::make_shared<IngameNotificationStacker>(*this);
    _sequencer->AddSingleImmediate(_ingameNotificationStacker);
}
void InGameNotificationManager::MoveNotificationsUp() const {
    // The first toast moves up to 0, each other toast to the position below the previous one.
    const float distancePerFrame = Speed;
    float targetY = 0;
    for (const Ref<AInGameNotificationController>& controller : _activeNotifications) {
        auto* rectangle = controller ? controller->Get<RectTransform>() : nullptr;
        if (!rectangle) continue;
        const Vec2 position = rectangle->AnchoredPosition();
        const float newY = std::min(position.y + distancePerFrame, targetY);
        rectangle->SetAnchoredPosition({position.x, newY});
        targetY = rectangle->LocalPosition().y - rectangle->SizeDelta().y - Spacing;
    }
}

}  // namespace Orvik::CustomUI::InGameNotifications
