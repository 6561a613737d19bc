#include "tools/damage/Damage.h"

#include <algorithm>
#include <array>
#include <utility>
#include <vector>

namespace {

struct Member {  // the positions of "key": value in the text
    std::size_t Begin, Value, End;
};

std::size_t SkipString(std::string_view text, std::size_t position) {
    for (++position; position < text.size() && text[position] != '"'; ++position) position += text[position] == '\\';
    return std::min(position + 1, text.size());
}
std::size_t SkipValue(std::string_view text, std::size_t position) {
    for (int depth = 0; position < text.size();) {
        const char letter = text[position];
        if (depth == 0 && (letter == ',' || letter == '}' || letter == ']')) break;
        depth += (letter == '{' || letter == '[') - (letter == '}' || letter == ']');
        position = letter == '"' ? SkipString(text, position) : position + 1;
        if (depth == 0 && (letter == '"' || letter == '}' || letter == ']')) break;
    }
    return position;
}
std::vector<Member> FindMembers(std::string_view text) {
    std::vector<Member> members;
    for (std::size_t position = text.find('{'); position < text.size();) {
        if (text[position] != '"') {
            ++position;
            continue;
        }
        const std::size_t begin = std::exchange(position, SkipString(text, position));
        if (position >= text.size() || text[position] != ':') continue;
        const std::size_t value = std::min(text.find_first_not_of(" \n", position + 1), text.size());
        members.push_back({begin, value, SkipValue(text, value)});
        position = value;
    }
    return members;
}

}  // namespace

Damage MakeDamage(std::string_view text, const std::string& contentName, std::mt19937& random) {
    const auto randomBelow = [&](std::size_t count) { return std::uniform_int_distribution<std::size_t>(0, count - 1)(random); };
    const auto pickFrom = [&](const auto& list) { return std::string(list[randomBelow(list.size())]); };
    const std::vector<Member> members = FindMembers(text);
    const std::size_t kind = members.empty() ? 0 : randomBelow(10);
    if (kind == 0) {
        const std::size_t end = randomBelow(text.size() + 1);
        return {std::string(text.substr(0, end)), "cut after " + std::to_string(end) + " bytes"};
    }
    if (kind == 1) return {std::string(text) + std::string(text), "doubled"};

    const Member member = members[randomBelow(members.size())];
    const std::string_view before = text.substr(0, member.Value), value = text.substr(member.Value, member.End - member.Value);
    const std::string key(text.substr(member.Begin, SkipString(text, member.Begin) - member.Begin));
    const auto replaceValue = [&](const std::string& newValue, const std::string& description) {
        return Damage{std::string(before) + newValue + std::string(text.substr(member.End)), key + " is " + description};
    };
    if (kind == 2) return replaceValue(std::string(100'000, '[') + std::string(100'000, ']'), "nested 100000 deep");
    if (kind <= 4) {
        // Removes the comma after the member, or the one before it if the member is the last.
        const bool hasCommaAfter = member.End < text.size() && text[member.End] == ',';
        std::string start(text.substr(0, member.Begin));
        const std::size_t last = start.find_last_not_of(" \n");
        const bool hasCommaBefore = last != start.npos && start[last] == ',';
        if (!hasCommaAfter && hasCommaBefore) start.resize(last);
        return {start + std::string(text.substr(member.End + hasCommaAfter)), key + " is missing"};
    }
    if (value.starts_with("\"@") || value.starts_with("\"#") || value.starts_with("[\"@")) {
        const std::string target = pickFrom(std::array<std::string, 4>{"\"#Nobody\"", "\"@Nobody\"", "\"@" + contentName + "\"", "null"});
        if (value.front() == '"') return replaceValue(target, target);
        const std::string list = "[" + target + std::string(value.substr(SkipString(value, 1)));
        return replaceValue(list, "a list that begins with " + target);
    }
    const bool isNumber = value.find_first_not_of("-0123456789.") == value.npos;
    const std::string newValue = isNumber && kind <= 7
                                     ? pickFrom(std::array{"2147483647", "-2147483648", "1e30", "99999999999999999999", "0"})
                                     : pickFrom(std::array{"\"text\"", "5", "[]", "{}", "true", "null", "[{}]", "\"\""});
    return replaceValue(newValue, newValue);
}
