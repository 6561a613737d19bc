#include "game/meta/comics/ComicUnlockTypes.h"

#include "framework/core/GlobalData.h"
#include "game/flow/FeatureDefinition.h"
#include "game/flow/GameWorldDefinition.h"
#include "game/flow/flows/GameProgressManager.h"

using namespace Engine;
using Kelmar::Definitions::World::GameWorldDefinition;
using Kelmar::Definitions::World::GameWorldDefinitionsTranslator;
using Kelmar::Worlds::GameProgressManager;
using Orvik::Core::AGame;
using Orvik::Data::GlobalData;

namespace Kelmar::Comics {
namespace {

bool IsReached(const Ref<GameWorldDefinition>& world, const GameWorldDefinitionsTranslator::Worlds& worlds, int reachedIndex) {
    const auto found = std::find(worlds.begin(), worlds.end(), world);
    return world && found != worlds.end() && found - worlds.begin() <= reachedIndex;
}

}  // namespace

void ComicUnlockTypeFeatureUnlocked::Describe(TypeBuilder<ComicUnlockTypeFeatureUnlocked>& type) {
    type.Base<ComicUnlockType>().Field<&ComicUnlockTypeFeatureUnlocked::_RequiredFeature>("_RequiredFeature");
}
bool ComicUnlockTypeFeatureUnlocked::IsUnlocked() const { return _RequiredFeature && _RequiredFeature->Unlocked(); }

void ComicUnlockTypeMainFlowLevelReached::Describe(TypeBuilder<ComicUnlockTypeMainFlowLevelReached>& type) {
    type.Base<ComicUnlockType>().Field<&ComicUnlockTypeMainFlowLevelReached::_RequiredLevelIndex>("_RequiredLevelIndex");
}
bool ComicUnlockTypeMainFlowLevelReached::IsUnlocked() const {
    auto* progress = AGame::Service<GameProgressManager>();
    return progress && progress->Main().MaxVisitedLevelIndex() >= _RequiredLevelIndex;
}

void ComicUnlockTypeMainFlowWorldReached::Describe(TypeBuilder<ComicUnlockTypeMainFlowWorldReached>& type) {
    type.Base<ComicUnlockType>().Field<&ComicUnlockTypeMainFlowWorldReached::_RequiredWorld>("_RequiredWorld");
}
bool ComicUnlockTypeMainFlowWorldReached::IsUnlocked() const {
    auto* progress = AGame::Service<GameProgressManager>();
    const auto* definitions = GlobalData::Get<GameWorldDefinitionsTranslator>();
    if (!progress || !definitions) return false;
    return IsReached(_RequiredWorld, definitions->OrderedWorlds(), progress->Main().CurrentWorldIndex());
}

void ComicUnlockTypeSecretWorldReached::Describe(TypeBuilder<ComicUnlockTypeSecretWorldReached>& type) {
    type.Base<ComicUnlockType>().Field<&ComicUnlockTypeSecretWorldReached::_RequiredWorld>("_RequiredWorld");
}
bool ComicUnlockTypeSecretWorldReached::IsUnlocked() const {
    auto* progress = AGame::Service<GameProgressManager>();
    const auto* definitions = GlobalData::Get<GameWorldDefinitionsTranslator>();
    if (!progress || !definitions) return false;
    return IsReached(_RequiredWorld, definitions->SecretWorlds(), progress->Secret().MaxVisitedLevelIndex());
}

}  // namespace Kelmar::Comics
