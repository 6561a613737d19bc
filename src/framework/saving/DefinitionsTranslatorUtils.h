#pragma once
#include "framework/saving/SavedDefinition.h"

namespace Orvik::Saving::DefinitionTranslation {

// Adds the converters of all translators in GlobalData to a custom serializer.
struct DefinitionsTranslatorUtils {
    static void AddConvertersToSerializer(Engine::JsonSerializer& serializer) {
        std::vector<IDefinitionsTranslator*> translators;
        Data::GlobalData::GetAll<IDefinitionsTranslator>(translators);
        for (IDefinitionsTranslator* translator : translators) AddConverterIfNotAvailable(translator->GetConverter(), serializer);
    }
    static bool AddConverterIfNotAvailable(std::shared_ptr<Engine::JsonConverter> converter, Engine::JsonSerializer& serializer) {
        return serializer.AddConverter(std::move(converter), false);
    }
};

}  // namespace Orvik::Saving::DefinitionTranslation
