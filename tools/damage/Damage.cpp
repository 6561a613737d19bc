#include "tools/damage/Damage.h"

#include <algorithm>
#include <array>
#include <utility>
#include <vector>

namespace {

struct Member {  // "key": value
    std::size_t Begin, Value, End;
};

std::size_t AfterText(std::string_view text, std::size_t at) {
    for (++at; at < text.size() && text[at] != '"'; ++at) at += text[at] == '\\';
    return std::min(at + 1, text.size());
}
std::size_t AfterValue(std::string_view text, std::size_t at) {
    for (int depth = 0; at < text.size();) {
        const char letter = text[at];
        if (depth == 0 && (letter == ',' || letter == '}' || letter == ']')) break;
        depth += (letter == '{' || letter == '[') - (letter == '}' || letter == ']');
        at = letter == '"' ? AfterText(text, at) : at + 1;
        if (depth == 0 && (letter == '"' || letter == '}' || letter == ']')) break;
    }
    return at;
}
std::vector<Member> MembersIn(std::string_view text) {
    std::vector<Member> members;
    for (std::size_t at = text.find('{'); at < text.size();) {
        if (text[at] != '"') {
            ++at;
            continue;
        }
        const std::size_t begin = std::exchange(at, AfterText(text, at));
        if (at >= text.size() || text[at] != ':') continue;
        const std::size_t value = std::min(text.find_first_not_of(" \n", at + 1), text.size());
        members.push_back({begin, value, AfterValue(text, value)});
        at = value;
    }
    return members;
}

}  // namespace

Damage MakeDamage(std::string_view text, const std::string& contentName, std::mt19937& random) {
    const auto below = [&](std::size_t count) { return std::uniform_int_distribution<std::size_t>(0, count - 1)(random); };
    const auto oneOf = [&](const auto& list) { return std::string(list[below(list.size())]); };
    const std::vector<Member> members = MembersIn(text);
    const std::size_t kind = members.empty() ? 0 : below(10);
    if (kind == 0) {
        const std::size_t end = below(text.size() + 1);
        return {std::string(text.substr(0, end)), "cut after " + std::to_string(end) + " bytes"};
    }
    if (kind == 1) return {std::string(text) + std::string(text), "doubled"};

    const Member member = members[below(members.size())];
    const std::string_view before = text.substr(0, member.Value), value = text.substr(member.Value, member.End - member.Value);
    const std::string key(text.substr(member.Begin, AfterText(text, member.Begin) - member.Begin));
    const auto with = [&](const std::string& other, const std::string& name) {
        return Damage{std::string(before) + other + std::string(text.substr(member.End)), key + " is " + name};
    };
    if (kind == 2) return with(std::string(100'000, '[') + std::string(100'000, ']'), "nested 100000 deep");
    if (kind <= 4) {
        const bool isFollowed = member.End < text.size() && text[member.End] == ',';
        std::string rest(text.substr(0, member.Begin));
        if (!isFollowed && rest.find_last_not_of(" \n") != rest.npos && rest[rest.find_last_not_of(" \n")] == ',')
            rest.resize(rest.find_last_not_of(" \n"));
        return {rest + std::string(text.substr(member.End + isFollowed)), key + " is gone"};
    }
    if (value.starts_with("\"@") || value.starts_with("\"#") || value.starts_with("[\"@")) {
        const std::string target = oneOf(std::array<std::string, 4>{"\"#Nobody\"", "\"@Nobody\"", "\"@" + contentName + "\"", "null"});
        if (value.front() == '"') return with(target, target);
        const std::string list = "[" + target + std::string(value.substr(AfterText(value, 1)));
        return with(list, "a list that begins with " + target);
    }
    const bool isNumber = value.find_first_not_of("-0123456789.") == value.npos;
    const std::string other = isNumber && kind <= 7 ? oneOf(std::array{"2147483647", "-2147483648", "1e30", "99999999999999999999", "0"})
                                                    : oneOf(std::array{"\"text\"", "5", "[]", "{}", "true", "null", "[{}]", "\"\""});
    return with(other, other);
}
