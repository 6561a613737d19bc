#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <set>

#include "framework/saving/game/SaveData.h"
#include "framework/saving/game/WorldProgressSO.h"
#include "game/flow/LevelRecords.h"
#include "game/flow/flows/WorldFlowDefinition.h"
#include "game/flow/levels/LevelSectionProvider.h"
#include "game/flow/levels/SectionController.h"
#include "game/flow/levels/WorldInstanceBuilder.h"
#include "tests/game/flow/Sections.h"
#include "tests/support/AuthoredField.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Kelmar::Definitions::World;
using Kelmar::Worlds::WorldInstanceBuilder;
using Section = LevelSectionProvider::Section;

namespace {

std::shared_ptr<LevelTypePredefinedNormal> PredefinedLevel(std::vector<Section> sections) {
    const auto type = std::make_shared<LevelTypePredefinedNormal>();
    SetField(*type, "predefinedSections", sections);
    return type;
}

// Returns the section names, such as "N1 N2*". An asterisk means that no checkpoint may follow the section.
std::string DescribeSections(const SaveDataTypes::LevelInstanceSO& level) {
    std::string names;
    for (const auto& section : level.Sections)
        names += (names.empty() ? "" : " ") + section.SectionName + (section.DisallowCheckpointAfter ? "*" : "");
    return names;
}
std::string DescribeSections(const std::vector<WorldInstanceBuilder::LevelRecord>& levels) {
    std::string description;
    for (const auto& level : levels) description += DescribeSections(*level) + "; ";
    return description;
}

struct LevelGenerationTest : testing::Test {
    const TemporaryDataFolder Folder{};
    TestWorld World;
    LevelSectionProvider& Provider = RegisterTestSections();
    const WorldInstanceBuilder Builder{Provider};

    std::string Generate(const std::shared_ptr<LevelType>& type, int index = 0) const {
        return DescribeSections(*Builder.GenerateLevelInstance(type, index));
    }
};

}  // namespace

TEST_F(LevelGenerationTest, TheLevelIndexDeterminesTheSections) {
    std::set<std::string> differentLevels;
    for (int index = 0; index < 20; ++index) {
        const std::string sections = Generate(std::make_shared<LevelTypeNormal>(), index);
        EXPECT_EQ(sections, Generate(std::make_shared<LevelTypeNormal>(), index));
        differentLevels.insert(sections);
    }
    EXPECT_GT(differentLevels.size(), 1u);
}

TEST_F(LevelGenerationTest, EachLevelTypeHasItsOwnSections) {
    const Section first = Provider.GetSectionTemplate("N1"), boss = Provider.GetSectionTemplate("B1");
    const auto sectionCount = [&](const std::shared_ptr<LevelType>& type) {
        return Builder.GenerateLevelInstance(type, 3)->Sections.size();
    };
    EXPECT_EQ(sectionCount(std::make_shared<LevelTypeNormal>()), 2u);
    EXPECT_EQ(sectionCount(std::make_shared<LevelTypeSecret>()), 3u);
    EXPECT_EQ(Generate(PredefinedLevel({boss, {}, first})), "B1 N1") << "missing sections are skipped";
    EXPECT_THAT(Generate(std::make_shared<LevelTypeBonus>()), testing::MatchesRegex("N.\\* Bonus N.\\* Bonus N.\\*"));
}

TEST_F(LevelGenerationTest, BossesAppearInOrderAndThenRepeat) {
    std::string bosses;
    for (int i = 0; i < 5; ++i) bosses += Generate(std::make_shared<LevelTypeBoss>()) + " ";
    EXPECT_EQ(bosses, "B1* B2* B3* B1* B2* ");
    auto& progress = Kelmar::Data::SaveData::WorldProgress();
    EXPECT_EQ(progress.UpcomingBossIndexUnique(), 3);
    EXPECT_EQ(progress.UpcomingBossIndexRepeated(), 2);

    SetField(Provider, "bossFightSections", std::vector{Provider.GetSectionTemplate("B1")});
    EXPECT_EQ(Generate(std::make_shared<LevelTypeBoss>()), "B1*") << "the saved boss index is higher than the number of bosses";
}

TEST_F(LevelGenerationTest, ALevelTypeWithoutSectionsIsReplacedByANormalLevel) {
    auto& world = Content::Make<WorldFlowDefinition>();
    SetField(world, "levelFlow", std::vector<std::shared_ptr<LevelType>>{PredefinedLevel({{}})});
    EXPECT_THROW(Generate(PredefinedLevel({{}})), LevelTypeGenerationFailException);
    const auto levels = Builder.GenerateLevelsFromDefinition(world, 7);
    EXPECT_EQ(DescribeSections(*levels[0]), Generate(std::make_shared<LevelTypeNormal>(), 7));
    EXPECT_TRUE(dynamic_cast<LevelTypeNormal*>(levels[0]->Type.get()));
}

TEST_F(LevelGenerationTest, SavedLevelsThatNoLongerMatchTheWorldAreReplaced) {
    const Section first = Provider.GetSectionTemplate("N1"), second = Provider.GetSectionTemplate("N2");
    auto& world = Content::Make<WorldFlowDefinition>();
    SetField(world, "levelFlow",
             std::vector<std::shared_ptr<LevelType>>{std::make_shared<LevelTypeNormal>(), PredefinedLevel({first, second}),
                                                     std::make_shared<LevelTypeSecret>()});
    const auto fresh = Builder.GenerateLevelsFromDefinition(world, 4);

    const auto fixLevels = [&](const char* damage, auto applyDamage) {
        auto saved = Builder.GenerateLevelsFromDefinition(world, 4);
        applyDamage(saved);
        const bool hasChanged = Builder.FixLevelsIfInvalid(world, saved, 4);
        EXPECT_EQ(DescribeSections(saved), DescribeSections(fresh)) << damage;
        return hasChanged;
    };
    EXPECT_FALSE(fixLevels("none", [](auto&) {}));
    EXPECT_TRUE(fixLevels("a level too many", [](auto& levels) { levels.push_back(levels[0]); }));
    EXPECT_TRUE(fixLevels("a level too few", [](auto& levels) { levels.pop_back(); }));
    EXPECT_TRUE(fixLevels("another level type", [](auto& levels) { levels[2]->TypeChecksum = levels[0]->TypeChecksum; }));
    EXPECT_TRUE(fixLevels("another order", [](auto& levels) { std::swap(levels[1]->Sections[0], levels[1]->Sections[1]); }));
    EXPECT_TRUE(fixLevels("no sections", [](auto& levels) { levels[0]->Sections.clear(); }));
    EXPECT_TRUE(fixLevels("an unknown section", [](auto& levels) { levels[0]->Sections[1].SectionName = "Gone"; }));

    SetField(world, "levelFlow",
             std::vector<std::shared_ptr<LevelType>>{PredefinedLevel({}), PredefinedLevel({first, {}, second}), nullptr});
    auto saved = Builder.GenerateLevelsFromDefinition(world, 4);
    EXPECT_FALSE(Builder.FixLevelsIfInvalid(world, saved, 4)) << "levels whose types cannot be generated are not replaced each time";
}
