// Runs every scene below tests/content/Scenes/Gallery without a window and leaves a picture of each in build/pictures/. With names as
// arguments, only those: gallery Street. Says what each picture should show.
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
#include "tests/support/AnyMachine.h"
#include "tests/support/HiddenHost.h"
#include "tests/support/Photograph.h"
#include "tests/support/Processes.h"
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
        .Field<&Picture::_Shows>("_Shows")
        .Field<&Picture::_Seconds>("_Seconds")
        .Field<&Picture::_Width>("_Width")
        .Field<&Picture::_Height>("_Height")
        .Field<&Picture::_Shadows>("_Shadows")
        .Field<&Picture::_Casts>("_Casts");
}

namespace {

bool Show(const std::string& name, const std::filesystem::path& into) {
    Content::AddFolder("test_content");
    CurrentRenderSettings().Sky = Content::Load<Material>("Materials/Sky");
    Loop::Start("Scenes/Gallery/" + name);
    Loop::Step(0);
    const Picture* about = Scenes::FindFirst<Picture>();
    if (about && about->_Shadows) CurrentRenderSettings().Shadows = ShadowQuality::HardOnly;
    Kelmar::Physics::PhysicsDebugging::SetShowsCasts(about && about->_Casts);
    const float seconds = about ? about->_Seconds : 0.1f;
    for (float time = 0; time < seconds;) {
        const float step = AreSavesLoading() ? 0 : 1 / 60.0f;
        if (step == 0) std::this_thread::sleep_for(std::chrono::milliseconds(1));
        Loop::Step(step);
        time += step;
    }
    const std::vector<std::byte> png = about ? Photograph(about->_Width, about->_Height) : Photograph(720, 1280);
    Files::WriteText(into / (name + ".png"), {reinterpret_cast<const char*>(png.data()), png.size()});
    std::printf("%-20s %s\n", name.c_str(), about ? about->_Shows.c_str() : "");
    return !png.empty();
}

// Takes the next scene that nobody has taken, until there is none.
bool ShowRest(const std::vector<std::string>& names, std::atomic<std::size_t>& next, const std::filesystem::path& into) {
    HiddenHost host(720, 1280);
    bool isFine = true;
    for (std::size_t i; (i = next++) < names.size();) {
        const TemporaryDataFolder noSaves;
        try {
            isFine &= Show(names[i], into);
        } catch (const std::exception& error) {
            std::printf("%-20s failed: %s\n", names[i].c_str(), error.what());
            isFine = false;
        }
        host.StartOver();  // what is saved then goes with the folder
    }
    return isFine;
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
    const AnyMachine machine;
    std::setvbuf(stdout, nullptr, _IOLBF, BUFSIZ);  // whole lines from every process
    const std::filesystem::path into = ProgramFolder().parent_path() / "pictures";
    std::vector<std::string> names(arguments + 1, arguments + count);
    if (names.empty()) names = NamesIn(ProgramFolder() / "test_content" / "Scenes" / "Gallery");
    Kelmar::RegisterGame();
    RegisterGallery();

    const auto showRest = [&](std::atomic<std::size_t>& next) { return ShowRest(names, next, into); };
    return ShareAmongProcesses(names.size(), showRest) ? 0 : 1;
}
