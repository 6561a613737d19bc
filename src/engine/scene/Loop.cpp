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

struct Work {  // stays for the whole process
    std::array<std::vector<void (*)(float, float)>, 7> Phases;
    std::vector<void (*)()> BeforeScenes, AfterFirstWake, AtStop;
};
Work& TheWork() {
    static auto* work = new Work;
    return *work;
}

void Run(Phase phase) {
    for (auto* work : TheWork().Phases[static_cast<std::size_t>(phase)]) Guarded([&] { work(Time::Delta(), Time::UnscaledDelta()); });
}

}  // namespace

void At(Phase phase, void (*work)(float, float)) { TheWork().Phases[static_cast<std::size_t>(phase)].push_back(work); }
void BeforeWake(void (*work)(SceneObject&)) { Stage::AddBeforeWake(work); }
void BeforeScenes(void (*work)()) { TheWork().BeforeScenes.push_back(work); }
void AfterFirstWake(void (*work)()) { TheWork().AfterFirstWake.push_back(work); }
void AtStop(void (*work)()) { TheWork().AtStop.push_back(work); }

void Start(std::string_view firstScene) {
    if (Content::FindFile(firstScene).empty())
        throw InvalidOperationError("There is no first scene: the content folder has no file '" + std::string(firstScene) + ".json'.");
    for (auto* work : TheWork().BeforeScenes) Guarded(work);
    Scene& scene = SceneBook::Build(std::string(firstScene));
    if (scene.Roots().empty()) {
        SceneBook::Close(scene);
        throw InvalidOperationError("There is nothing in the first scene, '" + std::string(firstScene) + ".json'.");
    }
    SceneBook::Open(scene);
    for (auto* work : TheWork().AfterFirstWake) Guarded(work);
}

// The Host has taken window events, pause and pointer before, and shows the picture afterwards.
void Step(double realSeconds) {
    Time::Advance(realSeconds);
    Run(Phase::Physics);

    SceneBook::Step();  // scenes and assets that were asked for
    Assets::Step();
    Stage::Starts();
    Stage::Frames();

    Run(Phase::Tweens);
    Routines::StepDue();
    Run(Phase::Animators);
    Run(Phase::CameraRig);  // before the late hooks, which read the camera

    Stage::Starts();
    Stage::LateFrames();
    Run(Phase::LateFrame);
    Stage::Starts();
    Stage::DestroyDoomed();  // before drawing: a list that was cleared and refilled is drawn once

    Run(Phase::Draw);
    Routines::StepAtEndOfFrame();  // saves are on their way to the disk from here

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
    for (auto* work : TheWork().AtStop) Guarded(work);
    Objects::DestroyUnheldResources();
    Objects::Free();
}

std::string PathOf(const Object& object) { return Stage::PathOf(object); }

}  // namespace Engine::Loop
