#include "engine/platform/NotificationCenter.h"

#include "engine/platform/Provided.h"

namespace Engine {

NotificationCenter& NotificationCenter::Current() { return Provided<NotificationCenter, NotificationCenter>::Current(); }
void NotificationCenter::Use(std::unique_ptr<NotificationCenter> center) {
    Provided<NotificationCenter, NotificationCenter>::Use(std::move(center));
}

bool NotificationCenter::Initialize() { return true; }
void NotificationCenter::RegisterChannel(const std::string&, const std::string&, const std::string&, int) {}

void NotificationCenter::Send(int id, const std::string& channel, Notification notification) {
    if (notification.FireTime.Kind == DateKind::Universal) notification.FireTime = notification.FireTime.ToLocal();
    _planned[id] = {channel, std::move(notification)};
}
void NotificationCenter::Cancel(int id) { _planned.erase(id); }
void NotificationCenter::CancelAll() { _planned.clear(); }

void NotificationCenter::Step(DateTime localNow) {
    _due.clear();
    for (const auto& [id, planned] : _planned)
        if (planned.What.FireTime <= localNow) _due.push_back(id);
    for (const int id : _due) {
        const auto found = _planned.find(id);  // a listener may have cancelled or replaced it
        if (found == _planned.end() || found->second.What.FireTime > localNow) continue;
        const Planned arrived = found->second;
        if (const std::int64_t every = arrived.What.RepeatEvery.value_or(TimeSpan{}).Ticks; every > 0) {
            const std::int64_t missed = (localNow - arrived.What.FireTime).Ticks / every;
            found->second.What.FireTime.Ticks += (missed + 1) * every;  // once, however many times it was missed
        } else {
            _planned.erase(found);
        }
        SignalArrived.Dispatch(id, arrived.Channel, arrived.What);
    }
}

}  // namespace Engine
