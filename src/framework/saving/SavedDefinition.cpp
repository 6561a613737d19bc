#include "framework/saving/SavedDefinition.h"

#include <algorithm>
#include <map>

#include "engine/content/Content.h"
#include "engine/content/ItemFaults.h"
#include "framework/saving/SaveFormat.h"

using namespace Engine;

namespace Orvik::Saving::DefinitionTranslation {
namespace {

class DefinitionsConverter : public JsonConverter {  // a definition is its save id
public:
    explicit DefinitionsConverter(ADefinitionsTranslatorBase& translator) : _translator(translator) {}
    bool CanConvert(const Type& type) const override { return type.Is(_translator.DefinitionType()); }
    void WriteJson(JsonWriter& writer, const Object& asset) const override { writer.Text(Cast<ISavedDefinition>(&asset)->SaveID()); }
    Object* ReadJson(JsonReader& reader) const override { return _translator.FindDefinition(reader.Take(JsonKind::Text).Text); }
    bool IsLike(const JsonConverter& other) const override {  // each family has its own
        const auto* same = dynamic_cast<const DefinitionsConverter*>(&other);
        return same && &same->_translator.DefinitionType() == &_translator.DefinitionType();
    }

private:
    ADefinitionsTranslatorBase& _translator;
};

}  // namespace

std::shared_ptr<JsonConverter> ADefinitionsTranslatorBase::GetConverter() {
    if (!_converter) _converter = std::make_shared<DefinitionsConverter>(*this);
    return _converter;
}
void ADefinitionsTranslatorBase::TellGaps(const std::vector<std::size_t>& gaps) {
    if (gaps.empty()) return;
    std::vector<ItemFaults::Item> faults;
    for (const std::size_t gap : gaps) faults.push_back({gap, "a definition is expected"});
    throw ItemFaults("_Definitions", std::move(faults));
}
void ADefinitionsTranslatorBase::OnRegisteredInGlobalData() { GlobalSaveSerializer().Serializer.AddConverter(GetConverter(), true); }
void ADefinitionsTranslatorBase::OnUnregisteredFromGlobalData() { GlobalSaveSerializer().Serializer.RemoveConverter(*GetConverter()); }

void CheckDefinitions(const Object& object, std::vector<std::string>& faults) {
    const auto* translator = Cast<ADefinitionsTranslatorBase>(&object);
    if (!translator) return;
    const std::vector<Object*> listed = translator->AllDefinitions();
    std::map<std::string, const Object*> known;
    for (const Object* definition : listed) {
        const std::string saveID = Cast<ISavedDefinition>(definition)->SaveID();
        if (saveID.empty())
            faults.push_back("'" + definition->Name() + "' has no save id");
        else if (const auto [same, isNew] = known.emplace(saveID, definition); !isNew)
            faults.push_back("'" + same->second->Name() + "' and '" + definition->Name() + "' have the save id '" + saveID + "'");
    }
    for (const Object* definition : Content::LoadAllObjects({}, translator->DefinitionType()))
        if (std::ranges::find(listed, definition) == listed.end())
            faults.push_back("'" + definition->Name() + "' is not listed here, so the game does not have it");
}

}  // namespace Orvik::Saving::DefinitionTranslation
