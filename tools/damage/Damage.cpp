#include "tools/damage/Damage.h"

#include <algorithm>
#include <array>
#include <vector>

namespace {

// The positions of a member of a JSON object in the text: its key, its value, and the first character after its value.
struct Member {
    std::size_t Key, Value, End;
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

// Returns the position after the value that begins at `position`. The value can be a list or an object.
std::size_t SkipValue(std::string_view text, std::size_t position) {
    int depth = 0;
    while (position < text.size()) {
        const char letter = text[position];
        const bool isString = letter == '"';
        const bool isOpening = letter == '{' || letter == '[';
        const bool isClosing = letter == '}' || letter == ']';
        if (depth == 0 && (letter == ',' || isClosing)) break;  // the end of a number, or of true, false or null

        position = isString ? SkipString(text, position) : position + 1;
        if (isOpening) ++depth;
        if (isClosing) --depth;
        if (depth == 0 && (isString || isClosing)) break;  // the end of a string, list or object
    }
    return position;
}

// Returns the members of all objects in the text, including nested ones.
std::vector<Member> FindMembers(std::string_view text) {
    std::vector<Member> members;
    std::size_t position = text.find('{');
    while (position < text.size()) {
        if (text[position] != '"') {
            ++position;
            continue;
        }
        const std::size_t stringStart = position;
        position = SkipString(text, position);
        const bool isKey = position < text.size() && text[position] == ':';
        if (!isKey) continue;
        const std::size_t value = std::min(text.find_first_not_of(" \n", position + 1), text.size());
        members.push_back({stringStart, value, SkipValue(text, value)});
        position = value;
    }
    return members;
}

// Removes the member and the comma after it, or the comma before it if the member is the last of its object.
std::string RemoveMember(std::string_view text, const Member& member) {
    std::string_view textBefore = text.substr(0, member.Key), textAfter = text.substr(member.End);
    const std::size_t lastLetter = textBefore.find_last_not_of(" \n");
    const bool hasCommaBefore = lastLetter != textBefore.npos && textBefore[lastLetter] == ',';
    if (textAfter.starts_with(','))
        textAfter.remove_prefix(1);
    else if (hasCommaBefore)
        textBefore = textBefore.substr(0, lastLetter);
    return std::string(textBefore) + std::string(textAfter);
}

}  // namespace

Damage MakeDamage(std::string_view text, const std::string& contentName, std::mt19937& random) {
    const auto randomBelow = [&](std::size_t count) { return std::uniform_int_distribution<std::size_t>(0, count - 1)(random); };
    const auto pickFrom = [&](const auto& list) { return std::string(list[randomBelow(list.size())]); };

    // A random number below KindCount selects the kind of damage. A constant that begins with "Last" is the highest of several numbers for
    // the same kind. All numbers above LastMissingMember replace a value; up to LastExtremeNumber, a number is replaced by an extreme one.
    constexpr std::size_t Truncated = 0, Doubled = 1, DeeplyNested = 2, LastMissingMember = 4, LastExtremeNumber = 7, KindCount = 10;
    const std::vector<Member> members = FindMembers(text);
    const std::size_t kind = members.empty() ? Truncated : randomBelow(KindCount);
    if (kind == Truncated) {
        const std::size_t length = randomBelow(text.size() + 1);
        return {std::string(text.substr(0, length)), "cut after " + std::to_string(length) + " bytes"};
    }
    if (kind == Doubled) return {std::string(text) + std::string(text), "doubled"};

    const Member member = members[randomBelow(members.size())];
    const std::string_view value = text.substr(member.Value, member.End - member.Value);
    const std::string key(text.substr(member.Key, SkipString(text, member.Key) - member.Key));
    const auto replaceValue = [&](const std::string& newValue, const std::string& description) {
        const std::string textBefore(text.substr(0, member.Value)), textAfter(text.substr(member.End));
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
