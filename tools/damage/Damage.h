#pragma once
#include <random>
#include <string>
#include <string_view>

// One fault of the kind that authors, editors and broken copies make in a content file: a field gone, a wrong kind of value, a reference
// to nobody or to its own file, a cut, doubled or deeply nested file, a huge number.
struct Damage {
    std::string Text, What;
};
Damage MakeDamage(std::string_view text, const std::string& contentName, std::mt19937& random);
