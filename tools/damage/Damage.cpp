#include "tools/damage/Damage.h"

#include <algorithm>
#include <array>
#include <vector>

namespace {

// A member of a JSON object, described by three positions in the text: the start of its key, the start of its value, and the end of its
// value.
struct Member {
    std::size_t KeyStart, ValueStart, ValueEnd;
};

// Returns the position after the string that begins at `position`.
std::size_t SkipString(std::string_view text, std::size_t position) {
    ++position;
    while (position < text.size() && text[position] != '"') {
        const bool isEscape = text[position] == '\\';
        position += isEscape ? 2 : 1;
    }
    return std::min(position + 1, text.size());
}

// Returns the position after the list or object that begins at `position`.
std::size_t SkipListOrObject(std::string_view text, std::size_t position) {
    int depth = 0;
    while (position < text.size()) {
        const char character = text[position];
        if (character == '"') {
            position = SkipString(text, position);
            continue;
        }
        ++position;
        if (character == '{' || character == '[') ++depth;
        if (character == '}' || character == ']') --depth;
        if (depth == 0) break;
    }
    return position;
}

// Returns the position after the JSON value that begins at `position`.
std::size_t SkipValue(std::string_view text, std::size_t position) {
    const std::string_view remaining = text.substr(position);
    if (remaining.starts_with('"')) return SkipString(text, position);
    if (remaining.starts_with('{') || remaining.starts_with('[')) return SkipListOrObject(text, position);
    return std::min(text.find_first_of(",]}", position), text.size());  // a number, true, false or null
}

// Returns the members of all objects in the text, including nested ones.
std::vector<Member> FindMembers(std::string_view text) {
    std::vector<Member> members;
    std::size_t stringStart = text.find('"', text.find('{'));
    while (stringStart != text.npos) {
        const std::size_t stringEnd = SkipString(text, stringStart);
        const bool isKey = stringEnd < text.size() && text[stringEnd] == ':';
        if (isKey) {
            const std::size_t valueStart = std::min(text.find_first_not_of(" \n", stringEnd + 1), text.size());
            members.push_back({stringStart, valueStart, SkipValue(text, valueStart)});
        }
        stringStart = text.find('"', stringEnd);
    }
    return members;
}

// Removes the member and the comma after it, or the comma before it if the member is the last of its object.
std::string RemoveMember(std::string_view text, const Member& member) {
    std::string_view textBefore = text.substr(0, member.KeyStart), textAfter = text.substr(member.ValueEnd);
    const std::size_t lastCharacter = textBefore.find_last_not_of(" \n");
    const bool hasCommaBefore = lastCharacter != textBefore.npos && textBefore[lastCharacter] == ',';
    if (textAfter.starts_with(','))
        textAfter.remove_prefix(1);
    else if (hasCommaBefore)
        textBefore = textBefore.substr(0, lastCharacter);
    return std::string(textBefore) + std::string(textAfter);
}

}  // namespace

Damage MakeDamage(std::string_view text, const std::string& contentName, std::mt19937& random) {
    const auto randomBelow = [&](std::size_t count) { return std::uniform_int_distribution<std::size_t>(0, count - 1)(random); };
    const auto pickFrom = [&](const auto& list) { return std::string(list[randomBelow(list.size())]); };

    // A random number selects the kind of damage: 0 to 2 are the first three constants, 3 and 4 remove a member, and higher numbers replace
    // a value. If this value is a number, 5 to 7 choose an extreme number.
    constexpr std::size_t Truncated = 0, Doubled = 1, DeeplyNested = 2, LastMissingMember = 4, LastExtremeNumber = 7, KindCount = 10;
    const std::vector<Member> members = FindMembers(text);
    const std::size_t kind = members.empty() ? Truncated : randomBelow(KindCount);
    if (kind == Truncated) {
        const std::size_t length = randomBelow(text.size() + 1);
        return {std::string(text.substr(0, length)), "cut after " + std::to_string(length) + " bytes"};
    }
    if (kind == Doubled) return {std::string(text) + std::string(text), "doubled"};

    const Member member = members[randomBelow(members.size())];
    const std::string_view value = text.substr(member.ValueStart, member.ValueEnd - member.ValueStart);
    const std::string key(text.substr(member.KeyStart, SkipString(text, member.KeyStart) - member.KeyStart));
    const auto replaceValue = [&](const std::string& newValue, const std::string& description) {
        const std::string textBefore(text.substr(0, member.ValueStart)), textAfter(text.substr(member.ValueEnd));
        return Damage{textBefore + newValue + textAfter, key + " is " + description};
    };
    if (kind == DeeplyNested) return replaceValue(std::string(100'000, '[') + std::string(100'000, ']'), "nested 100000 deep");
    if (kind <= LastMissingMember) return {RemoveMember(text, member), key + " is missing"};

    const bool isReference = value.starts_with("\"@") || value.starts_with("\"#");
    const bool isReferenceList = value.starts_with("[\"@");
    if (isReference || isReferenceList) {
        const std::string target = pickFrom(std::array<std::string, 4>{"\"#Nobody\"", "\"@Nobody\"", "\"@" + contentName + "\"", "null"});
        if (isReference) return replaceValue(target, target);
        const std::string otherEntries(value.substr(SkipString(value, 1)));
        return replaceValue("[" + target + otherEntries, "a list that begins with " + target);
    }

    const bool isNumber = value.find_first_not_of("-0123456789.") == value.npos;
    const std::string newValue = isNumber && kind <= LastExtremeNumber
                                     ? pickFrom(std::array{"2147483647", "-2147483648", "1e30", "99999999999999999999", "0"})
                                     : pickFrom(std::array{"\"text\"", "5", "[]", "{}", "true", "null", "[{}]", "\"\""});
    return replaceValue(newValue, newValue);
}
