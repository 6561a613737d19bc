#include <gtest/gtest.h>

#include "game/utils/ChecksumBuilder.h"
#include "game/utils/OverridableString.h"
#include "game/utils/PrioritySignal.h"
#include "game/utils/ValidationUtils.h"

using namespace Kelmar::Utils;
using Priority = Orvik::Utils::CallbackPriority;

TEST(PrioritySignalTest, CallsGroupsInOrderAndListenersAddedDuringTheDispatch) {
    PrioritySignal signal;
    std::string calls;
    signal.AddListener([&] { calls += "low "; }, Priority::LowPriority);
    signal.AddOnce([&] { calls += "once "; }, Priority::StandardPriority);
    signal.AddListener([&] { calls += "standard "; }, static_cast<Priority>(7));
    signal.AddListener(
        [&] {
            calls += "max ";
            signal.AddOnce([&] { calls += "joined "; }, Priority::VeryLowPriority);
        },
        Priority::MaxPriority);
    signal.Dispatch();
    EXPECT_EQ(calls, "max standard once low joined ");
    calls.clear();
    signal.Dispatch();
    EXPECT_EQ(calls, "max standard low joined ");
    signal.RemoveAllListeners();
    calls.clear();
    signal.Dispatch();
    EXPECT_EQ(calls, "");
}

TEST(OverridableStringTest, TheHighestPriorityWinsAndThenTheAlphabeticallyLastText) {
    OverridableString text("D");
    const auto c = text.BeginOverride("C", 1), b = text.BeginOverride("B", 1);
    EXPECT_EQ(text.Value(), "C");
    const auto a = text.BeginOverride("A", 2);
    EXPECT_EQ(text.Value(), "A");
    text.EndOverride(a);
    text.EndOverride(c);
    text.EndOverride({});
    EXPECT_EQ(text.Value(), "B");
    text.EndOverride(b);
    EXPECT_EQ(text.Value(), "D");
}

TEST(ChecksumBuilderTest, HashesTextsAndNumbersInThousandths) {
    EXPECT_EQ(ChecksumBuilder().Hash(), "D41D8CD98F00B204E9800998ECF8427E");
    EXPECT_EQ(ChecksumBuilder().AddValue(1.2345f).Hash(), ChecksumBuilder().AddValue("1234").Hash());
    EXPECT_EQ(ChecksumBuilder().AddValue(Engine::Vec2(-0.0025f, 2)).Hash(), ChecksumBuilder().AddValue(-2).AddValue("2000").Hash());
}

TEST(ValidationUtilsTest, DescribesWhatIsWrongWithAList) {
    const int item = 0;
    const struct {
        std::vector<const int*> Items;
        bool AllowNull, AllowEmpty;
        std::string Error;
    } cases[] = {
        {{&item}, false, false, ""},
        {{}, false, true, ""},
        {{}, false, false, "'Sections' cannot be empty!"},
        {{&item, nullptr}, true, false, ""},
        {{&item, nullptr}, false, false, "'Sections' contains null element at index 1"},
        {{&item, &item, nullptr, &item, &item, nullptr}, false, false, "'Sections' contains null elements at the following indices: 2, 5"}};
    for (const auto& testCase : cases) {
        std::string error;
        EXPECT_EQ(ValidationUtils::ValidateCollection(&testCase.Items, "Sections", error, testCase.AllowNull, testCase.AllowEmpty),
                  testCase.Error.empty());
        EXPECT_EQ(error, testCase.Error);
    }
    std::string error;
    EXPECT_FALSE(ValidationUtils::ValidateCollection(static_cast<const std::vector<int*>*>(nullptr), "Sections", error, true, true));
    EXPECT_EQ(error, "Sections cannot be null!");
}
