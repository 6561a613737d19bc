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

struct Registrations {  // not a ProcessState, as they outlast ResetProcessState()
    std::array<std::vector<void (*)(float, float)>, 7> Phases;
    std::vector<void (*)()> BeforeScenes, AfterFirstWake, AtStop;
};
Registrations& Registered() {
    static auto* registrations = new Registrations;
    return *registrations;
}

void Run(Phase phase) {
    for (auto* work : Registered().Phases[static_cast<std::size_t>(phase)]) TryOrLog([&] { work(Time::Delta(), Time::UnscaledDelta()); });
}

}  // namespace

void AddToPhase(Phase phase, void (*work)(float, float)) { Registered().Phases[static_cast<std::size_t>(phase)].push_back(work); }
void AddBeforeWake(void (*work)(SceneObject&)) { SceneInternals::AddBeforeWake(work); }
void AddBeforeScenes(void (*work)()) { Registered().BeforeScenes.push_back(work); }
void AddAfterFirstWake(void (*work)()) { Registered().AfterFirstWake.push_back(work); }
void AddAtStop(void (*work)()) { Registered().AtStop.push_back(work); }

void Start(std::string_view firstScene) {
    if (Content::FindFile(firstScene).empty())
        throw InvalidOperationError("There is no first scene: the content folder has no file '" + std::string(firstScene) + ".json'.");
    for (auto* work : Registered().BeforeScenes) TryOrLog(work);
    Scene& scene = SceneLoader::Build(std::string(firstScene));
    if (scene.Roots().empty()) {
        SceneLoader::Close(scene);
        throw InvalidOperationError("There is nothing in the first scene, '" + std::string(firstScene) + ".json'.");
    }
    SceneLoader::Open(scene);
    for (auto* work : Registered().AfterFirstWake) TryOrLog(work);
}

// Called by the Host, which handles window events and input before, and shows the image afterwards.
void Step(double realSeconds) {
    Time::Advance(realSeconds);
    Run(Phase::Physics);

    SceneLoader::Step();
    Assets::LoadRequestedAssets();
    SceneInternals::CallStarts();
    SceneInternals::CallFrames();

    Run(Phase::Tweens);
    Routines::StepDue();
    Run(Phase::Animators);
    Run(Phase::CameraRig);  // before OnLateFrame, where the camera is read

    SceneInternals::CallStarts();
    SceneInternals::CallLateFrames();
    Run(Phase::LateFrame);
    SceneInternals::CallStarts();
    SceneInternals::DestroyRequestedObjects();  // before drawing, so that a list that was cleared and refilled is not drawn with its old
                                                // entries

    Run(Phase::Draw);
    Routines::StepAtEndOfFrame();  // this is also when changed saves are written

    SceneInternals::DestroyRequestedObjects();
    Objects::DestroyUnheldResources();
    Run(Phase::Release);
    Objects::FreeDestroyed();
}

void Stop() {
    SceneLoader::CloseAll();
    Assets::DestroyAll();
    Routines::Clear();
    SceneInternals::Clear();
    for (auto* work : Registered().AtStop) TryOrLog(work);
    Objects::DestroyUnheldResources();
    Objects::FreeDestroyed();
}

std::string PathOf(const Object& object) { return SceneInternals::PathOf(object); }

}  // namespace Engine::Loop
