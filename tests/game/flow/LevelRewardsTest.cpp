#include <gtest/gtest.h>

#include "framework/core/GlobalData.h"
#include "game/flow/LevelTypes.h"
#include "game/flow/rewards/LevelRewardsManager.h"
#include "tests/support/TestWorld.h"

using namespace Kelmar::Definitions::World;

TEST(LevelRewardsTest, ALevelPaysForEachEnemyOrAFixedAmount) {
    TestWorld world(TestWorld::Content::Shipped);
    const auto& rewards = *Orvik::Data::GlobalData::Get<Kelmar::Rewards::LevelRewardsManager>();
    const LevelTypeNormal normal;
    const LevelTypeBoss boss;
    const LevelTypeSecret secret;
    const struct {
        const LevelType* Type;
        int Kills, Amount;
        const char* Currency;
    } cases[] = {
        {&normal, 7, 70, "Coins"}, {&normal, 0, 0, "Coins"}, {nullptr, 2, 20, "Coins"}, {&boss, 7, 125, "Coins"}, {&secret, 7, 5, "Gems"}};
    for (const auto& testCase : cases) {
        const auto reward = rewards.GetLevelReward(testCase.Type, testCase.Kills);
        EXPECT_EQ(reward->Value(), testCase.Amount);
        EXPECT_EQ(reward->CurrencyDefinition()->SaveID(), testCase.Currency);
    }
}
