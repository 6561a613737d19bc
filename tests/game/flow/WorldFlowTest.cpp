#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/core/Error.h"
#include "game/flow/LevelTypes.h"
#include "game/flow/flows/WorldFlowDefinition.h"
#include "tests/support/AuthoredField.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Kelmar::Definitions::World;

namespace {

Ref<WorldFlowDefinition> MakeFlow(std::size_t levelCount) {
    auto& flow = Content::Make<WorldFlowDefinition>();
    SetField(flow, "levelFlow", std::vector<std::shared_ptr<LevelType>>(levelCount, std::make_shared<LevelTypeNormal>()));
    return &flow;
}

}  // namespace

TEST(WorldFlowTest, PredefinedWorldsAppearOnceAndThenTheRepeatingWorld) {
    TestWorld world;
    const Ref<WorldFlowDefinition> first = MakeFlow(10), second = MakeFlow(12), repeating = MakeFlow(8);
    auto& provider = Content::Make<WorldLevelFlowProvider>();
    SetField(provider, "_PredefinedFlows", std::vector{first, second});
    int worldIndex = 0;
    EXPECT_EQ(&provider.GetWorldFlowByLevelIndex(21, worldIndex), second.Get());
    EXPECT_THROW(provider.GetWorldFlowByLevelIndex(22, worldIndex), Error) << "no repeating flow is set";

    SetField(provider, "_RepeatingFlow", repeating);
    const struct {
        int Level, World;
        Ref<WorldFlowDefinition> Flow;
    } cases[] = {{0, 0, first},      {9, 0, first},      {10, 1, second},    {21, 1, second},
                 {22, 2, repeating}, {29, 2, repeating}, {30, 3, repeating}, {38, 4, repeating}};
    for (const auto& testCase : cases) {
        EXPECT_EQ(&provider.GetWorldFlowByLevelIndex(testCase.Level, worldIndex), testCase.Flow.Get()) << testCase.Level;
        EXPECT_EQ(worldIndex, testCase.World) << testCase.Level;
    }
}
