#include "engine/platform/NotificationCenter.h"

#include "engine/platform/ReplaceableService.h"

namespace Engine {

NotificationCenter& NotificationCenter::Current() { return ReplaceableService<NotificationCenter, NotificationCenter>::Current(); }
void NotificationCenter::Use(std::unique_ptr<NotificationCenter> center) {
    ReplaceableService<NotificationCenter, NotificationCenter>::Use(std::move(center));
}

bool NotificationCenter::Initialize() { return true; }
void NotificationCenter::RegisterChannel(const std::string&, const std::string&, const std::string&, int) {}

void NotificationCenter::Send(int id, const std::string& channel, Notification notification) {
    if (notification.FireTime.Kind == DateKind::Utc) notification.FireTime = notification.FireTime.ToLocal();
    _scheduled[id] = {channel, std::move(notification)};
}
void NotificationCenter::Cancel(int id) { _scheduled.erase(id); }
void NotificationCenter::CancelAll() { _scheduled.clear(); }

void NotificationCenter::Step(DateTime localNow) {
    _due.clear();
    for (const auto& [id, scheduled] : _scheduled)
        if (scheduled.Message.FireTime <= localNow) _due.push_back(id);
    for (const int id : _due) {
        const auto found = _scheduled.find(id);  // a listener may have cancelled or replaced it
        if (found == _scheduled.end() || found->second.Message.FireTime > localNow) continue;
        const Scheduled arrived = found->second;
        if (const std::int64_t every = arrived.Message.RepeatEvery.value_or(TimeSpan{}).Ticks; every > 0) {
            const std::int64_t missed = (localNow - arrived.Message.FireTime).Ticks / every;
            found->second.Message.FireTime.Ticks += (missed + 1) * every;  // arrives once, even if several repetitions were missed
        } else {
            _scheduled.erase(found);
        }
        SignalArrived.Dispatch(id, arrived.Channel, arrived.Message);
    }
}

}  // namespace Engine
