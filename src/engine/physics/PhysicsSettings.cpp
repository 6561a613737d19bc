#include "engine/physics/PhysicsSettings.h"

#include "engine/content/Content.h"
#include "engine/core/Log.h"
#include "engine/core/ProcessState.h"
#include "engine/core/TypeBuilder.h"
#include "engine/json/JsonReader.h"
#include "engine/json/JsonWriter.h"

namespace Engine {

void PhysicsSettings::Layer::Describe(TypeBuilder<Layer>& type) { type.Field<&Layer::Number>("Number").Field<&Layer::Name>("Name"); }

void PhysicsSettings::Contact::Describe(TypeBuilder<Contact>& type) {
    type.Field<&Contact::First>("First").Field<&Contact::Second>("Second");
}

void PhysicsSettings::Describe(TypeBuilder<PhysicsSettings>& type) {
    type.Base<DataAsset>()
        .Field<&PhysicsSettings::_Gravity>("_Gravity")
        .Field<&PhysicsSettings::_Layers>("_Layers")
        .Field<&PhysicsSettings::_Contacts>("_Contacts");
}

PhysicsRules::PhysicsRules() {
    const Ref<PhysicsSettings> settings = Content::Load<PhysicsSettings>("Settings/Physics");
    if (!settings) {
        CollisionMasks.fill(LayerMask::All());
        return;
    }
    Gravity = settings->Gravity();

    const auto addError = [&](const std::string& text) { Errors.push_back("Settings/Physics.json: PhysicsSettings." + text); };
    for (const PhysicsSettings::Layer& layer : settings->Layers()) {
        if (layer.Number >= 0 && layer.Number < 32)
            Names[static_cast<std::size_t>(layer.Number)] = layer.Name;
        else
            addError("_Layers: '" + layer.Name + "' needs a number from 0 to 31");
    }

    const auto findLayer = [&](const std::string& name) {
        for (std::size_t layer = 0; layer < Names.size(); ++layer)
            if (!name.empty() && Names[layer] == name) return static_cast<int>(layer);
        addError("_Contacts: there is no layer '" + name + "'");
        return -1;
    };
    for (const PhysicsSettings::Contact& contact : settings->Contacts()) {
        const int first = findLayer(contact.First), second = findLayer(contact.Second);
        if (first < 0 || second < 0) continue;
        CollisionMasks[static_cast<std::size_t>(first)].Bits |= 1u << second;
        CollisionMasks[static_cast<std::size_t>(second)].Bits |= 1u << first;
    }
    for (const std::string& error : Errors) Log::Error(error);
}

const PhysicsRules& PhysicsRules::Current() {
    static constinit ProcessState<PhysicsRules> rules;
    return *rules;
}

const std::string& Layers::Name(int layer) { return PhysicsRules::Current().Names[static_cast<unsigned>(layer) % 32]; }

int Layers::Find(std::string_view name) {
    if (name.empty()) return -1;
    const auto& names = PhysicsRules::Current().Names;
    const auto found = std::find(names.begin(), names.end(), name);
    return found == names.end() ? -1 : static_cast<int>(found - names.begin());
}

LayerMask Layers::CollidingWith(int layer) { return PhysicsRules::Current().CollisionMasks[static_cast<unsigned>(layer) % 32]; }
bool Layers::CanCollide(int a, int b) { return CollidingWith(a).Contains(b); }

void WriteJson(JsonWriter& writer, const LayerMask& mask) {
    writer.ArrayBegin();
    for (int layer = 0; layer < 32; ++layer) {
        if (!mask.Contains(layer)) continue;
        if (const std::string& name = Layers::Name(layer); !name.empty())
            writer.Text(name);
        else
            writer.Integer(layer);
    }
    writer.ArrayEnd();
}

void ReadJson(JsonReader& reader, LayerMask& mask) {
    LayerMask read;
    reader.Consume(JsonKind::ArrayBegin);
    while (reader.Peek().Kind != JsonKind::ArrayEnd) {
        const bool isNumber = reader.Peek().Kind == JsonKind::Integer;
        const JsonToken& token = reader.Consume(isNumber ? JsonKind::Integer : JsonKind::Text);
        const std::int64_t layer = isNumber ? token.Integer : Layers::Find(token.Text);
        if (layer < 0 || layer > 31)
            reader.Fail("there is no layer '" + (isNumber ? std::to_string(layer) : std::string(token.Text)) + "'");
        read.Bits |= 1u << layer;
    }
    reader.Consume(JsonKind::ArrayEnd);
    mask = read;
}

}  // namespace Engine
