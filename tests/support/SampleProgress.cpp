#include "tests/support/SampleProgress.h"

#include "framework/saving/SavedDefinition.h"
#include "framework/saving/game/WorldProgressSO.h"

using namespace Kelmar::Definitions::World;
using namespace Kelmar::Definitions::World::SaveDataTypes;

namespace {

struct ComicPage : Orvik::Saving::DefinitionTranslation::ISavedDefinition {
    explicit ComicPage(int number) : Number(number) {}
    std::string SaveID() const override { return "page" + std::to_string(Number); }
    bool IsValid() const override { return true; }
    void Invalidate(std::string) override {}
    int Number;
};

std::vector<LevelSectionSO> MakeSections(int level) {
    constexpr int SectionsPerLevel = 3;
    std::vector<LevelSectionSO> sections;
    for (int i = 0; i < SectionsPerLevel; ++i) {
        const int sectionNumber = level * SectionsPerLevel + i;
        const bool isLast = i == SectionsPerLevel - 1;
        sections.emplace_back("Section_Rooftop_" + std::to_string(sectionNumber), isLast);
    }
    return sections;
}

std::vector<std::shared_ptr<LevelInstanceSO>> MakeLevels(int levelCount) {
    constexpr int BossInterval = 5;
    std::vector<std::shared_ptr<LevelInstanceSO>> levels;
    for (int level = 0; level < levelCount; ++level) {
        const bool isBossLevel = level % BossInterval == BossInterval - 1;
        std::shared_ptr<LevelType> type;
        if (isBossLevel)
            type = std::make_shared<LevelTypeBoss>();
        else
            type = std::make_shared<LevelTypeNormal>();
        levels.push_back(std::make_shared<LevelInstanceSO>(type, MakeSections(level)));
    }
    return levels;
}

}  // namespace

void FillSampleProgress(Data::WorldProgressSO& progress, int levelCount) {
    constexpr int WorldIndex = 3, FirstLevelIndex = 40, ReachedCheckpointIndex = 2;
    const std::vector<std::shared_ptr<LevelInstanceSO>> levels = MakeLevels(levelCount);
    std::vector<WaypointStateSO> waypoints;
    for (int i = 0; i < levelCount; ++i) {
        const int enemyCount = i % 4;
        waypoints.emplace_back(enemyCount);
    }
    const auto collectedCurrencies = std::make_shared<LevelStateSO::Currencies>(static_cast<std::size_t>(levelCount) / 4);

    const auto world = std::make_shared<WorldFlowInstanceSO>(WorldIndex, FirstLevelIndex, levels, nullptr);
    const auto levelState =
        std::make_shared<LevelStateSO>(ReachedCheckpointIndex, waypoints, collectedCurrencies, levels.front()->GetChecksum());

    auto& mainFlow = progress.MainFlowProgress();
    mainFlow.SetCurrentWorldFlow(world);
    mainFlow.SetCurrentLevelIndex(FirstLevelIndex + 1);
    mainFlow.SetCurrentLevelProgressState(levelState);
    progress.SetCurrentRunIndex(7);
    progress.SetRunsStartedCount(123);
    for (int i = 0; i < levelCount / 2; ++i) progress.Comics().GetComicData(ComicPage(i)).Unlock();
}
