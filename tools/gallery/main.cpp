// Runs the scenes in tests/content/Scenes/Gallery without a window, saves a picture of each in build/pictures/ and prints what it should
// show. Names as arguments select scenes: gallery Street.
#include <atomic>
#include <chrono>
#include <cstdio>
#include <filesystem>
#include <string>
#include <thread>
#include <vector>

#include "diagnostics/debug/PhysicsDebugging.h"
#include "engine/content/Content.h"
#include "engine/platform/Files.h"
#include "engine/platform/ProgramFolder.h"
#include "engine/render/Camera.h"
#include "engine/render/Light.h"
#include "engine/scene/Loop.h"
#include "engine/scene/Scene.h"
#include "game/RegisterGame.h"
#include "tests/support/HiddenHost.h"
#include "tests/support/IsolatedEnvironment.h"
#include "tests/support/Processes.h"
#include "tests/support/Screenshot.h"
#include "tools/gallery/AtStart.h"
#include "tools/gallery/BannerBelow.h"
#include "tools/gallery/Belongings.h"
#include "tools/gallery/Flying.h"
#include "tools/gallery/Gift.h"
#include "tools/gallery/Gunfire.h"
#include "tools/gallery/HalfSwiped.h"
#include "tools/gallery/Missions.h"
#include "tools/gallery/Painted.h"
#include "tools/gallery/PathRunner.h"
#include "tools/gallery/Picture.h"
#include "tools/gallery/Reader.h"
#include "tools/gallery/Saves.h"
#include "tools/gallery/ShownView.h"
#include "tools/gallery/Toasts.h"
#include "tools/gallery/Visit.h"

using namespace Engine;

void Picture::Describe(TypeBuilder<Picture>& type) {
    type.Base<Component>()
        .Field<&Picture::_description>("_Shows")
        .Field<&Picture::_Seconds>("_Seconds")
        .Field<&Picture::_Width>("_Width")
        .Field<&Picture::_Height>("_Height")
        .Field<&Picture::_Shadows>("_Shadows")
        .Field<&Picture::_showsPhysicsQueries>("_Casts");
}

namespace {

bool SavePicture(const std::string& name, const std::filesystem::path& pictures) {
    Content::AddFolder("test_content");
    CurrentRenderSettings().Sky = Content::Load<Material>("Materials/Sky");
    Loop::Start("Scenes/Gallery/" + name);
    Loop::Step(0);
    const Picture* settings = Scenes::FindFirst<Picture>();
    if (settings && settings->_Shadows) CurrentRenderSettings().Shadows = ShadowQuality::HardOnly;
    Kelmar::Physics::PhysicsDebugging::SetCastDrawingEnabled(settings && settings->_showsPhysicsQueries);
    const float seconds = settings ? settings->_Seconds : 0.1f;
    for (float time = 0; time < seconds;) {
        const float step = AreSavesLoading() ? 0 : 1 / 60.0f;
        if (step == 0) std::this_thread::sleep_for(std::chrono::milliseconds(1));
        Loop::Step(step);
        time += step;
    }
    const std::vector<std::byte> png =
        settings ? CaptureScreenshotAsPng(settings->_Width, settings->_Height) : CaptureScreenshotAsPng(720, 1280);
    Files::WriteText(pictures / (name + ".png"), {reinterpret_cast<const char*>(png.data()), png.size()});
    std::printf("%-20s %s\n", name.c_str(), settings ? settings->_description.c_str() : "");
    return !png.empty();
}

// Draws scenes until all are done. Several processes share the index of the next scene.
bool DrawRemaining(const std::vector<std::string>& names, std::atomic<std::size_t>& next, const std::filesystem::path& pictures) {
    HiddenHost host(720, 1280);
    bool hasSucceeded = true;
    for (std::size_t i; (i = next++) < names.size();) {
        const TemporaryDataFolder noSaves;
        try {
            hasSucceeded &= SavePicture(names[i], pictures);
        } catch (const std::exception& error) {
            std::printf("%-20s failed: %s\n", names[i].c_str(), error.what());
            hasSucceeded = false;
        }
        host.Restart();  // quits the game, which saves, before the temporary folder is deleted
    }
    return hasSucceeded;
}

void RegisterGallery() {
    RegisterType<Picture>();
    RegisterType<Missions>();
    RegisterType<Painted>();
    RegisterType<Flying>();
    RegisterType<PathRunner>();
    RegisterType<AtStart>();
    RegisterType<BannerBelow>();
    RegisterType<Belongings>();
    RegisterType<Gift>();
    RegisterType<Gunfire>();
    RegisterType<HalfSwiped>();
    RegisterType<Reader>();
    RegisterType<ShownView>();
    RegisterType<GalleryToast>();
    RegisterType<Toasts>();
    RegisterType<Visit>();
}

}  // namespace

int main(int count, char** arguments) {
    const IsolatedEnvironment machine;
    std::setvbuf(stdout, nullptr, _IOLBF, BUFSIZ);  // keeps the output of the processes from mixing within a line
    const std::filesystem::path pictures = ProgramFolder().parent_path() / "pictures";
    std::vector<std::string> names(arguments + 1, arguments + count);
    if (names.empty()) names = SortedFileStems(ProgramFolder() / "test_content" / "Scenes" / "Gallery");
    Kelmar::RegisterGame();
    RegisterGallery();

    const auto drawRemaining = [&](std::atomic<std::size_t>& next) { return DrawRemaining(names, next, pictures); };
    return RunInParallelProcesses(names.size(), drawRemaining) ? 0 : 1;
}
