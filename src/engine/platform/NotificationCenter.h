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
    DateTime FireTime = {};  // local time, unless its Kind is Universal
    std::optional<TimeSpan> RepeatEvery = {};
    std::string SmallIcon = {}, LargeIcon = {};
    std::optional<Engine::Color> Color = {};
};

// Schedules notifications, which the phone shows to the player even while the game is closed. This base class is used on desktops and shows
// none: it only raises SignalArrived for those that become due while the game runs.
class NotificationCenter {
public:
    virtual ~NotificationCenter() = default;
    static NotificationCenter& Current();
    static void Use(std::unique_ptr<NotificationCenter> center);  // null: the base class

    virtual bool Initialize();  // asks the player for permission on a phone; if false, no channels are registered
    virtual void RegisterChannel(const std::string& id, const std::string& name, const std::string& description, int importance);  // 0 to 4
    virtual void Send(int id, const std::string& channel, Notification notification);  // replaces the notification with the same id
    virtual void Cancel(int id);
    virtual void CancelAll();              // also removes those that are on display; called at each start
    virtual void Step(DateTime localNow);  // called by Host in every frame, after Application::SignalPaused

    Signal<int, const std::string&, const Notification&> SignalArrived;  // id, channel, notification; raised only in Step()

private:
    struct Scheduled {
        std::string Channel;
        Notification Message;
    };
    std::map<int, Scheduled> _scheduled;  // by id
    std::vector<int> _due;                // only used in Step(); a member, so that its memory is reused
};

}  // namespace Engine
