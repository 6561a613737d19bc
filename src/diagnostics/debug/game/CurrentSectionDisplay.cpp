#include "diagnostics/debug/game/CurrentSectionDisplay.h"

#include "engine/text/Label.h"
#include "game/flow/levels/RuntimeLevelInstance.h"
#include "game/flow/levels/SectionController.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/playback/waypoints/WaypointChain.h"

using namespace Engine;
using Kelmar::Gameplay::GameplayManager;

namespace Kelmar::Testing {

// Objects that were created from a template have names such as "Harbour(Clone)".
static std::string WithoutCloneSuffix(std::string name) {
    static constexpr std::string_view suffix = "(Clone)";
    for (std::size_t position = name.find(suffix); position != name.npos; position = name.find(suffix)) name.erase(position, suffix.size());
    return name;
}
static std::string SectionNames(const Level::WaypointChain& chain) {
    if (chain.Sections.empty()) return "none";
    std::string names;
    for (const Ref<Section::SectionController>& section : chain.Sections) {
        if (!section) continue;
        const bool isCheckpoint = section->Name().find("Checkpoint") != std::string::npos;
        if (isCheckpoint) continue;

        if (!names.empty()) names += ", ";
        names += WithoutCloneSuffix(section->Name());
    }
    return names;
}

void CurrentSectionDisplay::Describe(TypeBuilder<CurrentSectionDisplay>& type) {
    type.Base<Component>().Field<&CurrentSectionDisplay::_Text>("_Text");
}
void CurrentSectionDisplay::OnWake() {
    Orvik::Core::AGame::WhenService<GameplayManager>().Then({this, &CurrentSectionDisplay::OnGameplayManager});
}
void CurrentSectionDisplay::OnGameplayManager(Ref<GameplayManager> manager) {
    manager->SignalCheckpointProgressChanged.AddListener({this, &CurrentSectionDisplay::OnCheckpointProgressChanged});
    Refresh();
}
void CurrentSectionDisplay::Refresh() {
    const auto* manager = Orvik::Core::AGame::Service<GameplayManager>();
    const Level::RuntimeLevelInstance* level = manager ? manager->CurrentLevelInstance() : nullptr;
    if (level && _Text) _Text->SetText("Current section: " + SectionNames(level->CurrentWaypointChain()));
}

}  // namespace Kelmar::Testing
