#pragma once
#include <functional>
#include <string>

#include "engine/core/Type.h"

namespace Orvik::DataStructures {

// A serialized reference to a class by its name and module: "Kelmar.Level.LevelEnd, Kelmar". Type() is null if there is no such class.
class UType {
public:
    UType() = default;
    UType(const Engine::Type* type) { SetType(type); }

    const Engine::Type* Type() const { return _type; }
    void SetType(const Engine::Type* type);  // null clears the reference; throws ArgumentError for value types and interfaces

    const std::string& ClassRef() const { return _classRef; }
    void SetClassRef(std::string classRef);
    std::string ToText() const;  // the name of the class, or "(None)"
    int GetHashCode() const { return static_cast<int>(std::hash<const Engine::Type*>()(_type)); }
    bool operator==(const UType& other) const { return _type == other._type; }

private:
    std::string _classRef;
    const Engine::Type* _type = nullptr;
};
void WriteJson(Engine::JsonWriter& writer, const UType& type);
void ReadJson(Engine::JsonReader& reader, UType& type);

}  // namespace Orvik::DataStructures
