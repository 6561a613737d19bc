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
// Static, because the callback may be registered before the manager exists.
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

static bool IsSkippedAtRandom(const NotificationProbability& entry) {
    return Utils::RandomHelper::GlobalRng().NextFloat() < entry.ChanceToSkip;
}
// Returns whether the notification would appear less than `minDistance` seconds before or after another notification. The delays are the
// seconds from now until a notification appears.
static bool IsTooClose(std::int64_t delay, const std::vector<std::int64_t>& otherDelays, int minDistance) {
    return std::ranges::any_of(otherDelays, [&](std::int64_t otherDelay) { return std::abs(otherDelay - delay) < minDistance; });
}
void NotificationsManager::RescheduleNotifications(ScheduleModes mode) {
    std::vector<std::int64_t> scheduledDelays;  // seconds until each notification that this function has scheduled
    for (const NotificationProbability& entry : NotificationPresetsByPriority) {
        if (!entry.Notification || entry.Notification->ScheduleMode != mode) continue;
        if (IsSkippedAtRandom(entry)) continue;

        // Ask the preset when the notification is due. The preset may decline.
        std::optional<NotificationOptions> options;  // set by OnRescheduleRequest()
        const std::optional<ScheduleSetup> setup = entry.Notification->OnRescheduleRequest(options);
        if (!setup) continue;

        // Notifications with a higher priority are already scheduled. Keep the required distance from them.
        const std::int64_t delay = setup->FirstTriggerInSeconds;  // normally 0 if the preset has a date instead
        if (IsTooClose(delay, scheduledDelays, entry.MinSecondsFromOtherNotifications)) continue;

        scheduledDelays.push_back(delay);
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

static bool HasEarlierDuplicate(const std::vector<NotificationProbability>& presets, std::size_t index) {
    const int id = presets[index].Notification->UniqueID;
    for (std::size_t i = 0; i < index; ++i)
        if (presets[i].Notification && presets[i].Notification->UniqueID == id) return true;
    return false;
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
// Returns a line with the names of all presets that share the ID of the preset at `index`. Returns an empty text if the ID is unique, or if
// an earlier preset has the same ID, so that each ID is reported once.
static std::string DescribeDuplicates(const std::vector<NotificationProbability>& presets, std::size_t index) {
    if (HasEarlierDuplicate(presets, index)) return "";
    const std::string laterNames = NamesOfLaterDuplicates(presets, index);
    if (laterNames.empty()) return "";
    const ALocalNotificationPreset& preset = *presets[index].Notification;
    return "\nduplicate ID " + std::to_string(preset.UniqueID) + ": " + preset.Name() + laterNames;
}
std::optional<std::string> NotificationsManager::CheckIdDuplicity() const {
    const auto& presets = NotificationPresetsByPriority;
    if (presets.empty()) return "No notification presets! (Please use NotificationPresetsByPriority, NotificationPresets is obsolete.)";

    std::string errors;
    bool hasDuplicates = false, hasEmptyElement = false;
    for (std::size_t i = 0; i < presets.size(); ++i) {
        if (!presets[i].Notification) {
            hasEmptyElement = true;
            errors += "\nEmpty array element";
            continue;
        }
        const std::string duplicates = DescribeDuplicates(presets, i);
        if (!duplicates.empty()) hasDuplicates = true;
        errors += duplicates;
    }

    if (hasDuplicates) return "ID duplication found! This will cause notification override." + errors;
    if (hasEmptyElement) return "Empty array element";
    return std::nullopt;
}

}  // namespace Orvik::Notifications
