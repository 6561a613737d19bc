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
    bool IsLastLevel(int levelIndex) const { return levelIndex >= LevelCount() - 1; }
    bool TryGetLevelDefinition(int levelIndex, std::shared_ptr<LevelType>& levelType) const;  // a negative index counts as 0

    std::string SaveID() const override { return _saveID; }
    void OnRemoteUpdate() override;

protected:
    void SetSaveID(std::string saveID) override { _saveID = std::move(saveID); }

private:
    void RemoteUpdate() {}  // remote values cannot change worlds yet

    std::vector<std::shared_ptr<LevelType>> levelFlow;
    std::string _saveID;
};

// Settings asset: the worlds of all flows. The main flow plays each predefined world once, and then repeats _RepeatingFlow forever.
class WorldLevelFlowProvider : public Engine::DataAsset {
public:
    static void Describe(Engine::TypeBuilder<WorldLevelFlowProvider>& type);
    // Returns the world that contains a level of the main flow, and sets worldIndex to the index of this world. Throws an Error if the
    // level comes after the predefined worlds, and _RepeatingFlow has no levels.
    WorldFlowDefinition& GetWorldFlowByLevelIndex(int levelIndex, int& worldIndex) const;
    Engine::Ref<WorldFlowDefinition> SecretFlow() const { return _SecretFlow; }

private:
    std::vector<Engine::Ref<WorldFlowDefinition>> _PredefinedFlows;
    Engine::Ref<WorldFlowDefinition> _RepeatingFlow, _SecretFlow;
};

// Reports missing worlds, worlds with the same SaveID, worlds without levels, levels without a type, and predefined levels with missing
// sections. All levels of the secret flow must be of the type LevelTypeSecret, and all other worlds must end with a boss.
void CheckFlows(const Engine::Object& object, std::vector<std::string>& errors);

}  // namespace Kelmar::Definitions::World
