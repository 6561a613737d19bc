// Runs the scenes in tests/content/Scenes/Gallery in a hidden window, saves a picture of each scene in build/pictures/ and prints what the
// picture should show. "gallery Street" draws only the scene Street.json.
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

// Runs the game for the given game time. The game time stands still while saves are loaded, so that the speed of the disk does not affect
// the picture.
void RunFor(float seconds) {
    constexpr float FrameSeconds = 1 / 60.0f;
    for (float time = 0; time < seconds;) {
        if (AreSavesLoading()) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            Loop::Step(0);
        } else {
            Loop::Step(FrameSeconds);
            time += FrameSeconds;
        }
    }
}

// Returns false if the picture could not be taken.
bool SavePicture(const std::string& sceneName, const std::filesystem::path& pictures) {
    Content::AddFolder("test_content");
    CurrentRenderSettings().Sky = Content::Load<Material>("Materials/Sky");
    Loop::Start("Scenes/Gallery/" + sceneName);
    Loop::Step(0);

    const Picture* settings = Scenes::FindFirst<Picture>();  // can be null
    if (settings && settings->_Shadows) CurrentRenderSettings().Shadows = ShadowQuality::HardOnly;
    Kelmar::Physics::PhysicsDebugging::SetCastDrawingEnabled(settings && settings->_showsPhysicsQueries);
    RunFor(settings ? settings->_Seconds : 0.1f);

    const int width = settings ? settings->_Width : 720, height = settings ? settings->_Height : 1280;
    const std::vector<std::byte> png = CaptureScreenshotAsPng(width, height);
    Files::WriteText(pictures / (sceneName + ".png"), {reinterpret_cast<const char*>(png.data()), png.size()});
    std::printf("%-20s %s\n", sceneName.c_str(), settings ? settings->_description.c_str() : "");
    return !png.empty();
}

// Draws the scenes that no other process has drawn yet. All processes share the index of the next scene. Returns false if a scene failed.
bool DrawRemaining(const std::vector<std::string>& names, std::atomic<std::size_t>& nextIndex, const std::filesystem::path& pictures) {
    HiddenHost host(720, 1280);
    bool hasSucceeded = true;
    for (std::size_t i = nextIndex++; i < names.size(); i = nextIndex++) {
        const TemporaryDataFolder emptySaveFolder;  // so that each scene begins as a new player
        try {
            if (!SavePicture(names[i], pictures)) hasSucceeded = false;
        } catch (const std::exception& error) {
            std::printf("%-20s failed: %s\n", names[i].c_str(), error.what());
            hasSucceeded = false;
        }
        host.Restart();  // the game saves when it quits, so it must quit before the temporary folder is deleted
    }
    return hasSucceeded;
}

void RegisterGalleryTypes() {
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
    const IsolatedEnvironment environment;
    std::setvbuf(stdout, nullptr, _IOLBF, BUFSIZ);  // writes whole lines, because several processes print at the same time
    const std::filesystem::path pictures = ProgramFolder().parent_path() / "pictures";
    std::vector<std::string> names(arguments + 1, arguments + count);
    if (names.empty()) names = SortedFileStems(ProgramFolder() / "test_content" / "Scenes" / "Gallery");
    Kelmar::RegisterGame();
    RegisterGalleryTypes();

    const auto drawRemaining = [&](std::atomic<std::size_t>& nextIndex) { return DrawRemaining(names, nextIndex, pictures); };
    return RunInParallelProcesses(names.size(), drawRemaining) ? 0 : 1;
}
