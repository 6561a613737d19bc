#pragma once
#include "framework/ui/skins/GameFactoryReferences.h"

namespace Orvik::GameFactory::Utils {

// A localized text. It is taken from the current skin if switchByGameFactorySkin and localizedStringReference are set, and otherwise from
// localizedString.
struct UniversalLocalizedString {
    static void Describe(Engine::TypeBuilder<UniversalLocalizedString>& type);

    const Engine::LocalizedString& LocalizedString() const;
    const std::string& Term() const { return LocalizedString().Term; }
    void SetTerm(std::string term);
    std::string ToText() const { return LocalizedString().ToText(); }
    operator const Engine::LocalizedString&() const { return LocalizedString(); }

    bool switchByGameFactorySkin = false;
    Engine::LocalizedString localizedString;
    Engine::Ref<Skin::Reference::GameFactoryLocalizedStringReference> localizedStringReference;
};

}  // namespace Orvik::GameFactory::Utils
