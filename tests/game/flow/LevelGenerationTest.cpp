#include <gmock/gmock.h>
#include <gtest/gtest.h>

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

template <class T> std::shared_ptr<T> New() { return std::make_shared<T>(); }
std::shared_ptr<LevelTypePredefinedNormal> Predefined(std::vector<Section> sections) {
    const auto type = New<LevelTypePredefinedNormal>();
    SetField(*type, "predefinedSections", sections);
    return type;
}

// "N1 N2*": an asterisk where no checkpoint may follow.
std::string SectionsOf(const SaveDataTypes::LevelInstanceSO& level) {
    std::string names;
    for (const auto& section : level.Sections)
        names += (names.empty() ? "" : " ") + section.SectionName + (section.DisallowCheckpointAfter ? "*" : "");
    return names;
}
std::string SectionsOf(const std::vector<WorldInstanceBuilder::LevelRecord>& levels) {
    std::string all;
    for (const auto& level : levels) all += SectionsOf(*level) + "; ";
    return all;
}

struct LevelGenerationTest : testing::Test {
    const TemporaryDataFolder Folder{};
    TestWorld World;
    LevelSectionProvider& Provider = AddProvider();
    const WorldInstanceBuilder Builder{Provider};

    std::string Generate(const std::shared_ptr<LevelType>& type, int index = 0) const {
        return SectionsOf(*Builder.GenerateLevelInstance(type, index));
    }
};

}  // namespace

TEST_F(LevelGenerationTest, TheSameIndexGivesTheSameLevel) {
    std::string differing;
    for (int index = 0; index < 20; ++index) {
        const std::string sections = Generate(New<LevelTypeNormal>(), index);
        EXPECT_EQ(sections, Generate(New<LevelTypeNormal>(), index));
        if (differing.find(sections) == std::string::npos) differing += sections + ";";
    }
    EXPECT_GT(differing.size(), 6u) << "other indices give other levels";
}

TEST_F(LevelGenerationTest, EachTypeHasItsRowOfSections) {
    const Section first = Provider.GetSectionTemplate("N1"), boss = Provider.GetSectionTemplate("B1");
    const auto length = [&](const std::shared_ptr<LevelType>& type) { return Builder.GenerateLevelInstance(type, 3)->Sections.size(); };
    EXPECT_EQ(length(New<LevelTypeNormal>()), 2u);
    EXPECT_EQ(length(New<LevelTypeSecret>()), 3u);
    EXPECT_EQ(Generate(Predefined({boss, {}, first})), "B1 N1") << "whatever is gone is left out";
    EXPECT_THAT(Generate(New<LevelTypeBonus>()), testing::MatchesRegex("N.\\* Bonus N.\\* Bonus N.\\*"));
}

TEST_F(LevelGenerationTest, EachBossComesOnceAndThenAllInTurn) {
    std::string bosses;
    for (int i = 0; i < 5; ++i) bosses += Generate(New<LevelTypeBoss>()) + " ";
    EXPECT_EQ(bosses, "B1* B2* B3* B1* B2* ");
    auto& progress = Kelmar::Data::SaveData::WorldProgress();
    EXPECT_EQ(progress.UpcomingBossIndexUnique(), 3);
    EXPECT_EQ(progress.UpcomingBossIndexRepeated(), 2);

    SetField(Provider, "bossFightSections", std::vector{Provider.GetSectionTemplate("B1")});
    EXPECT_EQ(Generate(New<LevelTypeBoss>()), "B1*") << "there were more bosses when it was saved";
}

TEST_F(LevelGenerationTest, ATypeThatHasNoSectionsGivesANormalLevel) {
    auto& world = Content::Make<WorldFlowDefinition>();
    SetField(world, "levelFlow", std::vector<std::shared_ptr<LevelType>>{Predefined({{}})});
    EXPECT_THROW(Generate(Predefined({{}})), LevelTypeGenerationFailException);
    const auto levels = Builder.GenerateLevelsFromDefinition(world, 7);
    EXPECT_EQ(SectionsOf(*levels[0]), Generate(New<LevelTypeNormal>(), 7));
    EXPECT_TRUE(dynamic_cast<LevelTypeNormal*>(levels[0]->Type.get()));
}

TEST_F(LevelGenerationTest, SavedLevelsAreGeneratedAnewWhenTheyFitNoMore) {
    const Section first = Provider.GetSectionTemplate("N1"), second = Provider.GetSectionTemplate("N2");
    auto& world = Content::Make<WorldFlowDefinition>();
    SetField(world, "levelFlow",
             std::vector<std::shared_ptr<LevelType>>{New<LevelTypeNormal>(), Predefined({first, second}), New<LevelTypeSecret>()});
    const auto fresh = Builder.GenerateLevelsFromDefinition(world, 4);

    const auto expectRepaired = [&](const char* what, bool isChanged, auto spoil) {
        auto saved = Builder.GenerateLevelsFromDefinition(world, 4);
        spoil(saved);
        EXPECT_EQ(Builder.FixLevelsIfInvalid(world, saved, 4), isChanged) << what;
        EXPECT_EQ(SectionsOf(saved), SectionsOf(fresh)) << what;
    };
    expectRepaired("untouched", false, [](auto&) {});
    expectRepaired("one level too many", true, [](auto& levels) { levels.push_back(levels[0]); });
    expectRepaired("one too few", true, [](auto& levels) { levels.pop_back(); });
    expectRepaired("of another type", true, [](auto& levels) { levels[2]->TypeChecksum = levels[0]->TypeChecksum; });
    expectRepaired("in another order", true, [](auto& levels) { std::swap(levels[1]->Sections[0], levels[1]->Sections[1]); });
    expectRepaired("without sections", true, [](auto& levels) { levels[0]->Sections.clear(); });
    expectRepaired("with a section that is gone", true, [](auto& levels) { levels[0]->Sections[1].SectionName = "Gone"; });

    SetField(world, "levelFlow", std::vector<std::shared_ptr<LevelType>>{Predefined({}), Predefined({first, {}, second}), nullptr});
    auto saved = Builder.GenerateLevelsFromDefinition(world, 4);
    EXPECT_FALSE(Builder.FixLevelsIfInvalid(world, saved, 4)) << "what never fits its type comes out the same each time";
}
