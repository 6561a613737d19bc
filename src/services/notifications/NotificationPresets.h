#pragma once
#include <array>
#include <map>
#include <optional>
#include <string>

#include "engine/content/DataAsset.h"
#include "engine/core/Type.h"
#include "engine/text/Localization.h"
#include "framework/data/SerializableTime.h"

// Notifications that the device shows to the player, and their schedules.
namespace Orvik::Notifications {

enum class ScheduleModes : int { DoNotSchedule = 0, OnGameStart = 1, OnSwitchToBackground = 2 };
inline std::array<Engine::EnumName, 3> EnumNames(ScheduleModes) {
    return {{{"DoNotSchedule", 0}, {"OnGameStart", 1}, {"OnSwitchToBackground", 2}}};
}
enum class ScheduleTypes : int { SingleAfterSeconds = 0, SingleByDateTime = 1 };
inline std::array<Engine::EnumName, 2> EnumNames(ScheduleTypes) { return {{{"SingleAfterSeconds", 0}, {"SingleByDateTime", 1}}}; }

struct ScheduleSetup {
    static void Describe(Engine::TypeBuilder<ScheduleSetup>& type);
    ScheduleSetup() = default;
    ScheduleSetup(int seconds) : FirstTriggerInSeconds(seconds) {}
    ScheduleSetup(double seconds) : FirstTriggerInSeconds(static_cast<int>(seconds)) {}
    ScheduleSetup(float seconds) : FirstTriggerInSeconds(static_cast<int>(seconds)) {}
    ScheduleSetup(Engine::DateTime dateTime) : Type(ScheduleTypes::SingleByDateTime), FirstTrigger(dateTime) {}
    std::string PrintSchedule() const;  // "trigger in 0d, 1h, 30m, 0s"

    ScheduleTypes Type = ScheduleTypes::SingleAfterSeconds;
    int FirstTriggerInSeconds = 0;
    DataStructures::UDateTime FirstTrigger;
};

using NotificationOptions = std::map<std::string, std::string>;

class ALocalNotificationPreset : public Engine::DataAsset {
public:
    static void Describe(Engine::TypeBuilder<ALocalNotificationPreset>& type);
    // Returns when the notification is due, or nullopt if the notification should not be scheduled automatically.
    virtual std::optional<ScheduleSetup> OnRescheduleRequest(std::optional<NotificationOptions>& options);
    virtual std::string GetLocalizedTitleString() const = 0;
    virtual std::string GetLocalizedTextString() const = 0;

    int UniqueID = 0;  // a new notification replaces an earlier notification with the same ID
    ScheduleModes ScheduleMode = ScheduleModes::OnSwitchToBackground;
    std::string NotificationProfile;  // ID of the notification channel
    std::string TrackingID;
};
class LocalNotificationPreset : public ALocalNotificationPreset {  // scheduled when code calls ScheduleNotification()
public:
    static void Describe(Engine::TypeBuilder<LocalNotificationPreset>& type);
    std::string GetLocalizedTitleString() const override { return TitleTerm.ToText(); }
    std::string GetLocalizedTextString() const override { return TextTerm.ToText(); }
    Engine::LocalizedString TitleTerm, TextTerm;
};
class LocalAutoNotificationPreset : public LocalNotificationPreset {  // scheduled automatically, according to its ScheduleMode
public:
    static void Describe(Engine::TypeBuilder<LocalAutoNotificationPreset>& type);
    std::optional<Notifications::ScheduleSetup> OnRescheduleRequest(std::optional<NotificationOptions>& options) override;
    Notifications::ScheduleSetup ScheduleSetup{60};
};

}  // namespace Orvik::Notifications
