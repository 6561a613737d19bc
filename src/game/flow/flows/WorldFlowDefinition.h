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

// The levels of one world, by their types.
class WorldFlowDefinition : public Orvik::Saving::DefinitionTranslation::ASavedDefinition,
                            public virtual Orvik::RemoteData::IRemoteConfigUpdatable {
public:
    static void Describe(Engine::TypeBuilder<WorldFlowDefinition>& type);
    const std::vector<std::shared_ptr<LevelType>>& Flow() const { return levelFlow; }
    int LevelCount() const { return static_cast<int>(levelFlow.size()); }
    bool IsLastLevel(int lvl) const { return lvl >= LevelCount() - 1; }
    bool TryGetLevelDefinition(int lvl, std::shared_ptr<LevelType>& levelType) const;  // below 0 counts as 0

    std::string SaveID() const override { return _saveID; }
    void OnRemoteUpdate() override;

protected:
    void SetSaveID(std::string saveID) override { _saveID = std::move(saveID); }

private:
    void RemoteUpdate() {}  // no remote value changes a world yet

    std::vector<std::shared_ptr<LevelType>> levelFlow;
    std::string _saveID;
};

// The main flow plays the predefined worlds once and then the repeating one for ever. A settings asset.
class WorldLevelFlowProvider : public Engine::DataAsset {
public:
    static void Describe(Engine::TypeBuilder<WorldLevelFlowProvider>& type);
    WorldFlowDefinition& GetWorldFlowByLevelIndex(int levelIndex, int& worldIndex) const;  // no repeating level: an Error
    Engine::Ref<WorldFlowDefinition> SecretFlow() const { return _SecretFlow; }

private:
    std::vector<Engine::Ref<WorldFlowDefinition>> _PredefinedFlows;
    Engine::Ref<WorldFlowDefinition> _RepeatingFlow, _SecretFlow;
};

// Part of the check of all content: names levels that cannot be as they are authored, and ways that do not lead back.
void CheckFlows(const Engine::Object& object, std::vector<std::string>& faults);

}  // namespace Kelmar::Definitions::World
