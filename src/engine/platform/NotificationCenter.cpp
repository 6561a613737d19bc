#include "engine/platform/NotificationCenter.h"

#include "engine/platform/ReplaceableService.h"

namespace Engine {

NotificationCenter& NotificationCenter::Current() { return ReplaceableService<NotificationCenter, NotificationCenter>::Current(); }
void NotificationCenter::Use(std::unique_ptr<NotificationCenter> center) {
    ReplaceableService<NotificationCenter, NotificationCenter>::Use(std::move(center));
}

bool NotificationCenter::Initialize() { return true; }
void NotificationCenter::RegisterChannel(const std::string&, const std::string&, const std::string&, int) {}

void NotificationCenter::Send(int id, const std::string& channelId, Notification notification) {
    if (notification.FireTime.Kind == DateKind::Utc) notification.FireTime = notification.FireTime.ToLocal();
    _scheduled[id] = {channelId, std::move(notification)};
}
void NotificationCenter::Cancel(int id) { _scheduled.erase(id); }
void NotificationCenter::CancelAll() { _scheduled.clear(); }

// Sets FireTime to the first repetition after `localNow`.
static void ScheduleNextRepetition(Notification& notification, DateTime localNow) {
    const std::int64_t interval = notification.RepeatInterval->Ticks;
    const std::int64_t missedCount = (localNow - notification.FireTime).Ticks / interval;
    notification.FireTime.Ticks += (missedCount + 1) * interval;
}

void NotificationCenter::Step(DateTime localNow) {
    // Listeners may schedule or cancel notifications, so collect the ids first.
    _dueIds.clear();
    for (const auto& [id, notification] : _scheduled)
        if (notification.Content.FireTime <= localNow) _dueIds.push_back(id);

    for (const int id : _dueIds) DeliverIfDue(id, localNow);
}

void NotificationCenter::DeliverIfDue(int id, DateTime localNow) {
    const auto entry = _scheduled.find(id);
    const bool isDue = entry != _scheduled.end() && entry->second.Content.FireTime <= localNow;
    if (!isDue) return;  // a listener has cancelled or replaced this notification

    const ScheduledNotification notification = entry->second;
    const bool isRepeated = notification.Content.RepeatInterval.value_or(TimeSpan{}).Ticks > 0;
    if (isRepeated)
        ScheduleNextRepetition(entry->second.Content, localNow);
    else
        _scheduled.erase(entry);
    SignalArrived.Dispatch(id, notification.ChannelId, notification.Content);
}

}  // namespace Engine
