#pragma once
#include <string>
#include <vector>

#include "engine/core/TypeBuilder.h"

namespace Engine {

// The name of a sound group, for fields that content files set. The content check reports names of groups that do not exist.
struct SoundName : std::string {
    using std::string::string;
    SoundName(std::string name) : std::string(std::move(name)) {}
    static void Describe(TypeBuilder<SoundName>& type) { type.StoredAs<&SoundName::Text>(); }
    std::string& Text() { return *this; }
};

// A part of the content check. Adds an error for each unknown sound name, and for sound groups with an unknown bus or without variations.
void CheckSounds(const Object& object, std::vector<std::string>& errors);

}  // namespace Engine
