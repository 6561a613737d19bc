#include "framework/core/Version.h"

#include <algorithm>
#include <charconv>

#include "engine/core/Error.h"

namespace Orvik::Core::Versions {
namespace {

constexpr std::int64_t MAJOR_MULT = 10'000'000'000;
constexpr std::int32_t MINOR_MULT = 10'000'000, PATCH_MULT = 10'000;
constexpr char ZERO_CHAR_VALUE = '0';
constexpr int ComponentCount = 4, MaxFillWidth = 4;

[[noreturn]] void ThrowNotWholeNumber(std::string_view component) {
    throw Engine::FormatError("a component of a version is not a whole number: '" + std::string(component) + "'");
}

std::string_view TrimWhiteSpace(std::string_view text) {
    constexpr std::string_view whiteSpace = " \t\r\n";
    const std::size_t first = text.find_first_not_of(whiteSpace);
    if (first == text.npos) return {};
    const std::size_t last = text.find_last_not_of(whiteSpace);
    return text.substr(first, last - first + 1);
}

// Prepares a number for std::from_chars(), which accepts a minus sign, but no plus sign. "+-5" stays invalid.
std::string_view RemovePlusSign(std::string_view number) {
    const bool hasPlusSign = number.starts_with('+') && !number.starts_with("+-");
    return hasPlusSign ? number.substr(1) : number;
}

// Converts one component of a version, such as "4" in "1.4.0", to a number.
int ParseComponent(std::string_view component) {
    const std::string_view number = RemovePlusSign(TrimWhiteSpace(component));
    int value = 0;
    const char* const numberEnd = number.data() + number.size();
    const auto [parsedEnd, error] = std::from_chars(number.data(), numberEnd, value);
    if (error == std::errc::result_out_of_range)
        throw Engine::OverflowError("a component of a version is too large: '" + std::string(component) + "'");
    if (error != std::errc() || parsedEnd != numberEnd) ThrowNotWholeNumber(component);
    return value;
}

}  // namespace

void Version::Describe(Engine::TypeBuilder<Version>& type) {
    type.Field<&Version::_major>("_major")
        .Field<&Version::_minor>("_minor")
        .Field<&Version::_patch>("_patch")
        .Field<&Version::_build>("_build")
        .Json<&Version::_major>("Maj")
        .Json<&Version::_minor>("Min")
        .Json<&Version::_patch>("P")
        .Json<&Version::_build>("B");
}

void GameVersion::Describe(Engine::TypeBuilder<GameVersion>& type) { type.Base<DataAsset>().Field<&GameVersion::_Version>("_Version"); }

Version Version::FromCode(std::int64_t code) {
    return {static_cast<int>(code / MAJOR_MULT), static_cast<int>(code % MAJOR_MULT / MINOR_MULT),
            static_cast<int>(code % MINOR_MULT / PATCH_MULT), static_cast<int>(code % PATCH_MULT)};
}

Version Version::FromBaseString(std::string_view text) {
    int components[ComponentCount] = {};
    for (int& component : components) {
        const std::size_t dot = text.find('.');
        component = ParseComponent(text.substr(0, dot));
        if (dot == text.npos) break;
        text.remove_prefix(dot + 1);
    }
    return {components[0], components[1], components[2], components[3]};
}

void Version::WriteVersion(std::string& builder, int version, int fillZeros) {
    const std::string digits = std::to_string(version);
    const auto width = static_cast<std::size_t>(std::clamp(fillZeros, 1, MaxFillWidth));
    // A negative number counts as one digit: with width 2, -5 becomes "0-5".
    const std::size_t digitCount = version < 0 ? 1 : digits.size();
    if (digitCount < width) builder.append(width - digitCount, '0');
    builder += digits;
}

std::string Version::ToBaseString() const { return GetString(ComponentCount, {}, {}); }

std::string Version::GetString(int shownComponents, std::string_view prefix, std::string_view minimumWidths) const {
    const int components[] = {_major, _minor, _patch, _build};
    const auto count = static_cast<std::size_t>(std::clamp(shownComponents, 0, ComponentCount));

    std::string text(prefix);
    for (std::size_t i = 0; i < count; ++i) {
        if (i > 0) text += '.';

        // Each digit of minimumWidths belongs to one component. With "02", version 1.5 becomes "1.05".
        const int minimumWidth = i < minimumWidths.size() ? minimumWidths[i] - ZERO_CHAR_VALUE : 0;
        WriteVersion(text, components[i], minimumWidth);
    }
    return text;
}

int Version::GetCode() const {
    // Unsigned numbers wrap around instead of overflowing.
    const auto toUnsigned = [](int value) { return static_cast<std::uint32_t>(value); };
    return static_cast<int>(toUnsigned(_major) * 1'000'000 + toUnsigned(_minor) * 1'000 + toUnsigned(_patch));
}

int Version::CompareTo(const IVersion& other, Category mostSpecificCategory) const {
    const int components[] = {_major, _minor, _patch, _build};
    const int otherComponents[] = {other.Major(), other.Minor(), other.Patch(), other.Build()};
    for (int i = 0; i <= static_cast<int>(mostSpecificCategory); ++i) {
        if (components[i] < otherComponents[i]) return -1;
        if (components[i] > otherComponents[i]) return 1;
    }
    return 0;
}

bool Version::Equals(const IVersion* other) const { return other && CompareTo(*other) == 0; }

int Version::GetHashCode() const {
    std::uint32_t hash = static_cast<std::uint32_t>(_major) * 397;
    hash = (hash ^ static_cast<std::uint32_t>(_minor)) * 397;
    hash = (hash ^ static_cast<std::uint32_t>(_patch)) * 397;
    return static_cast<int>(hash ^ static_cast<std::uint32_t>(_build));
}

}  // namespace Orvik::Core::Versions
