#pragma once
#include <functional>
#include <string>

#include "engine/core/Type.h"

namespace Orvik::DataStructures {

// A stored reference to a class: "Kelmar.Level.LevelEnd, Kelmar". One that no longer resolves reads as none, silently.
class UType {
public:
    UType() = default;
    UType(const Engine::Type* type) { SetType(type); }

    const Engine::Type* Type() const { return _type; }
    void SetType(const Engine::Type* type);  // a value type or an interface: ArgumentError; none clears it

    const std::string& ClassRef() const { return _classRef; }
    void SetClassRef(std::string classRef);
    std::string ToText() const;  // the class's name, "(None)" when empty
    int GetHashCode() const { return static_cast<int>(std::hash<const Engine::Type*>()(_type)); }
    bool operator==(const UType& other) const { return _type == other._type; }

private:
    std::string _classRef;
    const Engine::Type* _type = nullptr;
};
void WriteJson(Engine::JsonWriter& writer, const UType& type);
void ReadJson(Engine::JsonReader& reader, UType& type);

}  // namespace Orvik::DataStructures
