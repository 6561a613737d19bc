#include "engine/core/DateTime.h"

#include <algorithm>
#include <charconv>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <limits>
#include <utility>

#include "engine/core/Error.h"

namespace Engine {

namespace {

constexpr std::int64_t Second = 10'000'000, Minute = 60 * Second, Hour = 60 * Minute, Day = 24 * Hour;
constexpr std::int64_t LastTick = 3'155'378'975'999'999'999;   // the end of year 9999
constexpr std::int64_t SystemEpoch = 621'355'968'000'000'000;  // 1970-01-01

constexpr std::int64_t TicksOf(std::chrono::year_month_day date) {
    return SystemEpoch + std::chrono::sys_days(date).time_since_epoch().count() * Day;
}

std::int64_t ClampToCalendar(std::int64_t ticks) { return std::clamp<std::int64_t>(ticks, 0, LastTick); }

// Local time minus UTC, in ticks, at the given time.
std::int64_t LocalOffset(std::int64_t universalTicks) {
    const std::time_t seconds = ClampToCalendar(universalTicks) / Second - SystemEpoch / Second;
    std::tm local{};
    localtime_r(&seconds, &local);
    return local.tm_gmtoff * Second;
}

// Reads a text from front to back. The functions return false if the text does not match.
class Scanner {
public:
    explicit Scanner(std::string_view text) : _text(text) {
        while (!_text.empty() && _text.front() == ' ') _text.remove_prefix(1);
        while (!_text.empty() && _text.back() == ' ') _text.remove_suffix(1);
    }
    bool AtEnd() const { return _text.empty(); }
    bool Take(char c) {
        if (_text.empty() || _text[0] != c) return false;
        _text.remove_prefix(1);
        return true;
    }
    // Reads an unsigned integer; false if it has too few or too many digits or is larger than maxValue.
    bool ReadNumber(std::int64_t& value, std::size_t minDigits, std::size_t maxDigits, std::int64_t maxValue) {
        const std::size_t digits = std::min(_text.find_first_not_of("0123456789"), _text.size());
        if (digits < minDigits || digits > maxDigits) return false;
        std::from_chars(_text.data(), _text.data() + digits, value);
        _text.remove_prefix(digits);
        return value <= maxValue;
    }
    // Reads ":mm[:ss[.fffffff]]", which follows the hours, and adds it to ticks.
    bool ReadMinutesAndSeconds(std::int64_t& ticks) {
        std::int64_t minutes = 0, seconds = 0;
        if (!Take(':') || !ReadNumber(minutes, 1, 2, 59)) return false;
        ticks += minutes * Minute;
        if (!Take(':')) return true;
        if (!ReadNumber(seconds, 1, 2, 59)) return false;
        ticks += seconds * Second;
        return !Take('.') || ReadFraction(ticks);
    }

private:
    bool ReadFraction(std::int64_t& ticks) {
        std::int64_t unit = Second;
        const std::size_t digits = std::min(_text.find_first_not_of("0123456789"), _text.size());
        for (const char digit : _text.substr(0, digits)) {
            unit /= 10;
            ticks += (digit - '0') * unit;
        }
        _text.remove_prefix(digits);
        return digits > 0;
    }

