#pragma once
#include <memory>
#include <string>
#include <vector>

#include "framework/saving/SavedDefinition.h"
#include "framework/saving/remote/RemoteConfigGlobalData.h"

namespace GameFactory::References {
class GameWorldSkinReference;
}
namespace Kelmar::Definitions::World {
class LevelType;

// The levels of one world, as a list of their types.
class WorldFlowDefinition : public Orvik::Saving::DefinitionTranslation::ASavedDefinition,
                            public virtual Orvik::RemoteData::IRemoteConfigUpdatable {
public:
    static void Describe(Engine::TypeBuilder<WorldFlowDefinition>& type);
    const std::vector<std::shared_ptr<LevelType>>& Flow() const { return levelFlow; }
    int LevelCount() const { return static_cast<int>(levelFlow.size()); }
    bool IsLastLevel(int lvl) const { return lvl >= LevelCount() - 1; }
    bool TryGetLevelDefinition(int lvl, std::shared_ptr<LevelType>& levelType) const;  // a negative lvl counts as 0

    std::string SaveID() const override { return _saveID; }
    void OnRemoteUpdate() override;

protected:
    void SetSaveID(std::string saveID) override { _saveID = std::move(saveID); }

private:
    void RemoteUpdate() {}  // no remote value changes a world yet

    std::vector<std::shared_ptr<LevelType>> levelFlow;
    std::string _saveID;
};

// Settings asset: the worlds of all flows. The main flow plays the predefined worlds once, then the repeating one for ever.
class WorldLevelFlowProvider : public Engine::DataAsset {
public:
    static void Describe(Engine::TypeBuilder<WorldLevelFlowProvider>& type);
    // Throws an Error if the level belongs to the repeating flow, but that has no levels.
    WorldFlowDefinition& GetWorldFlowByLevelIndex(int levelIndex, int& worldIndex) const;
    Engine::Ref<WorldFlowDefinition> SecretFlow() const { return _SecretFlow; }

private:
    std::vector<Engine::Ref<WorldFlowDefinition>> _PredefinedFlows;
    Engine::Ref<WorldFlowDefinition> _RepeatingFlow, _SecretFlow;
};

// Content check for flows: finds missing flows, levels that cannot be generated, and secret levels that never lead back to the main flow.
void CheckFlows(const Engine::Object& object, std::vector<std::string>& errors);

}  // namespace Kelmar::Definitions::World
