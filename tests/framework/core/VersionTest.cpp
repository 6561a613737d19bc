#include "framework/core/Version.h"

#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/core/Error.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Orvik::Core::Versions;

namespace {

TEST(Version, ComparesDownToACategory) {
    const Version version(1, 2, 9, 0);
    EXPECT_EQ(version.CompareTo(Version{1, 3, 0, 0}, Version::Category::Minor), -1);
    EXPECT_EQ(version.CompareTo(Version{1, 2, 0, 5}, Version::Category::Minor), 0);
    EXPECT_TRUE(version > Version(1, 2, 8, 7) && version < Version(1, 2, 9, 1));

    TestWorld world;
    auto& asset = Content::Make<GameVersion>();
    asset.SetVersion(version);
    EXPECT_TRUE(version.Equals(&asset));
    EXPECT_FALSE(version.Equals(nullptr));
}

TEST(Version, ConvertsFromAndToText) {
    for (const auto& [text, base] : {std::pair("3", "3.0.0.0"), {"5.6", "5.6.0.0"}, {" 1.+2.3.4.x", "1.2.3.4"}})
        EXPECT_EQ(Version::FromBaseString(text).ToBaseString(), base);
    for (const char* text : {"", "1..2", "1.b", "+-1"}) EXPECT_THROW(Version::FromBaseString(text), FormatError) << text;
    EXPECT_THROW(Version::FromBaseString("1.4000000000"), OverflowError);

    EXPECT_EQ(Version(1, 4, 0, 3).GetString(4, "v_", "0002"), "v_1.4.0.03");
    EXPECT_EQ(Version(1, 4, 0, 12).GetString(9, "v_", "0002"), "v_1.4.0.12");
    EXPECT_EQ(Version(7, 8, 9, 10).GetString(2, "", "4"), "0007.8");
    EXPECT_EQ(Version(7, 8, 9, 10).GetString(0, "v", ""), "v");
}

TEST(Version, ConvertsFromAndToNumericCodes) {
    EXPECT_EQ(Version(2, 5, 13, 7).GetCode(), 2'005'013);
    EXPECT_EQ(Version::FromCode(10'020'030'004).ToBaseString(), "1.2.3.4");
}

}  // namespace
