#include "game/flow/LevelRecords.h"

#include <algorithm>

#include "engine/json/JsonReader.h"
#include "engine/json/JsonWriter.h"

using namespace Engine;

namespace Kelmar::Definitions::World::SaveDataTypes {

void LevelSectionSO::Describe(TypeBuilder<LevelSectionSO>& type) {
    type.Json<&LevelSectionSO::SectionName>("SectionName").Json<&LevelSectionSO::DisallowCheckpointAfter>("nc");
}

void LevelInstanceSO::Describe(TypeBuilder<LevelInstanceSO>& type) {
    type.Json<&LevelInstanceSO::Type>("Type")
        .Json<&LevelInstanceSO::TypeChecksum>("TypeChecksum")
        .Json<&LevelInstanceSO::Sections>("Sections");
}
LevelInstanceSO::LevelInstanceSO(std::shared_ptr<LevelType> type, std::vector<LevelSectionSO> sections)
    : Type(std::move(type)), TypeChecksum(Type->GetChecksum()), Sections(std::move(sections)) {}

std::int32_t LevelInstanceSO::GetChecksum() const {
    auto checksum = static_cast<std::uint32_t>(Type ? Type->GetChecksum() : 1);
    for (const LevelSectionSO& section : Sections)
        if (!section.SectionName.empty()) checksum *= static_cast<std::uint32_t>(section.GetChecksum());
    return static_cast<std::int32_t>(checksum);
}

std::optional<std::string> LevelInstanceSO::GetSectionNameAtIndex(int index) const {
    if (index < 0 || static_cast<std::size_t>(index) >= Sections.size()) return {};
    return Sections[static_cast<std::size_t>(index)].SectionName;
}

void WorldFlowInstanceSO::Describe(TypeBuilder<WorldFlowInstanceSO>& type) {
    type.Json<&WorldFlowInstanceSO::WorldIndex>("WorldIndex")
        .Json<&WorldFlowInstanceSO::StartIndex>("StartIndex")
        .Json<&WorldFlowInstanceSO::LevelList>("LevelList")
        .Json<&WorldFlowInstanceSO::WorldDefinition>("WorldDefinition");
}
bool WorldFlowInstanceSO::IsLevelListValid() const {
    return !LevelList.empty() &&
           std::all_of(LevelList.begin(), LevelList.end(), [](const auto& level) { return level && level->IsValid(); });
}

void WriteJson(JsonWriter& writer, const KilledState& state) { writer.Bool(state.IsKilled); }
void ReadJson(JsonReader& reader, KilledState& state) { state.IsKilled = reader.Consume(JsonKind::Bool).Bool; }
void WaypointStateSO::Describe(TypeBuilder<WaypointStateSO>& type) { type.Json<&WaypointStateSO::_enemyKilledStates>("e"); }

void LevelStateSO::Describe(TypeBuilder<LevelStateSO>& type) {
    type.Json<&LevelStateSO::_reachedCheckpointIndex>("cp")
        .JsonReplacedList<&LevelStateSO::_waypointStates>("wp")
        .Json<&LevelStateSO::SavedCurrencies>("rew")
        .Json<&LevelStateSO::_levelChecksum>("checksum");
}
LevelStateSO::LevelStateSO(int reachedCheckpointIndex, std::vector<WaypointStateSO> waypointStates,
                           std::shared_ptr<Currencies> collectedCurrencies, std::int32_t levelChecksum)
    : _reachedCheckpointIndex(reachedCheckpointIndex),
      _waypointStates(std::move(waypointStates)),
      _collectedCurrencies(std::move(collectedCurrencies)),
      _levelChecksum(levelChecksum) {}

}  // namespace Kelmar::Definitions::World::SaveDataTypes
