#include "framework/data/DateTimeHelper.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/core/Text.h"

using namespace Engine;

namespace Orvik::Utils::Helpers {
namespace {

constexpr std::int64_t TicksPerMillisecond = 10'000, TicksPerSecond = 1000 * TicksPerMillisecond;
constexpr std::int64_t MaxMilliseconds = std::numeric_limits<std::int64_t>::max() / TicksPerMillisecond - 1;

struct Parts {  // days, hours, minutes, seconds
    explicit Parts(TimeSpan span) {
        const std::int64_t seconds = span.Ticks / TicksPerSecond;
        Values[0] = seconds / 86400, Values[1] = seconds / 3600 % 24, Values[2] = seconds / 60 % 60, Values[3] = seconds % 60;
    }
    int HighestUnit() const {  // index of the first value above zero, else of the seconds
        int i = 0;
        while (i < 3 && Values[i] < 1) ++i;
        return i;
    }
    std::int64_t Values[4];
};
constexpr char UnitLetters[] = "dhms";
std::string WithUnit(std::int64_t value, int unit, std::string_view format = "D1") {
    return Text::FormatNumber(value, format) + UnitLetters[unit];
}

}  // namespace

TimeSpan DateTimeHelper::FromSeconds(double seconds) {
    constexpr double maximum = static_cast<double>(MaxMilliseconds);
    const double milliseconds = std::isnan(seconds) ? 0 : std::round(seconds * 1000);
    return {static_cast<std::int64_t>(std::fmax(-maximum, std::fmin(maximum, milliseconds))) * TicksPerMillisecond};
}

std::string DateTimeHelper::TimeSpanToString(TimeSpan timeSpan, std::string_view divider) {
    const Parts parts(timeSpan);
    std::string text;
    for (int i = 0; i < 4; ++i) text.append(i == 0 ? std::string_view() : divider).append(WithUnit(parts.Values[i], i, "D2"));
    return text;
}
std::string DateTimeHelper::TimeSpanToStringRelevantValues(TimeSpan timeSpan, std::string_view divider) {
    const Parts parts(timeSpan);
    std::string text;
    for (int i = 0; i < 4; ++i)
        if (parts.Values[i] >= 1) text.append(text.empty() ? std::string_view() : divider).append(WithUnit(parts.Values[i], i));
    return text;
}
std::string DateTimeHelper::TimeSpanToStringHighest2(TimeSpan timeSpan, std::string_view divider) {
    const Parts parts(timeSpan);
    const int highest = parts.HighestUnit();
    std::string text = WithUnit(parts.Values[highest], highest);
    if (highest < 3) text.append(divider).append(WithUnit(parts.Values[highest + 1], highest + 1, "D2"));
    return text;
}
std::string DateTimeHelper::TimeSpanToStringHighestOne(TimeSpan timeSpan, std::string_view) {
    const Parts parts(timeSpan);
    return WithUnit(parts.Values[parts.HighestUnit()], parts.HighestUnit());
}
std::string DateTimeHelper::TimeSpanToIntervalDigital(TimeSpan timeSpan, std::string_view divider) {
    if (timeSpan.Ticks <= 0) return "00:00";
    const Parts parts(timeSpan);
    std::string text;
    for (int i = 0; i < 4; ++i)  // days and hours are omitted if they are zero
        if (i > 1 || parts.Values[i] >= 1)
            text.append(text.empty() ? std::string_view() : divider).append(Text::FormatNumber(parts.Values[i], "D2"));
    return text;
}
std::string DateTimeHelper::FormatTimeIntervalDigital(float secs) {
    if (!(secs >= 0)) return "00:00";
    const std::int64_t seconds = FromSeconds(std::floor(secs)).Ticks / TicksPerSecond;
    const std::int64_t hours = seconds / 3600;
    return (hours > 0 ? Text::FormatNumber(hours, "D2") + ":" : std::string()) + Text::FormatNumber(seconds / 60 % 60, "D2") + ":" +
           Text::FormatNumber(seconds % 60, "D2");
}

std::int64_t DateTimeHelper::ToEpochTime(DateTime dateTime) { return TimeSpanSinceEpoch(dateTime).Ticks / TicksPerMillisecond; }
DateTime DateTimeHelper::FromEpochTime(std::int64_t epochTime) {
    return EpochDateTime() + TimeSpan{std::clamp(epochTime, -MaxMilliseconds, MaxMilliseconds) * TicksPerMillisecond};
}

}  // namespace Orvik::Utils::Helpers
