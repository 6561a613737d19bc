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

void OpenAndClose(benchmark::State& state) {
    const WindowWorld world;
    for (auto _ : state) {
        if (!world.Windows->OpenWindowOnRoot(world.Definition)) state.SkipWithError("it does not open");
        world.Windows->CloseWindowImmediately(world.Definition);
    }
}
void CopyByHand(benchmark::State& state) {
    const WindowWorld world;
    const auto source = Content::Load<SceneObject>(world.Definition->ResourcePath);
    for (auto _ : state) {
        SceneObject* copy = Instantiate(source, world.Windows->MainUI());
        copy->SetActive(true);
        DestroyNow(copy);
        Objects::FreeDestroyed();
    }
}
const Comparison windows("a kept window opens and closes", OpenAndClose, "its template is copied by hand", CopyByHand, 1);

}  // namespace
