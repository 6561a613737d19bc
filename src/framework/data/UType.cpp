#include "framework/data/UType.h"

#include "engine/core/Error.h"
#include "engine/json/JsonReader.h"
#include "engine/json/JsonWriter.h"

namespace Orvik::DataStructures {

void UType::SetType(const Engine::Type* type) {
    if (type) {
        const bool isValueType = !type->Data().IsPolymorphic, isInterface = !type->Data().New;
        if (!type->Data().IsEngineObject && (isValueType || isInterface))
            throw Engine::ArgumentError("value", "'" + std::string(type->Name()) + "' is not a class type.");
    }
    _type = type;
    _classRef = type ? std::string(type->Name()) + ", " + std::string(type->Module()) : std::string();
}

void UType::SetClassRef(std::string classRef) {
    _classRef = std::move(classRef);
    const std::size_t comma = _classRef.rfind(", ");  // the module after the comma is ignored
    _type = _classRef.empty() ? nullptr : Engine::Type::Find(std::string_view(_classRef).substr(0, comma));
}

std::string UType::ToText() const { return _type ? std::string(_type->Name()) : std::string("(None)"); }

void WriteJson(Engine::JsonWriter& writer, const UType& type) { writer.Text(type.ClassRef()); }
void ReadJson(Engine::JsonReader& reader, UType& type) { type.SetClassRef(reader.ConsumeText()); }

}  // namespace Orvik::DataStructures
