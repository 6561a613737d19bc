#include "engine/physics/PhysicsSettings.h"

#include "engine/content/Content.h"
#include "engine/core/Log.h"
#include "engine/core/Resettable.h"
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
    if (!settings) {  // without settings, all layers collide
        CollisionMasks.fill(LayerMask::All());
        return;
    }
    Gravity = settings->Gravity();

    StoreLayerNames(*settings);
    StoreCollisions(*settings);
    for (const std::string& error : Errors) Log::Error(error);
}

void PhysicsRules::AddError(const std::string& error) { Errors.push_back("Settings/Physics.json: PhysicsSettings." + error); }

void PhysicsRules::StoreLayerNames(const PhysicsSettings& settings) {
    for (const PhysicsSettings::Layer& layer : settings.Layers()) {
        if (layer.Number >= 0 && layer.Number < Layers::Count)
            Names[static_cast<std::size_t>(layer.Number)] = layer.Name;
        else
            AddError("_Layers: '" + layer.Name + "' needs a number from 0 to 31");
    }
}

// Returns -1 and adds an error if there is no such layer.
int PhysicsRules::ResolveLayer(const std::string& name) {
    for (std::size_t layer = 0; layer < Names.size(); ++layer)
        if (!name.empty() && Names[layer] == name) return static_cast<int>(layer);
    AddError("_Contacts: there is no layer '" + name + "'");
    return -1;
}

void PhysicsRules::StoreCollisions(const PhysicsSettings& settings) {
    for (const PhysicsSettings::Contact& collidingLayers : settings.Contacts()) {
        const int firstLayer = ResolveLayer(collidingLayers.First);
        const int secondLayer = ResolveLayer(collidingLayers.Second);
        if (firstLayer < 0 || secondLayer < 0) continue;
        CollisionMasks[static_cast<std::size_t>(firstLayer)].Bits |= 1u << secondLayer;
        CollisionMasks[static_cast<std::size_t>(secondLayer)].Bits |= 1u << firstLayer;
    }
}

const PhysicsRules& PhysicsRules::Current() {
    static constinit Resettable<PhysicsRules> rules;
    return *rules;
}

const std::string& Layers::Name(int layer) { return PhysicsRules::Current().Names[static_cast<unsigned>(layer) % Count]; }

int Layers::Find(std::string_view name) {
    if (name.empty()) return -1;
    const auto& names = PhysicsRules::Current().Names;
    const auto found = std::find(names.begin(), names.end(), name);
    return found == names.end() ? -1 : static_cast<int>(found - names.begin());
}

LayerMask Layers::CollidingWith(int layer) { return PhysicsRules::Current().CollisionMasks[static_cast<unsigned>(layer) % Count]; }
bool Layers::CanCollide(int a, int b) { return CollidingWith(a).Contains(b); }

void WriteJson(JsonWriter& writer, const LayerMask& mask) {
    writer.ArrayBegin();
    for (int layer = 0; layer < Layers::Count; ++layer) {
        if (!mask.Contains(layer)) continue;

        // Layers without a name are written as numbers.
        const std::string& name = Layers::Name(layer);
        if (name.empty())
            writer.Integer(layer);
        else
            writer.Text(name);
    }
    writer.ArrayEnd();
}

// Reads the name or the number of a layer, and returns the number.
static std::int64_t ReadLayer(JsonReader& reader) {
    const bool isNumber = reader.Peek().Kind == JsonKind::Integer;
    const JsonToken& token = reader.Consume(isNumber ? JsonKind::Integer : JsonKind::Text);
    const std::int64_t layer = isNumber ? token.Integer : Layers::Find(token.Text);

    const bool exists = layer >= 0 && layer < Layers::Count;
    if (!exists) reader.Fail("there is no layer '" + (isNumber ? std::to_string(layer) : std::string(token.Text)) + "'");
    return layer;
}

void ReadJson(JsonReader& reader, LayerMask& mask) {
    LayerMask newMask;  // `mask` stays unchanged if reading fails
    reader.Consume(JsonKind::ArrayBegin);
    while (reader.Peek().Kind != JsonKind::ArrayEnd) {
        const std::int64_t layer = ReadLayer(reader);
        newMask.Bits |= 1u << layer;
    }
    reader.Consume(JsonKind::ArrayEnd);
    mask = newMask;
}

}  // namespace Engine
