#include <gtest/gtest.h>

#include <cctype>
#include <cmath>
#include <limits>

#include "engine/core/Error.h"
#include "engine/render/Texture.h"
#include "framework/data/Collections.h"
#include "framework/data/DateTimeHelper.h"
#include "framework/data/FileHelper.h"
#include "framework/data/MathHelper.h"
#include "framework/data/NumberText.h"
#include "framework/data/PictureHelpers.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Orvik::Utils;
using Mode = MathHelper::RoundingMode;

namespace {

TEST(MathHelper, RoundsAndClampsNumbers) {
    struct Case {
        double Value;
        Mode RoundingMode;
        double ExpectedResult;
    };
    for (const Case& test :
         {Case{2.5, Mode::Nearest, 2}, Case{3.5, Mode::Nearest, 4}, Case{-2.5, Mode::Nearest, -2}, Case{-3.5, Mode::Nearest, -4},
          Case{0.49999999999999994, Mode::Nearest, 0}, Case{2.4, Mode::Ceil, 3}, Case{-2.4, Mode::Floor, -3}}) {
        EXPECT_EQ(MathHelper::Round(test.Value, test.RoundingMode), test.ExpectedResult) << test.Value;
        EXPECT_EQ(MathHelper::RoundToInt(test.Value, test.RoundingMode), test.ExpectedResult) << test.Value;
    }
    EXPECT_THROW(MathHelper::RoundToInt(3e9, Mode::Nearest), OverflowError);
    EXPECT_EQ(MathHelper::RoundToInt(3e9f, Mode::Nearest), 2147483647);
    EXPECT_THROW(MathHelper::Round(1.0, static_cast<Mode>(7)), ArgumentRangeError);
    EXPECT_EQ(MathHelper::MultiplyAndRound(3, 0.5f, Mode::Ceil), 2);
    EXPECT_EQ(MathHelper::RoundToNearest(14, 10), 10);
    EXPECT_EQ(MathHelper::RoundToNearest(15, 10), 20);
    EXPECT_THROW(MathHelper::RoundToNearest(15, 5), ArgumentRangeError);
    EXPECT_EQ(MathHelper::RoundToXLeadingDigits(123456, 2, Mode::Floor), 120000);
    EXPECT_EQ(MathHelper::RoundToXLeadingDigits(98765, 2, Mode::Floor), 99000);
    EXPECT_EQ(MathHelper::RoundToXLeadingDigits(123.456, 5, Mode::Floor), 123);
    EXPECT_EQ(MathHelper::RoundToXLeadingDigits(7.6, 2, Mode::Floor), 7);

    EXPECT_EQ(MathHelper::Limit(7, 10, 5), 10);
    EXPECT_EQ(MathHelper::Limit(12, 10, 5), 5);
    EXPECT_EQ(MathHelper::LimitAngle(180, 300, 60), 60);
    EXPECT_EQ(MathHelper::LimitAngle(200, 300, 60), 300);
    EXPECT_EQ(MathHelper::LimitAngle(330, 300, 60), 330);
    EXPECT_FALSE(MathHelper::IsOutsideAngle(330, 300, 60));
    EXPECT_TRUE(MathHelper::IsOutsideAngle(180, 300, 60));

    Vec3 intersection;
    EXPECT_TRUE(MathHelper::LinePlaneIntersection(intersection, Vec3(1, 5, 0), Vec3(0, -2, 0), Vec3(0, 1, 0), Vec3(0, 1, 0)));
    EXPECT_EQ(intersection, Vec3(1, 1, 0));

    std::vector<int> numbers{1, 2, 3, 4, 5};
    MathHelper::BatchListFilter(numbers, [](int number) { return number % 2 == 1; });
    EXPECT_EQ(numbers, (std::vector<int>{1, 5, 3}));
    struct WithoutDefaultConstructor {
        explicit WithoutDefaultConstructor(int number) : Number(number) {}
        int Number;
    };
    std::vector<WithoutDefaultConstructor> items{WithoutDefaultConstructor(1), WithoutDefaultConstructor(2)};
    MathHelper::BatchListFilter(items, [](const WithoutDefaultConstructor& item) { return item.Number == 2; });
    ASSERT_EQ(items.size(), 1u);
    EXPECT_EQ(items[0].Number, 2);
}

TEST(NumberText, FormatsLargeNumbersAndRomanNumerals) {
    EXPECT_EQ(FormatHelper::FormatLargeNumber(999), "999");
    EXPECT_EQ(FormatHelper::FormatLargeNumber(1234567), "1,234,567");
    EXPECT_EQ(FormatHelper::FormatLargeNumber(-123456), "-123,456");
    EXPECT_EQ(FormatHelper::FormatLargeNumber(1234.5f), "1,234.5");
    EXPECT_EQ(FormatHelper::FormatLargeNumber(12345678.0f), "12,345,680") << "a float has only seven significant digits";
    EXPECT_EQ(FormatHelper::FormatLargeNumber(1234.0, 2), "1,234.00");
    EXPECT_EQ(FormatHelper::FormatLargeNumber(0.5, 3), "0.500");
    EXPECT_EQ(FormatHelper::FormatLargeNumber(1234567890123.0), "1,234,567,890,123");
    EXPECT_EQ(FormatHelper::FormatLargeNumber(0.000123456789), "0.000123456789");
    EXPECT_EQ(FormatHelper::FormatLargeNumber(std::nan("")), "NaN");
    EXPECT_EQ(StringHelper::AddLeadingChars("7", '0', 3), "007");
    EXPECT_EQ(StringHelper::AddLeadingChars("1234", '0', 3), "1234");
    const std::string id = StringHelper::GetGloballyUniqueID(22);
    EXPECT_EQ(id.size(), 22u);
    EXPECT_TRUE(std::all_of(id.begin(), id.end(), [](unsigned char character) { return std::isalnum(character); })) << id;
    EXPECT_THROW(StringHelper::GetGloballyUniqueID(23), ArgumentRangeError);
    EXPECT_EQ(RomanNumberConverter::ToRoman(1994), "MCMXCIV");
    EXPECT_EQ(RomanNumberConverter::FromRoman("MCMXCIV"), 1994);
    EXPECT_EQ(RomanNumberConverter::FromRoman("IC"), 99);
    EXPECT_EQ(RomanNumberConverter::ToRoman(0), "");
    EXPECT_THROW(RomanNumberConverter::FromRoman("mc"), KeyNotFoundError);
}

TEST(DateTimeHelper, FormatsDurationsInFiveStyles) {
    using Times = Helpers::DateTimeHelper;
    struct Case {
        double Seconds;
        const char *Full, *Relevant, *Highest2, *HighestOne, *Digital;
    };
    for (const Case& test :
         {Case{93784, "01d 02h 03m 04s", "1d 2h 3m 4s", "1d 02h", "1d", "01:02:03:04"},
          Case{86700, "01d 00h 05m 00s", "1d 5m", "1d 00h", "1d", "01:05:00"},
          Case{18429, "00d 05h 07m 09s", "5h 7m 9s", "5h 07m", "5h", "05:07:09"},
          Case{429, "00d 00h 07m 09s", "7m 9s", "7m 09s", "7m", "07:09"}, Case{42, "00d 00h 00m 42s", "42s", "42s", "42s", "00:42"},
          Case{3600, "00d 01h 00m 00s", "1h", "1h 00m", "1h", "01:00:00"}, Case{0.5, "00d 00h 00m 00s", "", "0s", "0s", "00:00"},
          Case{0, "00d 00h 00m 00s", "", "0s", "0s", "00:00"}}) {
        EXPECT_EQ(Times::TimeToString(test.Seconds, " "), test.Full);
        EXPECT_EQ(Times::TimeToStringRelevantValues(test.Seconds, " "), test.Relevant);
        EXPECT_EQ(Times::TimeToStringHighest2(test.Seconds, " "), test.Highest2);
        EXPECT_EQ(Times::TimeToStringHighestOne(test.Seconds), test.HighestOne);
        EXPECT_EQ(Times::TimeToIntervalDigital(test.Seconds, ":"), test.Digital);
    }
    EXPECT_EQ(Times::TimeToIntervalDigital(1e300, ":").substr(0, 3), "106") << "a longer duration must be clamped to the maximum";
    EXPECT_EQ(Times::FormatTimeIntervalDigital(3725), "01:02:05");
    EXPECT_EQ(Times::FormatTimeIntervalDigital(65), "01:05");
    EXPECT_EQ(Times::FormatTimeIntervalDigital(59.9999f), "00:59");
    for (const std::int64_t time : {std::int64_t(0), std::int64_t(-1), std::int64_t(1620129600123)})
        EXPECT_EQ(Times::ToEpochTime(Times::FromEpochTime(time)), time);
    EXPECT_EQ(Times::FromEpochTime(std::numeric_limits<std::int64_t>::max()).ToText().substr(0, 4), "9999");
}

TEST(Collections, RemoveAndPrependItems) {
    const int a = 1, b = 2, c = 3;
    std::vector<const int*> list{&a, &b, &a, &c};
    EXPECT_EQ(ListExtensions::RemoveUnion(list, {&a}), 1);
    EXPECT_EQ(list, (std::vector<const int*>{&b, &a, &c}));
    list = {&a, &b, nullptr};
    EXPECT_EQ(ListExtensions::RemoveUnion(list, {&a, &a, &c}), 2);
    ListExtensions::SetCount(list, 2);
    EXPECT_EQ(list, (std::vector<const int*>{&b, nullptr}));
    EXPECT_TRUE(EnumHelper::IsOneOf(Mode::Floor, Mode::Ceil, Mode::Floor));
    EXPECT_EQ(ArrayHelper::PrependToArray<int>({2, 3}, 1), (std::vector<int>{1, 2, 3}));
}

TEST(FileHelper, ReadsAndWritesTextFiles) {
    TestWorld world;
    const TemporaryFolder folder;
    const std::string file = (folder.Path() / "new" / "text.txt").string();
    std::string text = "before";
    EXPECT_FALSE(FileHelper::LoadData(file, text));
    EXPECT_TRUE(FileHelper::IsFileLocked(file));
    EXPECT_EQ(world.ConsumeWarnings(), (std::vector<std::string>{"File not found! Filepath: " + file}));
    FileHelper::SaveData(file, "Größe");
    EXPECT_TRUE(FileHelper::LoadData(file, text));
    EXPECT_EQ(text, "Größe");
    EXPECT_FALSE(FileHelper::IsFileLocked(file));
    EXPECT_TRUE(FileHelper::ArePathsEqual("a/../B", "b"));
}

TEST(PictureHelpers, ParseColoursBlurTexturesAndNameLayers) {
    TestWorld world;
    EXPECT_EQ(ColorHelper::ConvertStringToColor("#FF000080"), Color(1, 0, 0, 128.0f / 255));
    EXPECT_EQ(ColorHelper::ConvertStringToColor("00FF00"), Color(0, 1, 0, 1));
    for (const char* text : {"00F", "-1FF00", "00GG00"}) EXPECT_THROW(ColorHelper::ConvertStringToColor(text), FormatError) << text;
    const BlurHelper::TextureRef original = PixelTexture::Make(3, 1);
    original->SetPixels(std::vector<Color>{{0, 0, 0}, {0, 0, 0}, {1, 1, 1}});
    EXPECT_EQ(BlurHelper::Blur(original, 1, 0)->PixelData()[2], Rgba8(Color(1, 1, 1)));
    const BlurHelper::TextureRef blurred = BlurHelper::Blur(original, 1, 1);
    EXPECT_EQ(blurred->PixelData()[0].r, 0);
    EXPECT_EQ(blurred->PixelData()[1].r, 85);
    EXPECT_EQ(blurred->PixelData()[2].r, 170);
    EXPECT_EQ(LayerExtensions::GetCommaSeparatedLayers({1u << 8 | 1u << 11}), "Head,Ground");
    EXPECT_EQ(LayerExtensions::GetLayersForDisplay().front().first.substr(1), ": UI");
}

}  // namespace
