#include "framework/saving/SavedDefinition.h"

#include <algorithm>
#include <map>

#include "engine/content/Content.h"
#include "engine/content/InvalidItemsError.h"
#include "framework/saving/SaveFormat.h"

using namespace Engine;

namespace Orvik::Saving::DefinitionTranslation {
namespace {

class DefinitionsConverter : public JsonConverter {  // converts a definition to its save ID and back
public:
    explicit DefinitionsConverter(ADefinitionsTranslatorBase& translator) : _translator(translator) {}
    bool CanConvert(const Type& type) const override { return type.Is(_translator.DefinitionType()); }
    void WriteJson(JsonWriter& writer, const Object& asset) const override { writer.Text(Cast<ISavedDefinition>(&asset)->SaveID()); }
    Object* ReadJson(JsonReader& reader) const override { return _translator.GetDefinitionObject(reader.Consume(JsonKind::Text).Text); }
    bool IsDuplicateOf(const JsonConverter& other) const override {  // true if both convert the same type of definition
        const auto* converter = dynamic_cast<const DefinitionsConverter*>(&other);
        return converter && &converter->_translator.DefinitionType() == &_translator.DefinitionType();
    }

private:
    ADefinitionsTranslatorBase& _translator;
};

}  // namespace

std::shared_ptr<JsonConverter> ADefinitionsTranslatorBase::GetConverter() {
    if (!_converter) _converter = std::make_shared<DefinitionsConverter>(*this);
    return _converter;
}
void ADefinitionsTranslatorBase::ThrowIfNotEmpty(const std::vector<std::size_t>& emptyEntryIndices) {
    if (emptyEntryIndices.empty()) return;
    std::vector<InvalidItemsError::Item> errors;
    for (const std::size_t index : emptyEntryIndices) errors.push_back({index, "a definition is expected"});
    throw InvalidItemsError("_Definitions", std::move(errors));
}
void ADefinitionsTranslatorBase::OnRegisteredInGlobalData() { GlobalSaveSerializer().Serializer.AddConverter(GetConverter(), true); }
void ADefinitionsTranslatorBase::OnUnregisteredFromGlobalData() { GlobalSaveSerializer().Serializer.RemoveConverter(*GetConverter()); }

static void CheckSaveIDs(const std::vector<Object*>& definitions, std::vector<std::string>& errors) {
    // Each definition needs its own ID: saves refer to definitions by ID.
    std::map<std::string, const Object*> definitionsBySaveID;
    for (const Object* definition : definitions) {
        const std::string saveID = Cast<ISavedDefinition>(definition)->SaveID();
        if (saveID.empty()) {
            errors.push_back("'" + definition->Name() + "' has no save id");
            continue;
        }

        const auto [entry, isNewID] = definitionsBySaveID.emplace(saveID, definition);
        if (isNewID) continue;
        const Object* otherDefinition = entry->second;
        errors.push_back("'" + otherDefinition->Name() + "' and '" + definition->Name() + "' have the save id '" + saveID + "'");
    }
}

void CheckDefinitions(const Object& object, std::vector<std::string>& errors) {
    const auto* definitionList = Cast<ADefinitionsTranslatorBase>(&object);
    if (!definitionList) return;
    const std::vector<Object*> listedDefinitions = definitionList->AllDefinitions();
    CheckSaveIDs(listedDefinitions, errors);

    // Find definitions in the content files that are missing in the list.
    constexpr std::string_view allFolders = "";
    for (const Object* definition : Content::LoadAllObjects(allFolders, definitionList->DefinitionType())) {
        const bool isListed = std::ranges::find(listedDefinitions, definition) != listedDefinitions.end();
        if (!isListed) errors.push_back("'" + definition->Name() + "' is not listed here, so the game does not have it");
    }
}

}  // namespace Orvik::Saving::DefinitionTranslation
