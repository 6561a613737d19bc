#include "tests/support/SampleProgress.h"

#include "framework/saving/SavedDefinition.h"
#include "framework/saving/game/WorldProgressSO.h"

using namespace Kelmar::Definitions::World;
using namespace Kelmar::Definitions::World::SaveDataTypes;

namespace {

struct Page : Orvik::Saving::DefinitionTranslation::ISavedDefinition {
    explicit Page(int number) : Number(number) {}
    std::string SaveID() const override { return "page" + std::to_string(Number); }
    bool IsValid() const override { return true; }
    void Invalidate(std::string) override {}
    int Number;
};

}  // namespace

void FillSampleProgress(Data::WorldProgressSO& progress, int levels) {
    std::vector<std::shared_ptr<LevelInstanceSO>> list;
    for (int i = 0; i < levels; ++i) {
        std::shared_ptr<LevelType> type;
        if (i % 5 == 4)
            type = std::make_shared<LevelTypeBoss>();
        else
            type = std::make_shared<LevelTypeNormal>();
        std::vector<LevelSectionSO> sections;
        for (int k = 0; k < 3; ++k) sections.emplace_back("Section_Rooftop_" + std::to_string(i * 3 + k), k == 2);
        list.push_back(std::make_shared<LevelInstanceSO>(type, sections));
    }
    std::vector<WaypointStateSO> waypoints;
    for (int i = 0; i < levels; ++i) waypoints.emplace_back(i % 4);
    const auto collected = std::make_shared<LevelStateSO::Currencies>(static_cast<std::size_t>(levels) / 4);

    auto& flow = progress.MainFlowProgress();
    flow.SetCurrentWorldFlow(std::make_shared<WorldFlowInstanceSO>(3, 40, list, nullptr));
    flow.SetCurrentLevelIndex(41);
    flow.SetCurrentLevelProgressState(std::make_shared<LevelStateSO>(2, waypoints, collected, list.front()->GetChecksum()));
    progress.SetCurrentRunIndex(7);
    progress.SetRunsStartedCount(123);
    for (int i = 0; i < levels / 2; ++i) progress.Comics().GetComicData(Page(i)).Unlock();
}
