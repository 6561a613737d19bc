#include "framework/RegisterFramework.h"
#include "framework/saving/JsonTypeNames.h"
#include "framework/saving/SaveObject.h"
#include "framework/saving/SavedDefinition.h"

namespace Orvik {

void RegisterSavingTypes() {
    Engine::RegisterType<Saving::ASaveObject>();
    Engine::RegisterType<Saving::Dirty::ASaveObjectDirty>();
    Engine::RegisterType<Saving::Dirty::AJsonSaveObjectDirty>();
    Engine::RegisterType<Saving::DefinitionTranslation::ASavedDefinition>();
    Engine::RegisterType<Saving::DefinitionTranslation::SavedDefinition>();
    Engine::RegisterType<Saving::JsonTypeBinderFixer>();
    Engine::RegisterType<Saving::SavingOptions>();
}

}  // namespace Orvik
