#include "engine/core/DateTime.h"

#include <algorithm>
#include <charconv>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <limits>

#include "engine/core/Error.h"

namespace Engine {

namespace {

constexpr std::int64_t TicksPerSecond = 10'000'000;
constexpr std::int64_t TicksPerMinute = 60 * TicksPerSecond;
constexpr std::int64_t TicksPerHour = 60 * TicksPerMinute;
constexpr std::int64_t TicksPerDay = 24 * TicksPerHour;
constexpr std::int64_t UnixEpochTicks = 621'355'968'000'000'000;  // 1970-01-01
constexpr std::int64_t LastTick = 3'155'378'975'999'999'999;      // the end of year 9999

constexpr std::int64_t TicksOf(std::chrono::year_month_day date) {
    return UnixEpochTicks + std::chrono::sys_days(date).time_since_epoch().count() * TicksPerDay;
}

std::int64_t ClampToCalendar(std::int64_t ticks) { return std::clamp<std::int64_t>(ticks, 0, LastTick); }

// Returns the difference between local time and UTC at the given time, in ticks.
std::int64_t UtcOffset(std::int64_t utcTicks) {
    const std::time_t unixSeconds = ClampToCalendar(utcTicks) / TicksPerSecond - UnixEpochTicks / TicksPerSecond;
    std::tm local{};
    localtime_r(&unixSeconds, &local);
    return local.tm_gmtoff * TicksPerSecond;
}

struct ClockTime {
    int Hours, Minutes, Seconds, Fraction;  // Fraction is in ticks
};
ClockTime SplitTimeOfDay(std::int64_t ticks) {
    return {.Hours = static_cast<int>(ticks / TicksPerHour),
            .Minutes = static_cast<int>(ticks / TicksPerMinute % 60),
            .Seconds = static_cast<int>(ticks / TicksPerSecond % 60),
            .Fraction = static_cast<int>(ticks % TicksPerSecond)};
}

// Formats the time as "hh:mm:ss", without the fraction.
std::string FormatWholeSeconds(const ClockTime& time) {
    char text[40];
    std::snprintf(text, sizeof text, "%02d:%02d:%02d", time.Hours, time.Minutes, time.Seconds);
    return text;
}

// Formats the fraction of a second as ".fffffff".
std::string FormatFraction(const ClockTime& time) {
    char text[16];
    std::snprintf(text, sizeof text, ".%07d", time.Fraction);
    return text;
}

struct NumberFormat {
    std::size_t MinDigits, MaxDigits;
    std::int64_t MaxValue;
};
constexpr NumberFormat YearFormat{4, 4, 9999}, MonthFormat{1, 2, 12}, DayFormat{1, 2, 31}, HourFormat{1, 2, 23}, MinuteFormat{1, 2, 59},
    SecondFormat{1, 2, 59};

// Reads numbers and separators from the beginning of a text. HasFailed() returns true after an error.
class Scanner {
public:
    explicit Scanner(std::string_view text) : _text(text) {
        while (!_text.empty() && _text.front() == ' ') _text.remove_prefix(1);
        while (!_text.empty() && _text.back() == ' ') _text.remove_suffix(1);
    }
    bool IsAtEnd() const { return _text.empty(); }
    bool HasFailed() const { return _hasFailed; }

    bool TrySkip(char character) {
        if (!_text.starts_with(character)) return false;
        _text.remove_prefix(1);
        return true;
    }
    void Skip(char expected) {
        if (!TrySkip(expected)) _hasFailed = true;
    }
    std::int64_t ReadNumber(const NumberFormat& format) {
        const std::size_t digitCount = CountDigits();
        const bool hasValidLength = digitCount >= format.MinDigits && digitCount <= format.MaxDigits;
        std::int64_t value = 0;
        if (hasValidLength) std::from_chars(_text.data(), _text.data() + digitCount, value);
        _text.remove_prefix(digitCount);
        if (!hasValidLength || value > format.MaxValue) _hasFailed = true;
        return value;
    }
    // Reads a time such as "12:30" or "12:30:15.5". Returns the time in ticks.
    std::int64_t ReadTimeOfDay() {
        const std::int64_t hours = ReadNumber(HourFormat);
        return hours * TicksPerHour + ReadMinutesAndSeconds();
    }
    // Reads the text that follows the hours, such as ":30" or ":30:15.5". Returns the minutes and seconds in ticks.
    std::int64_t ReadMinutesAndSeconds() {
        Skip(':');
        std::int64_t ticks = ReadNumber(MinuteFormat) * TicksPerMinute;
        if (!TrySkip(':')) return ticks;
        ticks += ReadNumber(SecondFormat) * TicksPerSecond;
        if (TrySkip('.')) ticks += ReadFraction();
        return ticks;
    }

private:
    std::size_t CountDigits() const { return std::min(_text.find_first_not_of("0123456789"), _text.size()); }

