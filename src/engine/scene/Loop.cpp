#include "engine/scene/Loop.h"

#include <array>
#include <vector>

#include "engine/content/Assets.h"
#include "engine/content/Content.h"
#include "engine/core/Error.h"
#include "engine/core/RoutineRun.h"
#include "engine/core/Time.h"
#include "engine/core/TimeControl.h"
#include "engine/core/TryOrLog.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneInternals.h"
#include "engine/scene/SceneLoader.h"

namespace Engine::Loop {
namespace {

constexpr std::size_t PhaseCount = static_cast<std::size_t>(Phase::Release) + 1;

struct Callbacks {  // not a Resettable, because registrations must survive ResetStaticState()
    std::array<std::vector<void (*)(float delta, float unscaledDelta)>, PhaseCount> ByPhase;
    std::vector<void (*)()> BeforeScenes, AfterFirstWake, AtStop;
};
Callbacks& GetCallbacks() {
    static auto* callbacks = new Callbacks;
    return *callbacks;
}

void Run(Phase phase) {
    for (auto* callback : GetCallbacks().ByPhase[static_cast<std::size_t>(phase)])
        TryOrLog([&] { callback(Time::Delta(), Time::UnscaledDelta()); });
}

}  // namespace

void AddToPhase(Phase phase, void (*callback)(float, float)) {
    GetCallbacks().ByPhase[static_cast<std::size_t>(phase)].push_back(callback);
}
void AddBeforeWake(void (*callback)(SceneObject&)) { SceneInternals::AddBeforeWake(callback); }
void AddBeforeScenes(void (*callback)()) { GetCallbacks().BeforeScenes.push_back(callback); }
void AddAfterFirstWake(void (*callback)()) { GetCallbacks().AfterFirstWake.push_back(callback); }
void AddAtStop(void (*callback)()) { GetCallbacks().AtStop.push_back(callback); }

void Start(std::string_view firstScene) {
    if (Content::FindFile(firstScene).empty())
        throw InvalidOperationError("There is no first scene: the content folder has no file '" + std::string(firstScene) + ".json'.");
    for (auto* callback : GetCallbacks().BeforeScenes) TryOrLog(callback);

    Scene& scene = SceneLoader::Build(std::string(firstScene));
    if (scene.Roots().empty()) {
        SceneLoader::Close(scene);
        throw InvalidOperationError("The first scene, '" + std::string(firstScene) + ".json', contains no objects.");
    }

    SceneLoader::Activate(scene);
    for (auto* callback : GetCallbacks().AfterFirstWake) TryOrLog(callback);
}

static void UpdateScenes() {
    SceneLoader::Step();
    Assets::LoadRequestedAssets();
    SceneInternals::CallStarts();
    SceneInternals::CallFrames();
}

static void UpdateAnimations() {
    Run(Phase::Tweens);
    Routines::StepDue();
    Run(Phase::Animators);
    Run(Phase::CameraRig);  // before OnLateFrame(), which may read the camera's position
}

static void RunLateUpdates() {
    SceneInternals::CallStarts();
    SceneInternals::CallLateFrames();
    Run(Phase::LateFrame);
    SceneInternals::CallStarts();
    SceneInternals::DestroyRequestedObjects();  // before drawing, so that destroyed objects are not drawn
}

static void FreeUnusedObjects() {
    SceneInternals::DestroyRequestedObjects();
    Objects::DestroyUnusedResources();
    Run(Phase::Release);
    Objects::FreeDestroyed();
}

void Step(double realSeconds) {
    Time::Advance(realSeconds);
    Run(Phase::Physics);
    UpdateScenes();
    UpdateAnimations();
    RunLateUpdates();
    Run(Phase::Draw);
    Routines::StepAtEndOfFrame();
    FreeUnusedObjects();
}

void Stop() {
    SceneLoader::CloseAll();
    Assets::DestroyAll();
    Routines::Clear();
    SceneInternals::Clear();
    for (auto* callback : GetCallbacks().AtStop) TryOrLog(callback);
    Objects::DestroyUnusedResources();
    Objects::FreeDestroyed();
}

std::string PathOf(const Object& object) { return SceneInternals::PathOf(object); }

}  // namespace Engine::Loop
