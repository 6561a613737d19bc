#pragma once
#include <functional>
#include <string>

#include "engine/core/TypeBuilder.h"
#include "engine/scene/SceneObject.h"

// Logs the calls of its hooks, such as "Hero.wake Hero.enable ", and can run a function in each of them. "disable*" means that the object
// itself is no longer active.
class Probe : public Engine::Component {
public:
    Probe() { ++Count; }
    ~Probe() override { --Count; }
    static void Describe(Engine::TypeBuilder<Probe>& type) { type.Base<Component>().Field<&Probe::Next>("Next"); }
    static std::string ConsumeLog() { return std::exchange(Log, {}); }

    inline static int Count = 0;  // number of probes in memory, including destroyed ones whose memory has not been freed yet
    Engine::Ref<Probe> Next;
    std::function<void(const std::string& hook)> OnHook;

protected:
    void OnWake() override { ReportHook("wake"); }
    void OnEnable() override { ReportHook("enable"); }
    void OnStart() override { ReportHook("start"); }
    void OnFrame() override { ReportHook("frame"); }
    void OnLateFrame() override { ReportHook("late"); }
    void OnDisable() override { ReportHook(GetSceneObject().IsActiveInHierarchy() ? "disable" : "disable*"); }
    void OnDestroy() override { ReportHook("destroy"); }
    void OnParentChanged() override { ReportHook("parent"); }

private:
    void ReportHook(const std::string& hook) {
        Log += Name() + "." + hook + " ";
        if (OnHook) OnHook(hook);
    }
    inline static std::string Log;
};