    std::string_view _text;
};

}  // namespace

std::string TimeSpan::ToText() const {
    const std::uint64_t magnitude = Ticks < 0 ? 0 - static_cast<std::uint64_t>(Ticks) : static_cast<std::uint64_t>(Ticks);
    const auto part = [&](std::int64_t unit, int count) { return static_cast<int>(magnitude / unit % count); };
    std::string text = Ticks < 0 ? "-" : "";
    if (magnitude >= static_cast<std::uint64_t>(Day)) text += std::to_string(magnitude / Day) + '.';
    char buffer[24];
    std::snprintf(buffer, sizeof buffer, "%02d:%02d:%02d", part(Hour, 24), part(Minute, 60), part(Second, 60));
    text += buffer;
    if (const int fraction = part(1, Second)) {
        std::snprintf(buffer, sizeof buffer, ".%07d", fraction);
        text += buffer;
    }
    return text;
}

std::optional<TimeSpan> TimeSpan::Parse(std::string_view text) {
    constexpr std::uint64_t maxTicks = std::numeric_limits<std::int64_t>::max();
    Scanner scanner(text);
    const bool isNegative = scanner.Take('-');
    std::int64_t days = 0, hours = 0;
    if (!scanner.ReadNumber(days, 1, 8, maxTicks / Day)) return {};
    const bool hasTime = !scanner.AtEnd();
    if (scanner.Take('.')) {
        if (!scanner.ReadNumber(hours, 1, 2, 23)) return {};
    } else if (hasTime) {
        hours = std::exchange(days, 0);  // without a dot, the first number is the hours
    }
    std::int64_t time = hours * Hour;
    if (hours > 23 || (hasTime && !scanner.ReadMinutesAndSeconds(time)) || !scanner.AtEnd()) return {};
    const std::uint64_t magnitude = static_cast<std::uint64_t>(days * Day) + static_cast<std::uint64_t>(time);
    if (magnitude > maxTicks + isNegative) return {};
    return TimeSpan{static_cast<std::int64_t>(isNegative ? 0 - magnitude : magnitude)};
}

DateTime DateTime::UtcNow() {
    const auto sinceEpoch = std::chrono::system_clock::now().time_since_epoch();
    return {SystemEpoch + std::chrono::duration_cast<std::chrono::duration<std::int64_t, std::ratio<1, Second>>>(sinceEpoch).count(),
            DateKind::Utc};
}

DateTime DateTime::Now() { return UtcNow().ToLocal(); }

DateTime DateTime::Of(int year, int month, int day, int hour, int minute, int second) {
    const std::chrono::year_month_day date{std::chrono::year(year), std::chrono::month(month), std::chrono::day(day)};
    const bool isValidTime = hour >= 0 && hour < 24 && minute >= 0 && minute < 60 && second >= 0 && second < 60;
    if (year < 1 || year > 9999 || month < 1 || day < 1 || !date.ok() || !isValidTime)
        throw ArgumentError("date", "There is no such date or time.");
    return {TicksOf(date) + hour * Hour + minute * Minute + second * Second};
}

DateTime DateTime::ToLocal() const {
    if (Kind == DateKind::Local || Ticks == 0) return {Ticks, DateKind::Local};
    return {ClampToCalendar(Ticks + LocalOffset(Ticks)), DateKind::Local};
}

DateTime DateTime::ToUtc() const {
    if (Kind == DateKind::Utc || Ticks == 0) return {Ticks, DateKind::Utc};
    // LocalOffset() expects universal time. The inner call gives an approximate one, which is close enough to find the right offset even
    // near a change to or from summer time.
    return {ClampToCalendar(Ticks - LocalOffset(Ticks - LocalOffset(Ticks))), DateKind::Utc};
}

DateTime DateTime::Date() const { return {Ticks - Ticks % Day, Kind}; }
TimeSpan DateTime::TimeOfDay() const { return {Ticks % Day}; }
int DateTime::DayOfWeek() const { return static_cast<int>((Ticks / Day + 1) % 7); }

DateTime DateTime::operator+(TimeSpan span) const {
    const std::int64_t change = std::clamp(span.Ticks, -LastTick, LastTick);  // so that the sum cannot overflow
    return {ClampToCalendar(Ticks + change), Kind};
}

TimeSpan DateTime::operator-(DateTime other) const { return {Ticks - other.Ticks}; }

std::string DateTime::ToText() const {
    const std::chrono::year_month_day date{std::chrono::sys_days(std::chrono::days((Ticks - Ticks % Day - SystemEpoch) / Day))};
    const auto part = [&](std::int64_t unit, int count) { return static_cast<int>(Ticks / unit % count); };
    char text[48];
    std::snprintf(text, sizeof text, "%04d-%02u-%02uT%02d:%02d:%02d.%07d", static_cast<int>(date.year()),
                  static_cast<unsigned>(date.month()), static_cast<unsigned>(date.day()), part(Hour, 24), part(Minute, 60),
                  part(Second, 60), part(1, Second));
    if (Kind == DateKind::Unspecified) return text;
    if (Kind == DateKind::Utc) return std::string(text) + 'Z';
    const int minutes = static_cast<int>((Ticks - ToUtc().Ticks) / Minute);
    char offset[16];
    std::snprintf(offset, sizeof offset, "%c%02d:%02d", minutes < 0 ? '-' : '+', std::abs(minutes) / 60, std::abs(minutes) % 60);
    return std::string(text) + offset;
}

std::optional<DateTime> DateTime::Parse(std::string_view text) {
    Scanner scanner(text);
    std::int64_t year = 0, month = 0, day = 0, hour = 0;
    if (!scanner.ReadNumber(year, 4, 4, 9999) || !scanner.Take('-') || !scanner.ReadNumber(month, 1, 2, 12) || !scanner.Take('-') ||
        !scanner.ReadNumber(day, 1, 2, 31))
        return {};
    const std::chrono::year_month_day date{std::chrono::year(static_cast<int>(year)), std::chrono::month(static_cast<unsigned>(month)),
                                           std::chrono::day(static_cast<unsigned>(day))};
    if (year == 0 || !date.ok()) return {};
    DateTime result{TicksOf(date)};
    if (scanner.AtEnd()) return result;

    if (!scanner.Take('T') && !scanner.Take(' ')) return {};
    if (!scanner.ReadNumber(hour, 1, 2, 23)) return {};
    result.Ticks += hour * Hour;
    if (!scanner.ReadMinutesAndSeconds(result.Ticks)) return {};
    if (scanner.AtEnd()) return result;

    if (!scanner.Take('Z')) {
        const bool isBehind = scanner.Take('-');
        std::int64_t hours = 0, offset = 0;
        if ((!isBehind && !scanner.Take('+')) || !scanner.ReadNumber(hours, 2, 2, 14) || !scanner.ReadMinutesAndSeconds(offset)) return {};
        offset += hours * Hour;
        result.Ticks = ClampToCalendar(result.Ticks + (isBehind ? offset : -offset));
    }
    if (!scanner.AtEnd()) return {};
    result.Kind = DateKind::Utc;
    return result.ToLocal();
}

}  // namespace Engine
