#include "framework/data/SerializableTime.h"

#include "engine/core/Text.h"
#include "engine/core/TypeBuilder.h"
#include "engine/json/JsonReader.h"
#include "engine/json/JsonWriter.h"

using namespace Engine;

namespace Orvik::DataStructures {
namespace {

constexpr std::int64_t TicksPerSecond = 10'000'000;

int Compare(std::int64_t a, std::int64_t b) {  // returns -1, 0 or 1
    if (a == b) return 0;
    return a < b ? -1 : 1;
}

// Reads a JSON object and returns the string with the requested key, or an empty string if the object does not contain this string.
std::string ReadStringMember(JsonReader& reader, std::string_view requestedKey) {
    std::string text;
    reader.Consume(JsonKind::ObjectBegin);
    while (reader.Peek().Kind == JsonKind::Key) {
        const bool isRequestedKey = reader.Consume(JsonKind::Key).Text == requestedKey;
        if (isRequestedKey && reader.Peek().Kind == JsonKind::Text)
            text = reader.ConsumeText();
        else
            reader.Skip();
    }
    reader.Consume(JsonKind::ObjectEnd);
    return text;
}

// Reads { "key": "text" } or "text". Returns an empty string for null.
std::string ReadStringOrObject(JsonReader& reader, std::string_view key) {
    if (reader.Peek().Kind == JsonKind::Null) {
        reader.Consume(JsonKind::Null);
        return {};
    }
    if (reader.Peek().Kind == JsonKind::Text) return reader.ConsumeText();
    return ReadStringMember(reader, key);
}

void WriteObjectWithString(JsonWriter& writer, std::string_view key, std::string_view text) {
    writer.ObjectBegin();
    writer.Key(key);
    writer.Text(text);
    writer.ObjectEnd();
}

// Shortens the fraction of the seconds: "12:00:00.5000000Z" becomes "12:00:00.5Z", and "12:00:00.0000000Z" becomes "12:00:00Z".
std::string WithoutTrailingZeros(std::string text) {
    const std::size_t dot = text.find('.');
    if (dot == text.npos) return text;
    const std::size_t fractionEnd = std::min(text.find_first_not_of("0123456789", dot + 1), text.size());
    std::size_t eraseStart = fractionEnd;
    while (text[eraseStart - 1] == '0') --eraseStart;
    if (eraseStart == dot + 1) eraseStart = dot;
    return text.erase(eraseStart, fractionEnd - eraseStart);
}

}  // namespace

void UDateTime::Describe(TypeBuilder<UDateTime>& type) { type.JsonName("UDateTime"); }
int UDateTime::CompareTo(const UDateTime* other) const { return other ? CompareTo(other->dateTime) : 1; }
int UDateTime::CompareTo(DateTime other) const { return Compare(dateTime.Ticks, other.Ticks); }
std::string UDateTime::ToText() const {
    const std::string text = DateTime{dateTime.Ticks, DateKind::Unspecified}.ToText();  // "2021-05-04T12:00:00.0000000"
    constexpr std::size_t dateLength = 10, timeLength = 8;
    return text.substr(0, dateLength) + " " + text.substr(dateLength + 1, timeLength);
}
void WriteJson(JsonWriter& writer, const UDateTime& value) {
    WriteObjectWithString(writer, "_dateTime", WithoutTrailingZeros(value.dateTime.ToText()));
}
void ReadJson(JsonReader& reader, UDateTime& value) {
    value.dateTime = UDateTime::ConvertToDateTime(ReadStringOrObject(reader, "_dateTime"));
}

void UTimeSpan::Describe(TypeBuilder<UTimeSpan>& type) { type.JsonName("UTimeSpan"); }
UTimeSpan::UTimeSpan(int days, int hours, int minutes, int seconds, int milliseconds)
    : timeSpan{(((std::int64_t(days) * 24 + hours) * 60 + minutes) * 60 + seconds) * TicksPerSecond +
               milliseconds * (TicksPerSecond / 1000)} {}
int UTimeSpan::CompareTo(const UTimeSpan* other) const { return other ? Compare(timeSpan.Ticks, other->timeSpan.Ticks) : 1; }
void WriteJson(JsonWriter& writer, const UTimeSpan& value) { WriteObjectWithString(writer, "_timeSpan", value.timeSpan.ToText()); }
void ReadJson(JsonReader& reader, UTimeSpan& value) {
    value.timeSpan = TimeSpan::Parse(ReadStringOrObject(reader, "_timeSpan")).value_or(TimeSpan());
}

}  // namespace Orvik::DataStructures
