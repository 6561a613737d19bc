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
#include "tests/support/Photograph.h"

using namespace Engine;
using namespace Kelmar::Definitions::World;
using namespace Kelmar::Items::Weapons;
using Kelmar::Section::SectionController;
using Orvik::View::Window::WindowDefinition;
using Orvik::View::Window::WindowManager;

static Ref<WeaponDefinition> FindWeapon(const std::string& name) {
    std::string known;
    for (const Ref<WeaponDefinition>& weapon : Content::LoadAll<WeaponDefinition>("Weapons")) {
        if (Text::Lower(weapon->Name()) == Text::Lower(name) || weapon->SaveID() == name) return weapon;
        known += " " + weapon->Name();
    }
    throw std::invalid_argument("there is no weapon '" + name + "', only" + known);
}

// Whatever a flow asks for by name becomes this section. A boss fight gets a level of its own: its way goes round for ever, and what
// followed in a usual level would be built over it. Traders are in no list; as one of the usual ends they can be asked for.
static void PutIntoFlows(const Ref<SectionController>& section) {
    using Sections = std::vector<Ref<SectionController>>;
    using Levels = std::vector<std::shared_ptr<LevelType>>;
    const auto provider = Content::Load<LevelSectionProvider>("Settings/LevelSections");
    const bool isBossFight = std::ranges::count(provider->BossFights(), section) > 0;
    const auto endsLevel = [](const Ref<SectionController>& each) { return each && each->Get<Kelmar::Level::LevelEnd>(); };
    ForEachValue<Sections>(*provider, [&](const Sections& sections) {
        if (isBossFight ? &sections == &provider->BossFights() : endsLevel(section) && std::ranges::any_of(sections, endsLevel))
            const_cast<Sections&>(sections) = {section};
    });
    for (const auto& flow : Content::LoadAll<WorldFlowDefinition>("Flows"))
        if (isBossFight)
            ForEachValue<Levels>(*flow, [](const Levels& levels) { const_cast<Levels&>(levels) = {std::make_shared<LevelTypeBoss>()}; });
        else
            ForEachValue<Sections>(*flow, [&](const Sections& sections) { const_cast<Sections&>(sections) = {section}; });
}

static void PutIntoWorld(const std::string& name) {
    using Worlds = GameWorldDefinitionsTranslator::Worlds;
    const auto world = Content::Load<GameWorldDefinition>("Worlds/Definitions/" + name);
    if (!world) throw std::invalid_argument("there is no world '" + name + "' in content/Worlds/Definitions/");
    const auto worlds = Content::Load<GameWorldDefinitionsTranslator>("Settings/Worlds");
    ForEachValue<Worlds>(*worlds, [&](const Worlds& order) {
        if (&order == &worlds->OrderedWorlds()) const_cast<Worlds&>(order) = {world};
    });
}

Trial::Wishes Trial::Read(int count, char** words) {
    Wishes wishes;
    for (int i = 1; i < count; ++i) {
        const std::string word = words[i];
        if (Kelmar::Testing::DebugSwitches::TurnOn(word)) continue;
        const char* value = ++i < count ? words[i] : "";
        if (word == "--section" && *value)
            wishes.Section = value;
        else if (word == "--world" && *value)
            wishes.World = value;
        else if (word == "--weapon" && *value)
            wishes.Weapon = value;
        else if (word == "--window" && *value)
            wishes.Window = value;
        else if (word == "--seconds" && *value)
            wishes.Seconds = std::atof(value);
        else if (word == "--strip" && *value)
            wishes.StripEvery = std::atof(value);
        else if (word == "--after" && *value)
            wishes.After = std::atof(value);
        else
            throw std::invalid_argument(
                "what can be wished for: --section NAME --world NAME --weapon NAME --window NAME --seconds NUMBER --strip SECONDS "
                "--after SECONDS --sections --casts --console");
    }
    return wishes;
}

Trial::Trial(Wishes wishes, std::filesystem::path pictures) : _wishes(std::move(wishes)), _pictures(std::move(pictures)) {
    if (!_wishes.Weapon.empty()) FindWeapon(_wishes.Weapon);
    if (!_wishes.Window.empty() && !Content::Load<WindowDefinition>("Windows/" + _wishes.Window))
        throw std::invalid_argument("there is no window '" + _wishes.Window + "' in content/Windows/");
    if (!_wishes.World.empty()) PutIntoWorld(_wishes.World);
    if (_wishes.Section.empty()) return;
    const auto section = Content::Load<SectionController>("Sections/" + _wishes.Section);
    if (!section) throw std::invalid_argument("there is no section '" + _wishes.Section + "' in content/Sections/");
    PutIntoFlows(section);
}

void Trial::Begin(double seconds) {
    _start = seconds;
    _nextPicture = seconds + _wishes.After;
    for (const auto& lesson :
         Content::LoadAll<Orvik::Tutorials::CompletionFlags::TutorialFlag>("Tutorials/Flags"))  // they would cover the picture
        Orvik::Core::AGame::NeededService<Orvik::Tutorials::ATutorialsManager>().SetTutorialFlagCompleted(*lesson, true);
    if (_wishes.Weapon.empty()) return;
    const Ref<WeaponDefinition> weapon = FindWeapon(_wishes.Weapon);
    if (WeaponItem* item = Kelmar::Items::_Common::ItemsCache<WeaponItem>::Find(weapon)) item->StateData().SetIsOwned(true);
    using Manager = Kelmar::Items::_Common::AItemsManager<WeaponDefinition>;
    Orvik::Core::AGame::NeededService<Manager>().SetActiveItem(weapon);
}

void Trial::AfterFrame(double seconds) {
    if (Scenes::FindFirst<Orvik::Consent::ConsentController>()) {
        Thumb::Tap("Accept");
        return;
    }
    if (IsLoading() && !Scenes::FindObject("TapToPlay")) return;
    if (IsLoading()) Begin(seconds);
    if (_wishes.Window.empty())
        _thumb.PlayOn(seconds);
    else if (seconds > _start + 1 && !std::exchange(_isWindowOpen, true))  // the screen has faded in
        Orvik::Core::AGame::NeededService<WindowManager>().OpenWindowOnRoot(Content::Load<WindowDefinition>("Windows/" + _wishes.Window));
    if (seconds < _nextPicture) return;
    KeepPicture(seconds - _start);
    _nextPicture += _wishes.StripEvery > 0 ? _wishes.StripEvery : 0.5;
}
void Trial::KeepPicture(double second) {
    if (_wishes.StripEvery > 0) return _strip.Add();
    const std::vector<std::byte> png = Photograph(720, 1280);
    char name[32];
    std::snprintf(name, sizeof name, "Trial%05.1f.png", second);
    Files::WriteText(_pictures / name, {reinterpret_cast<const char*>(png.data()), png.size()});
}
void Trial::Finish() const { _strip.Write(_pictures / "TrialStrip.png"); }
