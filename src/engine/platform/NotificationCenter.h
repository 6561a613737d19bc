#pragma once
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/DateTime.h"
#include "engine/core/MathTypes.h"
#include "engine/core/Signal.h"

namespace Engine {

struct Notification {
    std::string Title = {}, Text = {};
    DateTime FireTime = {};                       // in local time, unless the Kind of this DateTime is Utc
    std::optional<TimeSpan> RepeatInterval = {};  // nullopt if the notification is not repeated
    std::string SmallIcon = {}, LargeIcon = {};
    std::optional<Engine::Color> Color = {};
};

// Schedules notifications, which a phone shows to the player even while the game is closed. The base class shows no notifications, but
// raises SignalArrived if a notification becomes due while the game runs.
class NotificationCenter {
public:
    virtual ~NotificationCenter() = default;
    static NotificationCenter& Current();
    static void Use(std::unique_ptr<NotificationCenter> center);  // null restores the base class

    virtual bool Initialize();  // may ask the player for permission; returns false if notifications are not allowed
    // Players can turn each channel on or off in the settings of the phone. The importance ranges from 0 (none) to 4 (high).
    virtual void RegisterChannel(const std::string& id, const std::string& name, const std::string& description, int importance);
    // Schedules a notification. Replaces any scheduled notification with the same id.
    virtual void Send(int id, const std::string& channelId, Notification notification);
    virtual void Cancel(int id);           // removes the notification even if the phone is already showing it
    virtual void CancelAll();              // also removes notifications that the phone is already showing
    virtual void Step(DateTime localNow);  // called by Host in every frame

    Signal<int, const std::string&, const Notification&> SignalArrived;  // raised in Step() with id, channel id and notification

private:
    struct ScheduledNotification {
        std::string ChannelId;
        Notification Content;
    };
    void DeliverIfDue(int id, DateTime localNow);

    std::map<int, ScheduledNotification> _scheduled;  // by id
    std::vector<int> _dueIds;                         // used by Step(); a member, so that the memory is reused
};

}  // namespace Engine
