#pragma once
#include "engine/core/DateTime.h"
#include "engine/core/Type.h"

namespace Orvik::DataStructures {

// A date that content and saves store as text. An invalid text is read as DateTime(). A date with a time zone is converted to local time.
struct UDateTime {
    static void Describe(Engine::TypeBuilder<UDateTime>& type);
    UDateTime() = default;
    UDateTime(Engine::DateTime value) : dateTime(value) {}
    operator Engine::DateTime() const { return dateTime; }
    int CompareTo(const UDateTime* other) const;
    int CompareTo(Engine::DateTime other) const;  // does not convert between local time and UTC
    std::string ToText() const;                   // "2021-05-04 12:00:00"
    static std::string ConvertToString(Engine::DateTime value) { return value.ToText(); }
    static Engine::DateTime ConvertToDateTime(std::string_view text) { return Engine::DateTime::Parse(text).value_or(Engine::DateTime()); }
    Engine::DateTime dateTime;
};
void WriteJson(Engine::JsonWriter& writer, const UDateTime& value);  // { "_dateTime": "2021-05-04T12:00:00Z" }
void ReadJson(Engine::JsonReader& reader, UDateTime& value);         // also accepts the text alone

// A duration that content and saves store as text. An invalid text is read as zero.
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
