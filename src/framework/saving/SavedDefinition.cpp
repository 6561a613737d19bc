#include "framework/saving/SavedDefinition.h"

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

private:
    ADefinitionsTranslatorBase& _translator;
};

}  // namespace

std::shared_ptr<JsonConverter> ADefinitionsTranslatorBase::GetConverter() {
    if (!_converter) _converter = std::make_shared<DefinitionsConverter>(*this);
    return _converter;
}
void ADefinitionsTranslatorBase::OnRegisteredInGlobalData() { GlobalSaveSerializer().Serializer.AddConverter(GetConverter(), true); }
void ADefinitionsTranslatorBase::OnUnregisteredFromGlobalData() { GlobalSaveSerializer().Serializer.RemoveConverter(*GetConverter()); }

}  // namespace Orvik::Saving::DefinitionTranslation
