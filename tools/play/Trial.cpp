#include "tools/play/Trial.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <stdexcept>
#include <utility>

#include "diagnostics/debug/game/DebugSwitches.h"
#include "engine/content/Content.h"
#include "engine/content/ContentWalk.h"
#include "engine/core/Text.h"
#include "engine/platform/Files.h"
#include "engine/scene/Scene.h"
#include "framework/core/AGame.h"
#include "framework/sequencing/tutorials/TutorialsManager.h"
#include "framework/view/window/WindowDefinition.h"
#include "framework/view/window/WindowManager.h"
#include "game/flow/GameWorldDefinition.h"
#include "game/flow/LevelTypes.h"
#include "game/flow/controller/LevelEnd.h"
#include "game/flow/flows/WorldFlowDefinition.h"
#include "game/flow/levels/LevelSectionProvider.h"
#include "game/flow/levels/SectionController.h"
#include "game/items/kinds/WeaponDefinition.h"
#include "game/items/kinds/WeaponItem.h"
#include "services/consent/ConsentController.h"
#include "tests/support/Screenshot.h"

using namespace Engine;
using namespace Kelmar::Definitions::World;
using namespace Kelmar::Items::Weapons;
using Kelmar::Section::SectionController;
using Orvik::View::Window::WindowDefinition;
using Orvik::View::Window::WindowManager;

static Ref<WeaponDefinition> FindWeapon(const std::string& name) {
    std::string available;
    for (const Ref<WeaponDefinition>& weapon : Content::LoadAll<WeaponDefinition>("Weapons")) {
        if (Text::ToLower(weapon->Name()) == Text::ToLower(name) || weapon->SaveID() == name) return weapon;
        available += " " + weapon->Name();
    }
    throw std::invalid_argument("there is no weapon '" + name + "', only" + available);
}

using Sections = std::vector<Ref<SectionController>>;

// Turns all levels of the flows into boss levels with the given fight.
static void UseBossFight(const LevelSectionProvider& provider, const Ref<SectionController>& fight) {
    const_cast<Sections&>(provider.BossFights()) = {fight};
    using Levels = std::vector<std::shared_ptr<LevelType>>;
    for (const auto& flow : Content::LoadAll<WorldFlowDefinition>("Flows"))
        ForEachValue<Levels>(*flow, [](const Levels& levels) { const_cast<Levels&>(levels) = {std::make_shared<LevelTypeBoss>()}; });
}

static bool EndsLevel(const Ref<SectionController>& section) { return section && section->Get<Kelmar::Level::LevelEnd>(); }

// Replaces the sections of all levels for which a flow lists sections. If the given section ends a level, it also replaces all other
// sections that can end a level.
static void UseNormalSection(const LevelSectionProvider& provider, const Ref<SectionController>& section) {
    if (EndsLevel(section))
        ForEachValue<Sections>(provider, [&](const Sections& sections) {
            if (std::ranges::any_of(sections, EndsLevel)) const_cast<Sections&>(sections) = {section};
        });
    for (const auto& flow : Content::LoadAll<WorldFlowDefinition>("Flows"))
        ForEachValue<Sections>(*flow, [&](const Sections& sections) { const_cast<Sections&>(sections) = {section}; });
}

// Replaces all worlds of the main flow by the given world. Bonus levels keep their world.
static void UseWorld(const std::string& name) {
    using Worlds = GameWorldDefinitionsTranslator::Worlds;
    const auto world = Content::Load<GameWorldDefinition>("Worlds/Definitions/" + name);
    if (!world) throw std::invalid_argument("there is no world '" + name + "' in content/Worlds/Definitions/");
    const auto worlds = Content::Load<GameWorldDefinitionsTranslator>("Settings/Worlds");
    ForEachValue<Worlds>(*worlds, [&](const Worlds& list) {
        if (&list == &worlds->OrderedWorlds()) const_cast<Worlds&>(list) = {world};
    });
}

// Returns false if there is no option with this name.
static bool TrySetOption(Trial::Options& options, const std::string& name, const std::string& value) {
    if (name == "--section")
        options.Section = value;
    else if (name == "--world")
        options.World = value;
    else if (name == "--weapon")
        options.Weapon = value;
    else if (name == "--window")
        options.Window = value;
    else if (name == "--seconds")
        options.Seconds = std::atof(value.c_str());
    else if (name == "--strip")
        options.StripInterval = std::atof(value.c_str());
    else if (name == "--after")
        options.PictureDelay = std::atof(value.c_str());
    else
        return false;
    return true;
}

