#include "game/flow/flows/WorldFlowDefinition.h"

#include <algorithm>

#include "engine/content/ContentWalk.h"
#include "framework/saving/remote/RemoteConfigFetcher.h"
#include "game/flow/LevelTypes.h"
#include "game/flow/levels/SectionController.h"

using namespace Engine;

namespace Kelmar::Definitions::World {

void WorldFlowDefinition::Describe(TypeBuilder<WorldFlowDefinition>& type) {
    type.Base<ASavedDefinition>().Field<&WorldFlowDefinition::levelFlow>("levelFlow").Field<&WorldFlowDefinition::_saveID>("SaveID");
}
bool WorldFlowDefinition::TryGetLevelDefinition(int lvl, std::shared_ptr<LevelType>& levelType) const {
    lvl = std::max(lvl, 0);
    levelType = lvl < LevelCount() ? levelFlow[static_cast<std::size_t>(lvl)] : nullptr;
    return lvl < LevelCount();
}
void WorldFlowDefinition::OnRemoteUpdate() {
    Orvik::RemoteData::RemoteConfigFetcher::DoWhenFetchFinished({this, &WorldFlowDefinition::RemoteUpdate});
}

void WorldLevelFlowProvider::Describe(TypeBuilder<WorldLevelFlowProvider>& type) {
    type.Base<DataAsset>()
        .Field<&WorldLevelFlowProvider::_PredefinedFlows>("_PredefinedFlows")
        .Field<&WorldLevelFlowProvider::_RepeatingFlow>("_RepeatingFlow")
        .Field<&WorldLevelFlowProvider::_SecretFlow>("_SecretFlow");
}
WorldFlowDefinition& WorldLevelFlowProvider::GetWorldFlowByLevelIndex(int levelIndex, int& worldIndex) const {
    worldIndex = 0;
    for (const Ref<WorldFlowDefinition>& flow : _PredefinedFlows) {
        if (levelIndex < flow->LevelCount()) return *flow;
        ++worldIndex;
        levelIndex -= flow->LevelCount();
    }
    if (!_RepeatingFlow || _RepeatingFlow->LevelCount() == 0)
        throw Error("[WorldLevelFlowProvider] the repeating flow of '" + Name() + "' has no levels");
    worldIndex += levelIndex / _RepeatingFlow->LevelCount();
    return *_RepeatingFlow;
}

static void CheckWorld(const WorldFlowDefinition& world, std::vector<std::string>& errors) {
    const auto report = [&](std::size_t level, const char* error) { errors.push_back("level " + std::to_string(level + 1) + ' ' + error); };
    if (world.Flow().empty()) errors.emplace_back("\"levelFlow\" lists no level");
    for (std::size_t i = 0; i < world.Flow().size(); ++i) {
        const LevelType* type = world.Flow()[i].get();
        if (!type) report(i, "has no type");
        const auto* predefined = dynamic_cast<const LevelTypePredefinedNormal*>(type);
        if (!predefined) continue;
        const auto& sections = predefined->PredefinedSections();
        if (sections.empty()) report(i, "lists no section");
        if (!std::ranges::all_of(sections, &Ref<Section::SectionController>::operator bool)) report(i, "has a hole among its sections");
    }
}

void CheckFlows(const Object& object, std::vector<std::string>& errors) {
    if (const auto* world = Cast<WorldFlowDefinition>(&object)) CheckWorld(*world, errors);
    const auto* flows = Cast<WorldLevelFlowProvider>(&object);
    if (!flows) return;
    ForEachValue<Ref<WorldFlowDefinition>>(*flows, [&](const Ref<WorldFlowDefinition>& flow) {
        if (!flow) errors.emplace_back("one of its flows is missing");
    });
    const auto isSecret = [](const std::shared_ptr<LevelType>& type) {  // a missing type is reported with its flow
        return !type || dynamic_cast<const LevelTypeSecret*>(type.get());
    };
    if (flows->SecretFlow() && !std::ranges::all_of(flows->SecretFlow()->Flow(), isSecret))
        errors.emplace_back("\"_SecretFlow\" lists levels that are no LevelTypeSecret; they never lead back to the main flow");
}

}  // namespace Kelmar::Definitions::World
