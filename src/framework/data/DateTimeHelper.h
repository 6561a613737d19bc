#pragma once
#include <cstdint>
#include <string>
#include <string_view>

#include "engine/core/DateTime.h"

namespace Orvik::Utils::Helpers {

// Formats durations in different styles, and converts dates to and from Unix time in milliseconds. With a space as divider, one hour and
// seven minutes become:
//
//     TimeSpanToString                 00d 01h 07m 00s
//     TimeSpanToStringRelevantValues   1h 7m
//     TimeSpanToStringHighest2         1h 07m
//     TimeSpanToStringHighestOne       1h
//     TimeSpanToIntervalDigital        01:07:00 (with ":" as divider)
struct DateTimeHelper {
    static std::string TimeSpanToString(Engine::TimeSpan timeSpan, std::string_view divider);
    static std::string TimeToString(double seconds, std::string_view divider) { return TimeSpanToString(FromSeconds(seconds), divider); }
    static std::string TicksToString(std::int64_t ticks, std::string_view divider) { return TimeSpanToString({ticks}, divider); }

    static std::string TimeSpanToStringRelevantValues(Engine::TimeSpan timeSpan, std::string_view divider);
    static std::string TimeToStringRelevantValues(double time, std::string_view divider) {
        return TimeSpanToStringRelevantValues(FromSeconds(time), divider);
    }
    static std::string TicksToStringRelevantValues(std::int64_t ticks, std::string_view divider) {
        return TimeSpanToStringRelevantValues({ticks}, divider);
    }

    static std::string TimeSpanToStringHighest2(Engine::TimeSpan timeSpan, std::string_view divider);
    static std::string TimeToStringHighest2(double time, std::string_view divider) {
        return TimeSpanToStringHighest2(FromSeconds(time), divider);
    }
    static std::string TicksToStringHighest2(std::int64_t ticks, std::string_view divider) {
        return TimeSpanToStringHighest2({ticks}, divider);
    }

    static std::string TimeSpanToStringHighestOne(Engine::TimeSpan timeSpan, std::string_view divider = {});
    static std::string TimeToStringHighestOne(double time, std::string_view divider = {}) {
        return TimeSpanToStringHighestOne(FromSeconds(time), divider);
    }
    static std::string TicksToStringHighestOne(std::int64_t ticks, std::string_view divider = {}) {
        return TimeSpanToStringHighestOne({ticks}, divider);
    }

    static std::string TimeSpanToIntervalDigital(Engine::TimeSpan timeSpan, std::string_view divider);
    static std::string TimeToIntervalDigital(double time, std::string_view divider) {
        return TimeSpanToIntervalDigital(FromSeconds(time), divider);
    }
    static std::string TimeToIntervalDigital(std::int64_t ticks, std::string_view divider) {
        return TimeSpanToIntervalDigital({ticks}, divider);
    }
    static std::string FormatTimeIntervalDigital(float secs);  // "01:02:05"; two days become "48:00:00"

    static Engine::DateTime EpochDateTime() { return Engine::DateTime::Of(1970, 1, 1); }
    static std::int64_t ToEpochTime(Engine::DateTime dateTime);  // returns milliseconds since 1970; does not convert local time to UTC
    static Engine::DateTime FromEpochTime(std::int64_t epochTime);
    static Engine::TimeSpan TimeSpanSinceEpoch(Engine::DateTime dateTime) { return dateTime - EpochDateTime(); }

    static Engine::TimeSpan FromSeconds(double seconds);  // rounds to milliseconds and clamps to the range of TimeSpan
};

}  // namespace Orvik::Utils::Helpers
