#pragma once
#include <functional>
#include <string>

#include "engine/core/TypeBuilder.h"
#include "engine/scene/SceneObject.h"

// A component that writes every hook into one log, and may do something in each.
class Probe : public Engine::Component {
public:
    Probe() { ++Count; }
    ~Probe() override { --Count; }
    static void Describe(Engine::TypeBuilder<Probe>& type) { type.Base<Component>().Field<&Probe::Next>("Next"); }
    static std::string TakeLog() { return std::exchange(Log, {}); }

    inline static int Count = 0;  // whose memory is there
    Engine::Ref<Probe> Next;
    std::function<void(const std::string& hook)> Do;

protected:
    void OnWake() override { Say("wake"); }
    void OnEnable() override { Say("enable"); }
    void OnStart() override { Say("start"); }
    void OnFrame() override { Say("frame"); }
    void OnLateFrame() override { Say("late"); }
    void OnDisable() override { Say(GetSceneObject().IsActiveInHierarchy() ? "disable" : "disable*"); }
    void OnDestroy() override { Say("destroy"); }
    void OnParentChanged() override { Say("parent"); }

private:
    void Say(const std::string& hook) {
        Log += Name() + "." + hook + " ";
        if (Do) Do(hook);
    }
    inline static std::string Log;
};
