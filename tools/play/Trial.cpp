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

// Replaces the sections of all levels by this one. A boss fight gets a level of its own, because its path is an endless loop and the next
// section would be built over it. Other sections that end a level, such as traders, replace the usual last sections.
static void UseSection(const Ref<SectionController>& section) {
    using Sections = std::vector<Ref<SectionController>>;
    using Levels = std::vector<std::shared_ptr<LevelType>>;
    const auto provider = Content::Load<LevelSectionProvider>("Settings/LevelSections");
    const bool isBossFight = std::ranges::count(provider->BossFights(), section) > 0;
    const auto endsLevel = [](const Ref<SectionController>& candidate) { return candidate && candidate->Get<Kelmar::Level::LevelEnd>(); };
    ForEachValue<Sections>(*provider, [&](const Sections& sections) {
        const bool isReplaced =
            isBossFight ? &sections == &provider->BossFights() : endsLevel(section) && std::ranges::any_of(sections, endsLevel);
        if (isReplaced) const_cast<Sections&>(sections) = {section};
    });
    for (const auto& flow : Content::LoadAll<WorldFlowDefinition>("Flows"))
        if (isBossFight)
            ForEachValue<Levels>(*flow, [](const Levels& levels) { const_cast<Levels&>(levels) = {std::make_shared<LevelTypeBoss>()}; });
        else
            ForEachValue<Sections>(*flow, [&](const Sections& sections) { const_cast<Sections&>(sections) = {section}; });
}

static void UseWorld(const std::string& name) {
    using Worlds = GameWorldDefinitionsTranslator::Worlds;
    const auto world = Content::Load<GameWorldDefinition>("Worlds/Definitions/" + name);
    if (!world) throw std::invalid_argument("there is no world '" + name + "' in content/Worlds/Definitions/");
    const auto worlds = Content::Load<GameWorldDefinitionsTranslator>("Settings/Worlds");
    ForEachValue<Worlds>(*worlds, [&](const Worlds& order) {
        if (&order == &worlds->OrderedWorlds()) const_cast<Worlds&>(order) = {world};
    });
}

Trial::Options Trial::ParseArguments(int count, char** arguments) {
    Options options;
    for (int i = 1; i < count; ++i) {
        const std::string argument = arguments[i];
        if (Kelmar::Testing::DebugSwitches::TryTurnOn(argument)) continue;
        const char* value = ++i < count ? arguments[i] : "";
        if (argument == "--section" && *value)
            options.Section = value;
        else if (argument == "--world" && *value)
            options.World = value;
        else if (argument == "--weapon" && *value)
            options.Weapon = value;
        else if (argument == "--window" && *value)
            options.Window = value;
        else if (argument == "--seconds" && *value)
            options.Seconds = std::atof(value);
        else if (argument == "--strip" && *value)
            options.StripInterval = std::atof(value);
        else if (argument == "--after" && *value)
            options.PictureDelay = std::atof(value);
        else
            throw std::invalid_argument(
                "known arguments: --section NAME --world NAME --weapon NAME --window NAME --seconds NUMBER --strip SECONDS "
                "--after SECONDS --sections --casts --console");
    }
    return options;
}

Trial::Trial(Options options, std::filesystem::path pictures) : _options(std::move(options)), _pictures(std::move(pictures)) {
    if (!_options.Weapon.empty()) FindWeapon(_options.Weapon);
    if (!_options.Window.empty() && !Content::Load<WindowDefinition>("Windows/" + _options.Window))
        throw std::invalid_argument("there is no window '" + _options.Window + "' in content/Windows/");
    if (!_options.World.empty()) UseWorld(_options.World);
    if (_options.Section.empty()) return;
    const auto section = Content::Load<SectionController>("Sections/" + _options.Section);
    if (!section) throw std::invalid_argument("there is no section '" + _options.Section + "' in content/Sections/");
    UseSection(section);
}

void Trial::Begin(double seconds) {
    _startTime = seconds;
    _nextPicture = seconds + _options.PictureDelay;
    // The texts of the tutorials would cover the picture.
    for (const auto& tutorial : Content::LoadAll<Orvik::Tutorials::CompletionFlags::TutorialFlag>("Tutorials/Flags"))
        Orvik::Core::AGame::RequiredService<Orvik::Tutorials::ATutorialsManager>().SetTutorialFlagCompleted(*tutorial, true);
    if (_options.Weapon.empty()) return;
    const Ref<WeaponDefinition> weapon = FindWeapon(_options.Weapon);
    if (WeaponItem* item = Kelmar::Items::_Common::ItemsCache<WeaponItem>::Find(weapon)) item->StateData().SetIsOwned(true);
    using Manager = Kelmar::Items::_Common::AItemsManager<WeaponDefinition>;
    Orvik::Core::AGame::RequiredService<Manager>().SetActiveItem(weapon);
}

void Trial::AfterFrame(double seconds) {
    if (Scenes::FindFirst<Orvik::Consent::ConsentController>()) {
        TapBot::Tap("Accept");
        return;
    }
    if (IsLoading() && !Scenes::FindObject("TapToPlay")) return;
    if (IsLoading()) Begin(seconds);

    const bool hasScreenFadedIn = seconds > _startTime + 1;
    if (_options.Window.empty()) {
        _tapBot.AfterFrame(seconds);
    } else if (hasScreenFadedIn && !_isWindowOpen) {
        _isWindowOpen = true;
        Orvik::Core::AGame::RequiredService<WindowManager>().OpenWindowOnRoot(
            Content::Load<WindowDefinition>("Windows/" + _options.Window));
    }

    if (seconds < _nextPicture) return;
    SavePicture(seconds - _startTime);
    _nextPicture += _options.StripInterval > 0 ? _options.StripInterval : 0.5;
}
void Trial::SavePicture(double second) {
    if (_options.StripInterval > 0) return _strip.AddScreenshot();
    const std::vector<std::byte> png = CaptureScreenshotAsPng(720, 1280);
    char name[32];
    std::snprintf(name, sizeof name, "Trial%05.1f.png", second);
    Files::WriteText(_pictures / name, {reinterpret_cast<const char*>(png.data()), png.size()});
}
void Trial::Finish() const { _strip.Write(_pictures / "TrialStrip.png"); }
