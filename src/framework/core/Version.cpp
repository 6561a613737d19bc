#include "framework/core/Version.h"

#include <algorithm>
#include <charconv>

#include "engine/core/Error.h"

namespace Orvik::Core::Versions {
namespace {

constexpr std::int64_t MAJOR_MULT = 10'000'000'000;
constexpr std::int32_t MINOR_MULT = 10'000'000, PATCH_MULT = 10'000;
constexpr char ZERO_CHAR_VALUE = '0';
constexpr int MaxFillWidth = 4;

int ParseComponent(std::string_view component) {
    constexpr std::string_view blanks = " \t\r\n";
    const std::size_t first = component.find_first_not_of(blanks);
    if (first == component.npos)
        throw Engine::FormatError("a component of a version is not a whole number: '" + std::string(component) + "'");
    std::string_view digits = component.substr(first, component.find_last_not_of(blanks) - first + 1);
    if (digits.starts_with('+') && !digits.starts_with("+-")) digits.remove_prefix(1);
    int value = 0;
    const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), value);
    if (error == std::errc::result_out_of_range)
        throw Engine::OverflowError("a component of a version is too large: '" + std::string(component) + "'");
    if (error != std::errc() || end != digits.data() + digits.size())
        throw Engine::FormatError("a component of a version is not a whole number: '" + std::string(component) + "'");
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
    int components[4] = {};
    for (int i = 0;; ++i) {
        const std::size_t dot = text.find('.');
        if (i < 4) components[i] = ParseComponent(text.substr(0, dot));
        if (dot == text.npos) break;
        text.remove_prefix(dot + 1);
    }
    return {components[0], components[1], components[2], components[3]};
}

void Version::WriteVersion(std::string& builder, int version, int fillZeros) {
    const std::string digits = std::to_string(version);
    const auto width = static_cast<std::size_t>(std::clamp(fillZeros, 1, MaxFillWidth));
    builder.append(width - std::min(width, version < 0 ? 1 : digits.size()), '0');
    builder += digits;
}

std::string Version::ToBaseString() const { return GetString(4, {}, {}); }

std::string Version::GetString(int depth, std::string_view prefix, std::string_view zeros) const {
    const int components[] = {_major, _minor, _patch, _build};
    std::string text(prefix);
    for (int i = 0; i < std::min(depth, 4); ++i) {
        if (i > 0) text += '.';
        WriteVersion(text, components[i],
                     static_cast<std::size_t>(i) < zeros.size() ? zeros[static_cast<std::size_t>(i)] - ZERO_CHAR_VALUE : 0);
    }
    return text;
}

int Version::GetCode() const {
    const auto toUnsigned = [](int value) { return static_cast<std::uint32_t>(value); };  // so that an overflow wraps around
    return static_cast<int>(toUnsigned(_major) * 1'000'000 + toUnsigned(_minor) * 1'000 + toUnsigned(_patch));
}

int Version::CompareTo(const IVersion& other, Category mostSpecificCategory) const {
    const int components[] = {_major, _minor, _patch, _build},
              otherComponents[] = {other.Major(), other.Minor(), other.Patch(), other.Build()};
    for (int i = 0; i <= static_cast<int>(mostSpecificCategory); ++i)
        if (components[i] != otherComponents[i]) return components[i] < otherComponents[i] ? -1 : 1;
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
