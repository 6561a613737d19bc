#include "engine/scene/Loop.h"

#include <array>
#include <vector>

#include "engine/content/Assets.h"
#include "engine/content/Content.h"
#include "engine/core/Error.h"
#include "engine/core/Guarded.h"
#include "engine/core/RoutineRun.h"
#include "engine/core/Time.h"
#include "engine/core/TimeControl.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneBook.h"
#include "engine/scene/Stage.h"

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
    for (auto* work : Registered().Phases[static_cast<std::size_t>(phase)]) Guarded([&] { work(Time::Delta(), Time::UnscaledDelta()); });
}

}  // namespace

void At(Phase phase, void (*work)(float, float)) { Registered().Phases[static_cast<std::size_t>(phase)].push_back(work); }
void BeforeWake(void (*work)(SceneObject&)) { Stage::AddBeforeWake(work); }
void BeforeScenes(void (*work)()) { Registered().BeforeScenes.push_back(work); }
void AfterFirstWake(void (*work)()) { Registered().AfterFirstWake.push_back(work); }
void AtStop(void (*work)()) { Registered().AtStop.push_back(work); }

void Start(std::string_view firstScene) {
    if (Content::FindFile(firstScene).empty())
        throw InvalidOperationError("There is no first scene: the content folder has no file '" + std::string(firstScene) + ".json'.");
    for (auto* work : Registered().BeforeScenes) Guarded(work);
    Scene& scene = SceneBook::Build(std::string(firstScene));
    if (scene.Roots().empty()) {
        SceneBook::Close(scene);
        throw InvalidOperationError("There is nothing in the first scene, '" + std::string(firstScene) + ".json'.");
    }
    SceneBook::Open(scene);
    for (auto* work : Registered().AfterFirstWake) Guarded(work);
}

// Called by the Host, which handles window events and input before, and shows the image afterwards.
void Step(double realSeconds) {
    Time::Advance(realSeconds);
    Run(Phase::Physics);

    SceneBook::Step();
    Assets::Step();
    Stage::CallStarts();
    Stage::CallFrames();

    Run(Phase::Tweens);
    Routines::StepDue();
    Run(Phase::Animators);
    Run(Phase::CameraRig);  // before OnLateFrame, where the camera is read

    Stage::CallStarts();
    Stage::CallLateFrames();
    Run(Phase::LateFrame);
    Stage::CallStarts();
    Stage::DestroyDoomed();  // before drawing, so that a list that was cleared and refilled is not drawn with its old entries

    Run(Phase::Draw);
    Routines::StepAtEndOfFrame();  // this is also when changed saves are written

    Stage::DestroyDoomed();
    Objects::DestroyUnheldResources();
    Run(Phase::Release);
    Objects::Free();
}

void Stop() {
    SceneBook::CloseAll();
    Assets::EndAll();
    Routines::Clear();
    Stage::Clear();
    for (auto* work : Registered().AtStop) Guarded(work);
    Objects::DestroyUnheldResources();
    Objects::Free();
}

std::string PathOf(const Object& object) { return Stage::PathOf(object); }

}  // namespace Engine::Loop
