#pragma once
#include "engine/core/DateTime.h"
#include "engine/core/Type.h"

namespace Orvik::DataStructures {

// A date and a duration that content and saves hold as text. A text that cannot be read is the minimum date, a duration of zero.
// A universal date comes back as the same instant in local time.
struct UDateTime {
    static void Describe(Engine::TypeBuilder<UDateTime>& type);
    UDateTime() = default;
    UDateTime(Engine::DateTime value) : dateTime(value) {}
    operator Engine::DateTime() const { return dateTime; }
    int CompareTo(const UDateTime* other) const;
    int CompareTo(Engine::DateTime other) const;  // by ticks, whatever the kinds
    std::string ToText() const;
    static std::string ConvertToString(Engine::DateTime value) { return value.ToText(); }
    static Engine::DateTime ConvertToDateTime(std::string_view text) { return Engine::DateTime::Parse(text).value_or(Engine::DateTime()); }
    Engine::DateTime dateTime;
};
void WriteJson(Engine::JsonWriter& writer, const UDateTime& value);  // { "_dateTime": "2021-05-04T12:00:00Z" }
void ReadJson(Engine::JsonReader& reader, UDateTime& value);         // content may write the text alone

struct UTimeSpan {
    static void Describe(Engine::TypeBuilder<UTimeSpan>& type);
    UTimeSpan() = default;
    UTimeSpan(Engine::TimeSpan value) : timeSpan(value) {}
    UTimeSpan(int hours, int minutes, int seconds) : UTimeSpan(0, hours, minutes, seconds) {}
    UTimeSpan(int days, int hours, int minutes, int seconds, int milliseconds = 0);
    operator Engine::TimeSpan() const { return timeSpan; }
    int CompareTo(const UTimeSpan* other) const;
    Engine::TimeSpan timeSpan;
};
void WriteJson(Engine::JsonWriter& writer, const UTimeSpan& value);  // { "_timeSpan": "01:30:00" }
void ReadJson(Engine::JsonReader& reader, UTimeSpan& value);

}  // namespace Orvik::DataStructures
