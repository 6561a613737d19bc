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
bool WorldFlowDefinition::TryGetLevelDefinition(int levelIndex, std::shared_ptr<LevelType>& levelType) const {
    levelIndex = std::max(levelIndex, 0);
    const bool exists = levelIndex < LevelCount();
    levelType = exists ? levelFlow[static_cast<std::size_t>(levelIndex)] : nullptr;
    return exists;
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
    // Search the predefined worlds.
    worldIndex = 0;
    int levelIndexWithinWorld = levelIndex;
    for (const Ref<WorldFlowDefinition>& flow : _PredefinedFlows) {
        if (levelIndexWithinWorld < flow->LevelCount()) return *flow;
        levelIndexWithinWorld -= flow->LevelCount();
        ++worldIndex;
    }

    // After the predefined worlds, the same world is repeated forever.
    if (!_RepeatingFlow || _RepeatingFlow->LevelCount() == 0)
        throw Error("[WorldLevelFlowProvider] the repeating flow of '" + Name() + "' has no levels");
    const int repetitions = levelIndexWithinWorld / _RepeatingFlow->LevelCount();
    worldIndex += repetitions;
    return *_RepeatingFlow;
}

static void CheckLevel(const LevelType* type, const std::string& levelName, std::vector<std::string>& errors) {
    if (!type) {
        errors.push_back(levelName + " has no type");
        return;
    }

    // Predefined levels have a fixed list of sections. Check this list.
    const auto* predefinedLevel = dynamic_cast<const LevelTypePredefinedNormal*>(type);
    if (!predefinedLevel) return;
    const auto& sections = predefinedLevel->PredefinedSections();
    const bool containsNull = std::ranges::any_of(sections, [](const auto& section) { return !section; });
    if (sections.empty()) errors.push_back(levelName + " has no sections");
    if (containsNull) errors.push_back(levelName + " has null among its sections");
}
static void CheckWorld(const WorldFlowDefinition& world, std::vector<std::string>& errors) {
    const auto& levelTypes = world.Flow();
    if (levelTypes.empty()) errors.emplace_back("\"levelFlow\" lists no level");
    for (std::size_t i = 0; i < levelTypes.size(); ++i) {
        const std::string levelName = "level " + std::to_string(i + 1);
        CheckLevel(levelTypes[i].get(), levelName, errors);
    }
}

static bool EndsWithBoss(const WorldFlowDefinition& world) {
    return !world.Flow().empty() && dynamic_cast<const LevelTypeBoss*>(world.Flow().back().get());
}
static void CheckProvider(const WorldLevelFlowProvider& provider, std::vector<std::string>& errors) {
    std::vector<Ref<WorldFlowDefinition>> checkedFlows;
    ForEachValue<Ref<WorldFlowDefinition>>(provider, [&](const Ref<WorldFlowDefinition>& flow) {
        if (!flow) {
            errors.emplace_back("one of its flows is missing");
            return;
        }
        if (std::ranges::find(checkedFlows, flow) != checkedFlows.end()) return;  // the provider may list the same world several times
        for (const Ref<WorldFlowDefinition>& other : checkedFlows)
            if (other->SaveID() == flow->SaveID())
                errors.push_back("'" + other->Name() + "' and '" + flow->Name() + "' have the same \"SaveID\"");
        checkedFlows.push_back(flow);
        if (flow != provider.SecretFlow() && !EndsWithBoss(*flow))
            errors.push_back("the last level of '" + flow->Name() + "' is not a boss");
    });
    if (!provider.SecretFlow()) return;

    // Ignore levels without a type here, because CheckWorld() reports them.
    const auto isOfOtherType = [](const std::shared_ptr<LevelType>& type) {
        return type && !dynamic_cast<const LevelTypeSecret*>(type.get());
    };
    const auto& secretLevels = provider.SecretFlow()->Flow();
    if (std::ranges::any_of(secretLevels, isOfOtherType))
        errors.emplace_back("all levels of \"_SecretFlow\" must be of the type LevelTypeSecret; others do not return to the main flow");
}

void CheckFlows(const Object& object, std::vector<std::string>& errors) {
    if (const auto* world = Cast<WorldFlowDefinition>(&object)) CheckWorld(*world, errors);
    if (const auto* provider = Cast<WorldLevelFlowProvider>(&object)) CheckProvider(*provider, errors);
}

}  // namespace Kelmar::Definitions::World
