#include "services/notifications/NotificationPresets.h"

#include "engine/core/Error.h"
#include "engine/core/Text.h"

using namespace Engine;

namespace Orvik::Notifications {

void ScheduleSetup::Describe(TypeBuilder<ScheduleSetup>& type) {
    type.Field<&ScheduleSetup::Type>("Type")
        .Field<&ScheduleSetup::FirstTriggerInSeconds>("FirstTriggerInSeconds")
        .Field<&ScheduleSetup::FirstTrigger>("FirstTrigger");
}

static std::string FormatDelay(std::int64_t totalSeconds) {
    constexpr std::int64_t minute = 60, hour = 60 * minute, day = 24 * hour;
    const std::int64_t days = totalSeconds / day;
    const std::int64_t hours = totalSeconds % day / hour;
    const std::int64_t minutes = totalSeconds % hour / minute;
    const std::int64_t seconds = totalSeconds % minute;
    return Text::Format("trigger in {0}d, {1}h, {2}m, {3}s", {days, hours, minutes, seconds});
}

std::string ScheduleSetup::PrintSchedule() const {
    constexpr std::int64_t ticksPerSecond = 10'000'000;
    switch (Type) {
        case ScheduleTypes::SingleAfterSeconds:
            return FormatDelay(FirstTriggerInSeconds);
        case ScheduleTypes::SingleByDateTime:
            return FormatDelay((DateTime(FirstTrigger) - DateTime::Now()).Ticks / ticksPerSecond);
    }
    throw ArgumentRangeError("Type", static_cast<int>(Type));
}

void ALocalNotificationPreset::Describe(TypeBuilder<ALocalNotificationPreset>& type) {
    type.Base<DataAsset>()
        .Field<&ALocalNotificationPreset::UniqueID>("UniqueID")
        .Field<&ALocalNotificationPreset::ScheduleMode>("ScheduleMode")
        .Field<&ALocalNotificationPreset::NotificationProfile>("NotificationProfile")
        .Field<&ALocalNotificationPreset::TrackingID>("TrackingID");
}
std::optional<ScheduleSetup> ALocalNotificationPreset::OnRescheduleRequest(std::optional<NotificationOptions>& options) {
    options.reset();
    return std::nullopt;
}
void LocalNotificationPreset::Describe(TypeBuilder<LocalNotificationPreset>& type) {
    type.Base<ALocalNotificationPreset>()
        .Field<&LocalNotificationPreset::TitleTerm>("TitleTerm")
        .Field<&LocalNotificationPreset::TextTerm>("TextTerm");
}
void LocalAutoNotificationPreset::Describe(TypeBuilder<LocalAutoNotificationPreset>& type) {
    type.Base<LocalNotificationPreset>().Field<&LocalAutoNotificationPreset::ScheduleSetup>("ScheduleSetup");
}
std::optional<ScheduleSetup> LocalAutoNotificationPreset::OnRescheduleRequest(std::optional<NotificationOptions>& options) {
    options.reset();
    return ScheduleSetup;
}

}  // namespace Orvik::Notifications
