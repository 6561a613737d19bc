#pragma once
#include <string>
#include <vector>

#include "engine/core/TypeBuilder.h"

namespace Engine {

// The name of a sound group, as a field in content files. The content check reports names that no AudioManager has.
struct SoundName : std::string {
    using std::string::string;
    SoundName(std::string name) : std::string(std::move(name)) {}
    static void Describe(TypeBuilder<SoundName>& type) { type.StoredAs<&SoundName::Text>(); }
    std::string& Text() { return *this; }
};

// For the content check: reports unknown sound names, and sound groups with an unknown bus or without variations.
void CheckSounds(const Object& object, std::vector<std::string>& errors);

}  // namespace Engine
