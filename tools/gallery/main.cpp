// Runs the scenes in tests/content/Scenes/Gallery in a hidden window, saves a picture of each scene in build/pictures/ and prints what the
// picture should show. "gallery Street" draws only the scene Street.json.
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
#include "game/playback/SceneRenderSettings.h"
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

// Runs the game for the given game time. The game time does not advance while saves are loading, so that the speed of the disk does not
// affect the picture.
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

// Returns the settings in the current scene. If the scene has none, adds the default settings to it.
const Picture& FindOrAddPictureSettings() {
    const Picture* settings = Scenes::FindFirst<Picture>();
    return settings ? *settings : SceneObject::Make("Picture").Add<Picture>();
}

// If the scene contains the background of a world, applies the sky and the fog that this background defines for levels.
void ApplySkyOfWorld() {
    Kelmar::SceneRenderSettings settings;
    if (Kelmar::SceneRenderSettings::TryGet("Level", settings)) settings.ApplyToCurrentScene();
}

// Returns false if the picture could not be taken.
bool SavePicture(const std::string& sceneName, const std::filesystem::path& pictureFolder) {
    Content::AddFolder("test_content");
    CurrentRenderSettings().Sky = Content::Load<Material>("Materials/Sky");
    Loop::Start("Scenes/Gallery/" + sceneName);
    Loop::Step(0);

    const Picture& settings = FindOrAddPictureSettings();
    if (settings._Shadows) CurrentRenderSettings().Shadows = ShadowQuality::HardOnly;
    ApplySkyOfWorld();
    Kelmar::Physics::PhysicsDebugging::SetCastDrawingEnabled(settings._showsPhysicsQueries);
    RunFor(settings._Seconds);

    const std::vector<std::byte> png = CaptureScreenshotAsPng(settings._Width, settings._Height);
    Files::WriteText(pictureFolder / (sceneName + ".png"), {reinterpret_cast<const char*>(png.data()), png.size()});
    std::printf("%-20s %s\n", sceneName.c_str(), settings._description.c_str());
    return !png.empty();
}

// Draws one scene after the other until this and the other processes have taken all scenes. Returns false if a scene of this process
// failed.
bool DrawScenes(const std::vector<std::string>& sceneNames, const TakeNextIndex& takeNextIndex,
                const std::filesystem::path& pictureFolder) {
    HiddenHost host(720, 1280);
    bool hasSucceeded = true;
    while (const std::optional<std::size_t> index = takeNextIndex()) {
        const std::string& sceneName = sceneNames[*index];
        const TemporaryDataFolder emptySaveFolder;  // so that each scene begins as a new player
        try {
            if (!SavePicture(sceneName, pictureFolder)) hasSucceeded = false;
        } catch (const std::exception& error) {
            std::printf("%-20s failed: %s\n", sceneName.c_str(), error.what());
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
    const std::filesystem::path pictureFolder = ProgramFolder().parent_path() / "pictures";
    std::vector<std::string> sceneNames(arguments + 1, arguments + count);
    if (sceneNames.empty()) sceneNames = SortedFileStems(ProgramFolder() / "test_content" / "Scenes" / "Gallery");
    Kelmar::RegisterGame();
    RegisterGalleryTypes();

    const auto drawScenes = [&](const TakeNextIndex& takeNextIndex) { return DrawScenes(sceneNames, takeNextIndex, pictureFolder); };
    const bool hasSucceeded = RunInParallelProcesses(sceneNames.size(), drawScenes);
    return hasSucceeded ? 0 : 1;
}