Trial::Options Trial::ParseArguments(int count, char** arguments) {
    Options options;
    int nextIndex = 1;
    while (nextIndex < count) {
        const std::string name = arguments[nextIndex++];
        const bool isDebugSwitch = Kelmar::Testing::DebugSwitches::TryTurnOn(name);
        if (isDebugSwitch) continue;
        const std::string value = nextIndex < count ? arguments[nextIndex++] : "";
        if (value.empty() || !TrySetOption(options, name, value))
            throw std::invalid_argument(
                "known arguments: --section NAME --world NAME --weapon NAME --window NAME --seconds NUMBER --strip SECONDS "
                "--after SECONDS --sections --casts --console");
    }
    return options;
}

// Replaces sections of the levels by the section with this name. If this section is a boss fight, all levels become boss levels.
static void UseSection(const std::string& name) {
    const auto section = Content::Load<SectionController>("Sections/" + name);
    if (!section) throw std::invalid_argument("there is no section '" + name + "' in content/Sections/");

    const auto provider = Content::Load<LevelSectionProvider>("Settings/LevelSections");
    const bool isBossFight = std::ranges::count(provider->BossFights(), section) > 0;
    if (isBossFight)
        UseBossFight(*provider, section);
    else
        UseNormalSection(*provider, section);
}

Trial::Trial(Options options, std::filesystem::path pictureFolder)
    : _options(std::move(options)), _pictureFolder(std::move(pictureFolder)) {
    if (!_options.Weapon.empty()) FindWeapon(_options.Weapon);  // throws if the weapon does not exist
    if (!_options.Window.empty() && !Content::Load<WindowDefinition>("Windows/" + _options.Window))
        throw std::invalid_argument("there is no window '" + _options.Window + "' in content/Windows/");
    if (!_options.World.empty()) UseWorld(_options.World);
    if (!_options.Section.empty()) UseSection(_options.Section);
}

// The texts of tutorials would cover the pictures.
static void CompleteAllTutorials() {
    for (const auto& tutorial : Content::LoadAll<Orvik::Tutorials::CompletionFlags::TutorialFlag>("Tutorials/Flags"))
        Orvik::Core::AGame::RequiredService<Orvik::Tutorials::ATutorialsManager>().SetTutorialFlagCompleted(*tutorial, true);
}
static void GiveWeaponToHero(const Ref<WeaponDefinition>& weapon) {
    if (WeaponItem* item = Kelmar::Items::_Common::ItemsCache<WeaponItem>::Find(weapon)) item->StateData().SetIsOwned(true);
    using Manager = Kelmar::Items::_Common::AItemsManager<WeaponDefinition>;
    Orvik::Core::AGame::RequiredService<Manager>().SetActiveItem(weapon);
}

void Trial::Begin(double seconds) {
    _startTime = seconds;
    _nextPictureTime = seconds + _options.PictureDelay;
    CompleteAllTutorials();
    if (!_options.Weapon.empty()) GiveWeaponToHero(FindWeapon(_options.Weapon));
}

void Trial::AfterFrame(double seconds) {
    if (Scenes::FindFirst<Orvik::Consent::ConsentController>()) {
        TapBot::Tap("Accept");
        return;
    }
    if (IsLoading()) {
        const bool isFirstLevelReady = Scenes::FindObject("TapToPlay");
        if (!isFirstLevelReady) return;
        Begin(seconds);
    }

    if (_options.Window.empty())
        _tapBot.AfterFrame(seconds);
    else
        OpenWindowOnce(seconds);

    SavePictureWhenDue(seconds);
}
void Trial::SavePictureWhenDue(double seconds) {
    if (seconds < _nextPictureTime) return;
    SavePicture(seconds - _startTime);
    constexpr double DefaultInterval = 0.5;
    _nextPictureTime += _options.StripInterval > 0 ? _options.StripInterval : DefaultInterval;
}
void Trial::OpenWindowOnce(double seconds) {
    const bool hasScreenFadedIn = seconds > _startTime + 1;
    if (_isWindowOpen || !hasScreenFadedIn) return;
    _isWindowOpen = true;
    Orvik::Core::AGame::RequiredService<WindowManager>().OpenWindowOnRoot(Content::Load<WindowDefinition>("Windows/" + _options.Window));
}
void Trial::SavePicture(double secondsSinceStart) {
    if (_options.StripInterval > 0) {
        _strip.AddScreenshot();
        return;
    }
    const std::vector<std::byte> png = CaptureScreenshotAsPng(720, 1280);
    char name[32];
    std::snprintf(name, sizeof name, "Trial%05.1f.png", secondsSinceStart);
    Files::WriteText(_pictureFolder / name, {reinterpret_cast<const char*>(png.data()), png.size()});
}
void Trial::SaveStrip() const { _strip.Write(_pictureFolder / "TrialStrip.png"); }
