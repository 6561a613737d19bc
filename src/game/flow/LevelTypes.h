#pragma once
#include <cstdint>
#include <string_view>

#include "engine/core/MathTypes.h"
#include "engine/core/Type.h"

namespace Kelmar::Definitions::World {

// The same number for the same text on every device and in every version: it stands in saves. Always odd, so that products of such
// numbers keep telling levels apart.
std::int32_t StableHash(std::string_view text);

// What kind of level it is. World flows list one for each level of a world; the save keeps a copy of it with every generated level.
class LevelType {
public:
    static void Describe(Engine::TypeBuilder<LevelType>& type);
    virtual ~LevelType() = default;
    virtual Engine::Color LevelColor() const = 0;
    virtual std::int32_t GetChecksum() const;  // of the class's name
};

class LevelTypeNormal : public LevelType {
public:
    static void Describe(Engine::TypeBuilder<LevelTypeNormal>& type);
    Engine::Color LevelColor() const override { return {1, 1, 0, 1}; }
};
class LevelTypePredefinedNormal : public LevelTypeNormal {
public:
    static void Describe(Engine::TypeBuilder<LevelTypePredefinedNormal>& type);
    Engine::Color LevelColor() const override { return {1, 1, 0.75f, 1}; }
};
class LevelTypeBonus : public LevelType {
public:
    static void Describe(Engine::TypeBuilder<LevelTypeBonus>& type);
    Engine::Color LevelColor() const override { return {0, 1, 1, 1}; }
};
class LevelTypeBoss : public LevelType {
public:
    static void Describe(Engine::TypeBuilder<LevelTypeBoss>& type);
    Engine::Color LevelColor() const override { return {1, 0.5f, 0, 1}; }
};
class LevelTypeSecret : public LevelType {
public:
    static void Describe(Engine::TypeBuilder<LevelTypeSecret>& type);
    Engine::Color LevelColor() const override { return {0, 1, 0.65f, 1}; }
};

}  // namespace Kelmar::Definitions::World
