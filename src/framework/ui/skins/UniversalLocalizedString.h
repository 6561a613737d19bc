#pragma once
#include "framework/ui/skins/GameFactoryReferences.h"

namespace Orvik::GameFactory::Utils {

// A localized text: its own, or that of the current skin if switchByGameFactorySkin is set.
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
