#include "game/flow/flows/WorldFlowDefinition.h"

#include <algorithm>

#include "framework/saving/remote/RemoteConfigFetcher.h"
#include "game/flow/LevelTypes.h"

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

}  // namespace Kelmar::Definitions::World
