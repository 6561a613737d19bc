#include "benchmarks/support/Comparison.h"
#include "engine/content/Content.h"
#include "engine/scene/Instantiate.h"
#include "framework/core/game/KelmarGame.h"
#include "framework/view/window/WindowManager.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Orvik::View::Window;

namespace {

struct WindowWorld {
    WindowWorld() {
        SceneObject::Make("Game").Add<Kelmar::KelmarGame>();
        Windows = Instantiate(Content::Load<SceneObject>("Managers/Windows"))->Get<WindowManager>();
        Windows->StartRoutine(Windows->LoadingRoutine());
        World.RunFor(1);
    }
    TemporaryDataFolder Saves;
    TestWorld World;
    WindowManager* Windows;
    Ref<WindowDefinition> Definition = Content::Load<WindowDefinition>("Windows/Settings");
};

// The WindowManager keeps this window after it has been closed, and shows it again.
void OpenAndClose(benchmark::State& state) {
    const WindowWorld world;
    for (auto _ : state) {
        if (!world.Windows->OpenWindowOnRoot(world.Definition)) state.SkipWithError("the window did not open");
        world.Windows->CloseWindowImmediately(world.Definition);
    }
}
void InstantiateTemplate(benchmark::State& state) {
    const WindowWorld world;
    const auto windowTemplate = Content::Load<SceneObject>(world.Definition->ResourcePath);
    for (auto _ : state) {
        SceneObject* copy = Instantiate(windowTemplate, world.Windows->MainUI());
        copy->SetActive(true);
        DestroyNow(copy);
        Objects::FreeDestroyed();
    }
}
const Comparison windows("opening and closing a window again", OpenAndClose, "instantiating its template each time", InstantiateTemplate,
                         1);

}  // namespace
