#include "framework/ui/skins/UniversalLocalizedString.h"

#include "framework/ui/skins/GameFactorySkin.h"

namespace Orvik::GameFactory::Utils {

void UniversalLocalizedString::Describe(Engine::TypeBuilder<UniversalLocalizedString>& type) {
    type.Field<&UniversalLocalizedString::switchByGameFactorySkin>("switchByGameFactorySkin")
        .Field<&UniversalLocalizedString::localizedString>("localizedString")
        .Field<&UniversalLocalizedString::localizedStringReference>("localizedStringReference");
}

const Engine::LocalizedString& UniversalLocalizedString::LocalizedString() const {
    const bool isFromSkin = switchByGameFactorySkin && localizedStringReference;
    return isFromSkin ? localizedStringReference->Current() : localizedString;
}
void UniversalLocalizedString::SetTerm(std::string term) {
    switchByGameFactorySkin = false;
    localizedString = {std::move(term)};
}

}  // namespace Orvik::GameFactory::Utils
