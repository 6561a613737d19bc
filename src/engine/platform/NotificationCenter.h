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
    DateTime FireTime = {};  // local unless it says universal
    std::optional<TimeSpan> RepeatEvery = {};
    std::string SmallIcon = {}, LargeIcon = {};
    std::optional<Engine::Color> Color = {};
};

// Messages of the game that the phone shows at their time. This class is the desktop, which shows none: it keeps them in memory and
// tells the game of those that come due while it runs.
class NotificationCenter {
public:
    virtual ~NotificationCenter() = default;
    static NotificationCenter& Current();
    static void Use(std::unique_ptr<NotificationCenter> center);  // none: the desktop

    virtual bool Initialize();  // the place to ask for permission; false: no channels follow
    virtual void RegisterChannel(const std::string& id, const std::string& name, const std::string& description, int importance);  // 0 to 4
    virtual void Send(int id, const std::string& channel, Notification notification);  // same id: replaced
    virtual void Cancel(int id);
    virtual void CancelAll();              // also those that are shown; at each start
    virtual void Step(DateTime localNow);  // Host, every frame, after pause and resume

    Signal<int, const std::string&, const Notification&> SignalArrived;  // id, channel; raised only from Step

private:
    struct Planned {
        std::string Channel;
        Notification What;
    };
    std::map<int, Planned> _planned;
    std::vector<int> _due;
};

}  // namespace Engine
