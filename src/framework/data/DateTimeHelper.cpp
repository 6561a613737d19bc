#include "framework/data/DateTimeHelper.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/core/Text.h"

using namespace Engine;

namespace Orvik::Utils::Helpers {
namespace {

constexpr std::int64_t TicksPerMillisecond = 10'000, TicksPerSecond = 1000 * TicksPerMillisecond;
constexpr std::int64_t SecondsPerMinute = 60, SecondsPerHour = 60 * SecondsPerMinute, SecondsPerDay = 24 * SecondsPerHour;
constexpr std::int64_t MaxMilliseconds = std::numeric_limits<std::int64_t>::max() / TicksPerMillisecond - 1;

constexpr std::string_view MinOneDigit = "D1", MinTwoDigits = "D2";  // minimum number of digits, for Text::FormatNumber()

enum Unit { Days, Hours, Minutes, Seconds, UnitCount };
constexpr char UnitLetters[] = "dhms";

struct DurationParts {  // 90 minutes become 0 days, 1 hour, 30 minutes and 0 seconds
    std::int64_t Values[UnitCount];

    explicit DurationParts(TimeSpan span) {
        const std::int64_t seconds = span.Ticks / TicksPerSecond;
        Values[Days] = seconds / SecondsPerDay;
        Values[Hours] = seconds % SecondsPerDay / SecondsPerHour;
        Values[Minutes] = seconds % SecondsPerHour / SecondsPerMinute;
        Values[Seconds] = seconds % SecondsPerMinute;
    }
    int HighestUnit() const {  // the first unit with a value above zero, or Seconds
        int unit = Days;
        while (unit < Seconds && Values[unit] < 1) ++unit;
        return unit;
    }
    std::string FormatUnit(int unit, std::string_view format) const {  // "07m"
        return Text::FormatNumber(Values[unit], format) + UnitLetters[unit];
    }
};

}  // namespace

TimeSpan DateTimeHelper::FromSeconds(double seconds) {
    if (std::isnan(seconds)) return {};

    // Round to milliseconds, and limit the result to what a TimeSpan can store.
    constexpr double maximum = static_cast<double>(MaxMilliseconds);
    const double milliseconds = std::clamp(std::round(seconds * 1000), -maximum, maximum);
    return {static_cast<std::int64_t>(milliseconds) * TicksPerMillisecond};
}

std::string DateTimeHelper::TimeSpanToString(TimeSpan timeSpan, std::string_view divider) {
    const DurationParts duration(timeSpan);
    std::string text;
    for (int unit = Days; unit < UnitCount; ++unit) {
        if (!text.empty()) text += divider;
        text += duration.FormatUnit(unit, MinTwoDigits);
    }
    return text;
}
std::string DateTimeHelper::TimeSpanToStringRelevantValues(TimeSpan timeSpan, std::string_view divider) {
    const DurationParts duration(timeSpan);
    std::string text;
    for (int unit = Days; unit < UnitCount; ++unit) {
        if (duration.Values[unit] < 1) continue;
        if (!text.empty()) text += divider;
        text += duration.FormatUnit(unit, MinOneDigit);
    }
    return text;
}
std::string DateTimeHelper::TimeSpanToStringHighest2(TimeSpan timeSpan, std::string_view divider) {
    const DurationParts duration(timeSpan);
    const int highestUnit = duration.HighestUnit();
    std::string text = duration.FormatUnit(highestUnit, MinOneDigit);
    if (highestUnit < Seconds) text.append(divider).append(duration.FormatUnit(highestUnit + 1, MinTwoDigits));
    return text;
}
std::string DateTimeHelper::TimeSpanToStringHighestOne(TimeSpan timeSpan, std::string_view) {
    const DurationParts duration(timeSpan);
    return duration.FormatUnit(duration.HighestUnit(), MinOneDigit);
}
std::string DateTimeHelper::TimeSpanToIntervalDigital(TimeSpan timeSpan, std::string_view divider) {
    if (timeSpan.Ticks <= 0) return "00:00";

    // Minutes and seconds are always shown, days and hours only if they are not zero.
    const DurationParts duration(timeSpan);
    std::string text;
    for (int unit = Days; unit < UnitCount; ++unit) {
        const bool canBeOmitted = unit == Days || unit == Hours;
        if (canBeOmitted && duration.Values[unit] < 1) continue;

        if (!text.empty()) text += divider;
        text += Text::FormatNumber(duration.Values[unit], MinTwoDigits);
    }
    return text;
}
std::string DateTimeHelper::FormatTimeIntervalDigital(float secs) {
    if (std::isnan(secs) || secs < 0) return "00:00";
    const std::int64_t seconds = FromSeconds(std::floor(secs)).Ticks / TicksPerSecond;
    const std::int64_t hours = seconds / SecondsPerHour, minutes = seconds % SecondsPerHour / SecondsPerMinute;
    const std::string hoursText = hours > 0 ? Text::FormatNumber(hours, MinTwoDigits) + ":" : std::string();
    return hoursText + Text::FormatNumber(minutes, MinTwoDigits) + ":" + Text::FormatNumber(seconds % SecondsPerMinute, MinTwoDigits);
}

std::int64_t DateTimeHelper::ToEpochTime(DateTime dateTime) { return TimeSpanSinceEpoch(dateTime).Ticks / TicksPerMillisecond; }
DateTime DateTimeHelper::FromEpochTime(std::int64_t epochTime) {
    const std::int64_t milliseconds = std::clamp(epochTime, -MaxMilliseconds, MaxMilliseconds);
    return EpochDateTime() + TimeSpan{milliseconds * TicksPerMillisecond};
}

}  // namespace Orvik::Utils::Helpers
