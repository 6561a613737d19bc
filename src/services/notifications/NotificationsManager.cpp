#include "services/notifications/NotificationsManager.h"

#include <algorithm>
#include <cstdlib>

#include "engine/core/ProcessState.h"
#include "framework/data/RandomHelper.h"

using namespace Engine;

namespace Orvik::Notifications {

void NotificationProbability::Describe(TypeBuilder<NotificationProbability>& type) {
    type.Field<&NotificationProbability::Notification>("Notification")
        .Field<&NotificationProbability::MinSecondsFromOtherNotifications>("MinSecondsFromOtherNotifications")
        .Field<&NotificationProbability::ChanceToSkip>("ChanceToSkip");
}
void NotificationsManager::Describe(TypeBuilder<NotificationsManager>& type) {
    type.Base<AServiceManager>()
        .Field<&NotificationsManager::Implementation>("Implementation")
        .Field<&NotificationsManager::Enabled>("Enabled")
        .Field<&NotificationsManager::RegisterForPush>("RegisterForPush")
        .Field<&NotificationsManager::NotificationPresetsByPriority>("NotificationPresetsByPriority");
}
void NotificationsManager::OnWake() {
    AServiceManager::OnWake();
    if (Enabled && Implementation) Implementation->Initialize(*this, RegisterForPush);
}

// ---- From the device

struct NotificationsManager::CallbackState {
    std::optional<std::string> PushToken;
    PushCallback OnPush;
    ClickedCallback OnClicked;
};
NotificationsManager::CallbackState& NotificationsManager::Callbacks() {
    static constinit ProcessState<CallbackState> state;
    return *state;
}

void NotificationsManager::OnInitialized() {
    if (Implementation) Implementation->CancelAllNotifications();
    RescheduleNotifications(ScheduleModes::OnGameStart);
}
void NotificationsManager::OnNotificationClicked(const ReceivedNotificationInfo& notification) {
    _clickedNotification = notification;
    CallClickedCallbackIfReady();
}
void NotificationsManager::OnReceivedNotifications(const std::vector<ReceivedNotificationInfo>& notifications) {
    _receivedNotifications = notifications;
}
void NotificationsManager::OnRegistrationIdReceived(const std::string&, const std::string& registrationId) {
    Callbacks().PushToken = registrationId;
    CallPushCallbackIfReady();
}
void NotificationsManager::OnApplicationPause(bool isPaused) {
    if (isPaused)
        RescheduleNotifications(ScheduleModes::OnSwitchToBackground);
    else
        CancelNotificationInMode(ScheduleModes::OnSwitchToBackground);
}

void NotificationsManager::RegisterPushNotificationsWhenReady(PushCallback callback) {
    Callbacks().OnPush = std::move(callback);
    CallPushCallbackIfReady();
}
void NotificationsManager::CallPushCallbackIfReady() {
    const CallbackState state = Callbacks();  // a copy, because the callback may register another one
    if (state.PushToken) state.OnPush(*state.PushToken);
}
void NotificationsManager::RegisterOnClickedNotificationWhenReady(ClickedCallback callback) {
    Callbacks().OnClicked = std::move(callback);
    CallClickedCallbackIfReady();
}
void NotificationsManager::UnRegisterOnClickedNotificationWhenReady() { Callbacks().OnClicked = {}; }
void NotificationsManager::CallClickedCallbackIfReady() {
    const auto* manager = Core::AGame::Service<NotificationsManager>();
    if (!Callbacks().OnClicked || !manager || !manager->_clickedNotification) return;
    if (const auto preset = manager->GetNotificationPresetByID(manager->_clickedNotification->UniqueID))
        std::exchange(Callbacks().OnClicked, {})(*preset);
}

// ---- Scheduling

void NotificationsManager::RescheduleNotifications(ScheduleModes mode) {
    std::vector<std::int64_t> scheduledSeconds;  // from now; 0 for a preset with a date
    for (const NotificationProbability& entry : NotificationPresetsByPriority) {
        if (!entry.Notification || entry.Notification->ScheduleMode != mode) continue;
        if (Utils::RandomHelper::GlobalRng().NextFloat() < entry.ChanceToSkip) continue;

        std::optional<NotificationOptions> options;
        const std::optional<ScheduleSetup> setup = entry.Notification->OnRescheduleRequest(options);
        if (!setup) continue;
        const std::int64_t seconds = setup->FirstTriggerInSeconds;
        const auto isTooClose = [&](std::int64_t other) { return std::abs(other - seconds) < entry.MinSecondsFromOtherNotifications; };
        if (std::ranges::any_of(scheduledSeconds, isTooClose)) continue;
        scheduledSeconds.push_back(seconds);
        ScheduleNotification(*entry.Notification, *setup, options);
    }
}
void NotificationsManager::ScheduleNotification(const ALocalNotificationPreset& preset, const ScheduleSetup& setup,
                                                const std::optional<NotificationOptions>& options) {
    if (!Implementation) return;
    const auto schedule = [&](auto trigger) {
        Implementation->ScheduleNotification(trigger, preset.GetLocalizedTitleString(), preset.GetLocalizedTextString(), preset.UniqueID,
                                             options, preset.NotificationProfile);
    };
    if (setup.Type == ScheduleTypes::SingleByDateTime)
        schedule(DateTime(setup.FirstTrigger));
    else if (setup.Type == ScheduleTypes::SingleAfterSeconds)
        schedule(setup.FirstTriggerInSeconds);
    else
        throw ArgumentRangeError("Type", static_cast<int>(setup.Type));
}
void NotificationsManager::CancelNotificationInMode(ScheduleModes mode) {
    if (!Implementation) return;
    for (const NotificationProbability& each : NotificationPresetsByPriority)
        if (each.Notification && each.Notification->ScheduleMode == mode) Implementation->CancelNotification(each.Notification->UniqueID);
}
Ref<ALocalNotificationPreset> NotificationsManager::GetNotificationPresetByID(int id) const {
    for (const NotificationProbability& each : NotificationPresetsByPriority)
        if (each.Notification && each.Notification->UniqueID == id) return each.Notification;
    return {};
}

std::optional<std::string> NotificationsManager::CheckIdDuplicity() const {
    const auto& presets = NotificationPresetsByPriority;
    if (presets.empty()) return "No notification presets! (Please use NotificationPresetsByPriority, NotificationPresets is obsolete.)";
    std::string text = "ID duplication found! This will cause notification override.";
    std::vector<int> reported;
    bool hasEmptyElement = false;
    for (std::size_t i = 0; i < presets.size(); ++i) {
        if (!presets[i].Notification) {
            hasEmptyElement = true;
            text += "\nEmpty array element";
            continue;
        }
        const int id = presets[i].Notification->UniqueID;
        if (std::ranges::find(reported, id) != reported.end()) continue;
        std::string duplicateNames;
        for (std::size_t k = i + 1; k < presets.size(); ++k)
            if (presets[k].Notification && presets[k].Notification->UniqueID == id)
                duplicateNames += ", " + presets[k].Notification->Name();
        if (duplicateNames.empty()) continue;
        reported.push_back(id);
        text += "\nduplicate ID " + std::to_string(id) + ": " + presets[i].Notification->Name() + duplicateNames;
    }
    if (!reported.empty()) return text;
    return hasEmptyElement ? std::optional<std::string>("Empty array element") : std::nullopt;
}

}  // namespace Orvik::Notifications
