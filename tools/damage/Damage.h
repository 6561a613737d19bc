#pragma once
#include <random>
#include <string>
#include <string_view>

struct Damage {
    std::string Text;         // the whole text of the damaged file
    std::string Description;  // what was changed, for example "cut after 120 bytes"
};

// Returns a randomly damaged copy of a content file.
Damage MakeDamage(std::string_view text, const std::string& contentName, std::mt19937& random);
