#include "framework/RegisterFramework.h"
#include "framework/ui/skins/GameFactoryAudio.h"
#include "framework/ui/skins/GameFactorySkin.h"
#include "framework/ui/skins/GameFactorySwitchers.h"
#include "framework/ui/widgets/AnchoredProgressBarFill.h"

using namespace Engine;

namespace Orvik {

static void RegisterSkinTypes() {
    using namespace GameFactory::Skin;
    RegisterType<GameFactory::GameFactorySettings>();
    RegisterType<GameFactorySkin>();
    RegisterType<Reference::GameFactoryAudioGroupReference>();
    RegisterType<Reference::GameFactoryColorReference>();
    RegisterType<Reference::GameFactoryCurrencySkinReference>();
    RegisterType<Reference::GameFactoryGlobalDataAssetReference>();
    RegisterType<Reference::GameFactoryLocalizedStringReference>();
    RegisterType<Reference::GameFactoryManagerReference>();
    RegisterType<Reference::GameFactoryTemplateReference>();
    RegisterType<Reference::GameFactoryRectTransformReference>();
    RegisterType<Reference::GameFactorySpriteReference>();
    RegisterType<Reference::GameFactoryStringReference>();
    RegisterType<Reference::GameFactoryTextureReference>();
    RegisterType<Reference::GameFactoryTransformReference>();
    RegisterType<Switchers::GameFactoryColorSwitcher>();
    RegisterType<Switchers::GameFactorySpriteSwitcher>();
    RegisterType<Switchers::GameFactoryLocalizeTermSwitcher>();
    RegisterType<Switchers::GameFactoryTemplateSwitcher>();
    RegisterType<Switchers::GameFactoryRectTransformSwitcher>();
    RegisterType<Switchers::GameFactoryTransformSwitcher>();
    RegisterType<GameFactory::Utils::GameFactoryAudioGroupHandler>();
    RegisterType<GameFactory::Utils::GameFactoryAudioManager>();
}

void RegisterUiTypes() {
    RegisterSkinTypes();
    RegisterType<CustomUI::Progress::AnchoredProgressBarFill>();
}

}  // namespace Orvik
