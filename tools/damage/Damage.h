#pragma once
#include <random>
#include <string>
#include <string_view>

struct Damage {
    std::string Text, Description;  // the text is that of the damaged file
};

// Damages a content file at random, with a mistake that authors, editors or incomplete copies make: a missing field, a value of the wrong
// type, a reference to nothing or to the file itself, a huge number, or a truncated, doubled or deeply nested file.
Damage MakeDamage(std::string_view text, const std::string& contentName, std::mt19937& random);
