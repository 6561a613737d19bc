#include "services/notifications/NotificationsManager.h"

#include <algorithm>
#include <cstdlib>

#include "engine/core/Resettable.h"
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

// ---- Callbacks from the phone's back-end

struct NotificationsManager::CallbackState {
    std::optional<std::string> PushToken;
    PushCallback OnPush;
    ClickedCallback OnClicked;
};
NotificationsManager::CallbackState& NotificationsManager::Callbacks() {
    static constinit Resettable<CallbackState> state;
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
    // The callback may be registered before or after the player has clicked a notification. Wait for both.
    const auto* manager = Core::AGame::Service<NotificationsManager>();
    const bool isReady = Callbacks().OnClicked && manager && manager->_clickedNotification;
    if (!isReady) return;

    const Ref<ALocalNotificationPreset> preset = manager->GetNotificationPresetByID(manager->_clickedNotification->UniqueID);
    if (!preset) return;

    // Remove the callback before calling it, because a callback may register another callback.
    const ClickedCallback onClicked = std::exchange(Callbacks().OnClicked, {});
    onClicked(*preset);
}

// ---- Scheduling

void NotificationsManager::RescheduleNotifications(ScheduleModes mode) {
    std::vector<std::int64_t> scheduledSeconds;  // FirstTriggerInSeconds of each notification that this function has scheduled
    for (const NotificationProbability& entry : NotificationPresetsByPriority) {
        if (!entry.Notification || entry.Notification->ScheduleMode != mode) continue;

        const bool isSkippedAtRandom = Utils::RandomHelper::GlobalRng().NextFloat() < entry.ChanceToSkip;
        if (isSkippedAtRandom) continue;

        // Ask the preset when the notification is due. The preset may decline.
        std::optional<NotificationOptions> options;
        const std::optional<ScheduleSetup> setup = entry.Notification->OnRescheduleRequest(options);
        if (!setup) continue;

        // Skip the preset if its notification would appear too soon before or after one with a higher priority. If the preset
        // has a date, `seconds` is normally 0, so the notification is treated as if it were due now.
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
    for (const NotificationProbability& entry : NotificationPresetsByPriority) {
        const bool hasMode = entry.Notification && entry.Notification->ScheduleMode == mode;
        if (hasMode) Implementation->CancelNotification(entry.Notification->UniqueID);
    }
}
Ref<ALocalNotificationPreset> NotificationsManager::GetNotificationPresetByID(int id) const {
    for (const NotificationProbability& entry : NotificationPresetsByPriority)
        if (entry.Notification && entry.Notification->UniqueID == id) return entry.Notification;
    return {};
}

// Returns the names of all presets after `index` that have the same ID as the preset at `index`: ", Name1, Name2".
static std::string NamesOfLaterDuplicates(const std::vector<NotificationProbability>& presets, std::size_t index) {
    std::string names;
    for (std::size_t i = index + 1; i < presets.size(); ++i) {
        const bool isDuplicate = presets[i].Notification && presets[i].Notification->UniqueID == presets[index].Notification->UniqueID;
        if (isDuplicate) names += ", " + presets[i].Notification->Name();
    }
    return names;
}
std::optional<std::string> NotificationsManager::CheckIdDuplicity() const {
    const auto& presets = NotificationPresetsByPriority;
    if (presets.empty()) return "No notification presets! (Please use NotificationPresetsByPriority, NotificationPresets is obsolete.)";

    std::string report = "ID duplication found! This will cause notification override.";
    std::vector<int> duplicateIds;
    bool hasEmptyElement = false;
    for (std::size_t i = 0; i < presets.size(); ++i) {
        if (!presets[i].Notification) {
            hasEmptyElement = true;
            report += "\nEmpty array element";
            continue;
        }

        // Report each duplicate ID once, with the names of all presets that use it.
        const int id = presets[i].Notification->UniqueID;
        const bool isReported = std::ranges::find(duplicateIds, id) != duplicateIds.end();
        if (isReported) continue;

        const std::string duplicateNames = NamesOfLaterDuplicates(presets, i);
        if (duplicateNames.empty()) continue;
        duplicateIds.push_back(id);
        report += "\nduplicate ID " + std::to_string(id) + ": " + presets[i].Notification->Name() + duplicateNames;
    }

    if (!duplicateIds.empty()) return report;
    if (hasEmptyElement) return "Empty array element";
    return std::nullopt;
}

}  // namespace Orvik::Notifications
