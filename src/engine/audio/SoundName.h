#pragma once
#include <string>
#include <vector>

#include "engine/core/TypeBuilder.h"

namespace Engine {

// An authored field that names a sound group. The check of all content finds names that no audio manager has.
struct SoundName : std::string {
    using std::string::string;
    SoundName(std::string name) : std::string(std::move(name)) {}
    static void Describe(TypeBuilder<SoundName>& type) { type.Whole<&SoundName::Text>(); }
    std::string& Text() { return *this; }
};

// Part of the check of all content: known names, and groups with a known bus and something to play.
void CheckSounds(const Object& object, std::vector<std::string>& faults);

}  // namespace Engine