    // Reads the digits after the decimal point of the seconds. Returns the fraction in ticks.
    std::int64_t ReadFraction() {
        const std::size_t digitCount = CountDigits();
        if (digitCount == 0) _hasFailed = true;
        std::int64_t ticks = 0, ticksPerUnit = TicksPerSecond;
        for (const char digit : _text.substr(0, digitCount)) {
            ticksPerUnit /= 10;
            ticks += (digit - '0') * ticksPerUnit;
        }
        _text.remove_prefix(digitCount);
        return ticks;
    }

    std::string_view _text;  // the remaining text
    bool _hasFailed = false;
};

}  // namespace

// The result is unsigned, because the absolute value of the smallest int64 does not fit into an int64.
static std::uint64_t AbsoluteValue(std::int64_t value) {
    const auto unsignedValue = static_cast<std::uint64_t>(value);
    return value < 0 ? 0 - unsignedValue : unsignedValue;
}

std::string TimeSpan::ToText() const {
    const std::uint64_t absoluteTicks = AbsoluteValue(Ticks);
    const std::uint64_t days = absoluteTicks / TicksPerDay;
    const ClockTime time = SplitTimeOfDay(static_cast<std::int64_t>(absoluteTicks % TicksPerDay));

    // Leave out the days and the fraction of a second if they are zero: "1.02:03:04.5000000", but "02:03:04".
    std::string text = Ticks < 0 ? "-" : "";
    if (days > 0) text += std::to_string(days) + '.';
    text += FormatWholeSeconds(time);
    if (time.Fraction != 0) text += FormatFraction(time);
    return text;
}

static constexpr std::uint64_t MaxTimeSpanTicks = std::numeric_limits<std::int64_t>::max();

// Returns nullopt if the number of ticks is too large for a TimeSpan.
static std::optional<TimeSpan> MakeTimeSpan(std::uint64_t absoluteTicks, bool isNegative) {
    const std::uint64_t maxTicks = isNegative ? MaxTimeSpanTicks + 1 : MaxTimeSpanTicks;
    if (absoluteTicks > maxTicks) return {};
    return TimeSpan{static_cast<std::int64_t>(isNegative ? 0 - absoluteTicks : absoluteTicks)};
}

std::optional<TimeSpan> TimeSpan::Parse(std::string_view text) {
    constexpr NumberFormat daysOrHours{.MinDigits = 1, .MaxDigits = 8, .MaxValue = MaxTimeSpanTicks / TicksPerDay};
    Scanner scanner(text);
    const bool isNegative = scanner.TrySkip('-');
    const std::int64_t firstNumber = scanner.ReadNumber(daysOrHours);

    std::int64_t days = 0, timeTicks = 0;
    if (scanner.IsAtEnd()) {  // only days: "5"
        days = firstNumber;
    } else if (scanner.TrySkip('.')) {  // days and a time: "5.12:30"
        days = firstNumber;
        timeTicks = scanner.ReadTimeOfDay();
    } else {  // only a time: "12:30"
        if (firstNumber > HourFormat.MaxValue) return {};
        timeTicks = firstNumber * TicksPerHour + scanner.ReadMinutesAndSeconds();
    }
    if (scanner.HasFailed() || !scanner.IsAtEnd()) return {};

    // The sum of two int64 may overflow, but fits into a uint64.
    const std::uint64_t absoluteTicks = static_cast<std::uint64_t>(days * TicksPerDay) + static_cast<std::uint64_t>(timeTicks);
    return MakeTimeSpan(absoluteTicks, isNegative);
}

DateTime DateTime::UtcNow() {
    using TickCount = std::chrono::duration<std::int64_t, std::ratio<1, TicksPerSecond>>;
    const auto sinceUnixEpoch = std::chrono::duration_cast<TickCount>(std::chrono::system_clock::now().time_since_epoch());
    return {UnixEpochTicks + sinceUnixEpoch.count(), DateKind::Utc};
}

DateTime DateTime::Now() { return UtcNow().ToLocal(); }

DateTime DateTime::Of(int year, int month, int day, int hour, int minute, int second) {
    const std::chrono::year_month_day date{std::chrono::year(year), std::chrono::month(month), std::chrono::day(day)};
    const bool isValidDate = year >= 1 && year <= 9999 && month >= 1 && day >= 1 && date.ok();
    const bool isValidTime = hour >= 0 && hour < 24 && minute >= 0 && minute < 60 && second >= 0 && second < 60;
    if (!isValidDate || !isValidTime) throw ArgumentError("date", "There is no such date or time.");
    return {TicksOf(date) + hour * TicksPerHour + minute * TicksPerMinute + second * TicksPerSecond};
}

DateTime DateTime::ToLocal() const {
    if (Kind == DateKind::Local || Ticks == 0) return {Ticks, DateKind::Local};
    return {ClampToCalendar(Ticks + UtcOffset(Ticks)), DateKind::Local};
}

DateTime DateTime::ToUtc() const {
    if (Kind == DateKind::Utc || Ticks == 0) return {Ticks, DateKind::Utc};
    // UtcOffset() needs the UTC time, which is not known yet. Therefore, first calculate an approximate time.
    const std::int64_t approximateUtc = Ticks - UtcOffset(Ticks);
    return {ClampToCalendar(Ticks - UtcOffset(approximateUtc)), DateKind::Utc};
}

DateTime DateTime::Date() const { return {Ticks - Ticks % TicksPerDay, Kind}; }
TimeSpan DateTime::TimeOfDay() const { return {Ticks % TicksPerDay}; }
int DateTime::DayOfWeek() const {
    constexpr int monday = 1;  // the day of week of 0001-01-01
    return static_cast<int>((Ticks / TicksPerDay + monday) % 7);
}

DateTime DateTime::operator+(TimeSpan span) const {
    const std::int64_t change = std::clamp(span.Ticks, -LastTick, LastTick);  // prevents an overflow of the sum
    return {ClampToCalendar(Ticks + change), Kind};
}

TimeSpan DateTime::operator-(DateTime other) const { return {Ticks - other.Ticks}; }

// Formats the difference between local time and UTC, such as "+02:00".
static std::string FormatUtcOffset(int offsetMinutes) {
    const char sign = offsetMinutes < 0 ? '-' : '+';
    const int minutes = std::abs(offsetMinutes);
    char text[16];
    std::snprintf(text, sizeof text, "%c%02d:%02d", sign, minutes / 60, minutes % 60);
    return text;
}

// Formats the day that contains the given time, such as "2021-05-04".
static std::string FormatDate(std::int64_t ticks) {
    const std::int64_t midnight = ticks - ticks % TicksPerDay;
    const auto daysSince1970 = std::chrono::days((midnight - UnixEpochTicks) / TicksPerDay);
    const std::chrono::year_month_day date{std::chrono::sys_days(daysSince1970)};

    const auto year = static_cast<int>(date.year());
    const auto month = static_cast<unsigned>(date.month()), day = static_cast<unsigned>(date.day());
    char text[40];
    std::snprintf(text, sizeof text, "%04d-%02u-%02u", year, month, day);
    return text;
}

std::string DateTime::ToText() const {
    const ClockTime time = SplitTimeOfDay(Ticks % TicksPerDay);
    const std::string text = FormatDate(Ticks) + 'T' + FormatWholeSeconds(time) + FormatFraction(time);
    if (Kind == DateKind::Unspecified) return text;
    if (Kind == DateKind::Utc) return text + 'Z';

    const auto offsetMinutes = static_cast<int>((Ticks - ToUtc().Ticks) / TicksPerMinute);
    return text + FormatUtcOffset(offsetMinutes);
}

// Reads a date such as "2024-05-31" and returns its ticks. Returns nullopt if the text has another form or the date does not exist.
static std::optional<std::int64_t> ReadDate(Scanner& scanner) {
    const auto year = static_cast<int>(scanner.ReadNumber(YearFormat));
    scanner.Skip('-');
    const auto month = static_cast<unsigned>(scanner.ReadNumber(MonthFormat));
    scanner.Skip('-');
    const auto day = static_cast<unsigned>(scanner.ReadNumber(DayFormat));

    const std::chrono::year_month_day date{std::chrono::year(year), std::chrono::month(month), std::chrono::day(day)};
    const bool isValidDate = year != 0 && date.ok();
    if (scanner.HasFailed() || !isValidDate) return {};
    return TicksOf(date);
}

// Reads "Z" for UTC, or an offset from UTC such as "+02:00". Returns the offset in ticks.
static std::int64_t ReadUtcOffset(Scanner& scanner) {
    if (scanner.TrySkip('Z')) return 0;
    constexpr NumberFormat offsetHours{.MinDigits = 2, .MaxDigits = 2, .MaxValue = 14};
    const bool isNegative = scanner.TrySkip('-');
    if (!isNegative) scanner.Skip('+');
    std::int64_t offset = scanner.ReadNumber(offsetHours) * TicksPerHour;
    offset += scanner.ReadMinutesAndSeconds();
    return isNegative ? -offset : offset;
}

std::optional<DateTime> DateTime::Parse(std::string_view text) {
    Scanner scanner(text);
    const std::optional<std::int64_t> dateTicks = ReadDate(scanner);
    if (!dateTicks) return {};
    if (scanner.IsAtEnd()) return DateTime{*dateTicks, DateKind::Unspecified};

    // The time follows after a 'T' or a space.
    if (!scanner.TrySkip('T')) scanner.Skip(' ');
    const std::int64_t ticks = *dateTicks + scanner.ReadTimeOfDay();
    if (scanner.HasFailed()) return {};
    const bool hasTimeZone = !scanner.IsAtEnd();
    if (!hasTimeZone) return DateTime{ticks, DateKind::Unspecified};

    // Convert a time with a time zone to local time.
    const std::int64_t utcOffset = ReadUtcOffset(scanner);
    if (scanner.HasFailed() || !scanner.IsAtEnd()) return {};
    const DateTime utc{ClampToCalendar(ticks - utcOffset), DateKind::Utc};
    return utc.ToLocal();
}

}  // namespace Engine
