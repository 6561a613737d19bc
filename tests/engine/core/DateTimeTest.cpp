#include "engine/core/DateTime.h"

#include <gtest/gtest.h>
#include <time.h>

#include "engine/core/Error.h"
#include "tests/support/ScopedEnvironmentVariable.h"

namespace Engine {
namespace {

constexpr std::int64_t Minute = 600'000'000, Hour = 60 * Minute, Day = 24 * Hour;

class DateTimeTest : public testing::Test {
protected:
    DateTimeTest() { tzset(); }
    void SetTimeZone(const char* zone) {
        _zone.Set(zone);
        tzset();
    }

private:
    ScopedEnvironmentVariable _zone{"TZ", "Europe/Prague"};
};

TEST_F(DateTimeTest, ParsesDates) {
    const DateTime noon = DateTime::Of(2021, 5, 4, 12);
    struct {
        std::string_view Text;
        DateTime Expected;
        DateKind Kind;
    } const rows[] = {
        {"2021-05-04T12:00:00.0000000Z", noon + TimeSpan{2 * Hour}, DateKind::Local},  // in summer, Prague is two hours ahead of UTC
        {"2021-05-04T12:00:00+05:30", noon + TimeSpan{-210 * Minute}, DateKind::Local},
        {"2021-05-04T12:00:00-01:00", noon + TimeSpan{3 * Hour}, DateKind::Local},
        {"2021-05-04T12:00:00", noon, DateKind::Unspecified},
        {" 2021-05-04 12:00 ", noon, DateKind::Unspecified},
        {"2021-05-04", noon.Date(), DateKind::Unspecified},
        {"2021-05-04T12:00:00.25", noon + TimeSpan{2'500'000}, DateKind::Unspecified},
        {"0001-01-01T00:00:00.0000000Z", {}, DateKind::Local},
        {"0001-01-01T00:00:00.0000000+00:58", {}, DateKind::Local},
    };
    for (const auto& row : rows) {
        const auto date = DateTime::Parse(row.Text);
        ASSERT_TRUE(date) << row.Text;
        EXPECT_EQ(date->Ticks, row.Expected.Ticks) << row.Text;
        EXPECT_EQ(date->Kind, row.Kind) << row.Text;
    }
    for (const std::string_view text :
         {"", "soon", "2021-02-29", "2021-13-01", "0000-01-01", "2021-05-04T", "2021-05-04T25:00", "2021-05-04T12:00:00x",
          "2021-05-04T12:00:00.", "2021-05-04T12:00:00+99:00", "2021-05-04T12:00:00ZZ"})
        EXPECT_FALSE(DateTime::Parse(text)) << text;
}

TEST_F(DateTimeTest, WritesDates) {
    DateTime noon = DateTime::Of(2021, 5, 4, 12);
    EXPECT_EQ(noon.ToText(), "2021-05-04T12:00:00.0000000");
    noon.Kind = DateKind::Utc;
    EXPECT_EQ(noon.ToText(), "2021-05-04T12:00:00.0000000Z");
    EXPECT_EQ(noon.ToLocal().ToText(), "2021-05-04T14:00:00.0000000+02:00");
    EXPECT_EQ(DateTime{}.ToText(), "0001-01-01T00:00:00.0000000");
    EXPECT_EQ((DateTime{} + TimeSpan{std::numeric_limits<std::int64_t>::max()}).ToText(), "9999-12-31T23:59:59.9999999");
    SetTimeZone("America/New_York");
    EXPECT_EQ(noon.ToLocal().ToText(), "2021-05-04T08:00:00.0000000-04:00");
}

TEST_F(DateTimeTest, ConversionToLocalTimeAndBackKeepsTheTime) {
    for (const char* zone : {"Europe/Prague", "America/New_York", "UTC"}) {
        SetTimeZone(zone);
        int differenceCount = 0;
        for (DateTime time = DateTime::Of(2021, 1, 1).ToUtc(); time < DateTime::Of(2022, 1, 1); time = time + TimeSpan{30 * Minute})
            differenceCount += time.ToLocal().ToUtc() != time;
        EXPECT_LE(differenceCount, 2) << zone << ": only the hour that occurs twice when summer time ends is ambiguous";
    }
    SetTimeZone("Europe/Prague");
    // A DateTime with zero ticks means "no date". Conversions must not add the offset of the time zone to it.
    EXPECT_EQ((DateTime{0, DateKind::Utc}.ToLocal().Ticks), 0);
    EXPECT_EQ((DateTime{0, DateKind::Local}.ToUtc().Ticks), 0);
    EXPECT_LT((DateTime::Now() - DateTime::UtcNow().ToLocal()).Ticks, Minute);
}

TEST_F(DateTimeTest, ReturnsThePartsOfADate) {
    const DateTime time = DateTime::Of(2021, 5, 4, 13, 14, 15);  // a Tuesday
    EXPECT_EQ(time.DayOfWeek(), 2);
    EXPECT_EQ(time.Date(), DateTime::Of(2021, 5, 4));
    EXPECT_EQ(time.TimeOfDay().ToText(), "13:14:15");
    EXPECT_EQ(time - DateTime::Of(2021, 5, 1), (TimeSpan{3 * Day + time.TimeOfDay().Ticks}));
    EXPECT_EQ(DateTime{} + TimeSpan{-1}, DateTime{});
    EXPECT_THROW(DateTime::Of(2021, 2, 29), ArgumentError);
    EXPECT_THROW(DateTime::Of(2021, 1, 1, 24), ArgumentError);
}

TEST(TimeSpan, WrittenAndParsedTextsAreEqual) {
    for (const std::string_view text : {"00:00:00", "01:30:00", "1.02:03:04", "-00:00:01", "-10.00:00:00.0000001", "00:00:00.5000000",
                                        "10675199.02:48:05.4775807", "-10675199.02:48:05.4775808"}) {
        const auto span = TimeSpan::Parse(text);
        ASSERT_TRUE(span) << text;
        EXPECT_EQ(span->ToText(), text);
    }
    EXPECT_EQ(TimeSpan::Parse("3"), TimeSpan{3 * Day});
    EXPECT_EQ(TimeSpan::Parse("00:30"), TimeSpan{30 * Minute});
    for (const std::string_view text :
         {"", "abc", "24:00", "1:60", "1.2", "99999999999999999999", "1:", "-", "1:2:3:", "10675199.02:48:05.4775808"})
        EXPECT_FALSE(TimeSpan::Parse(text)) << text;
}

}  // namespace
}  // namespace Engine
