#include "framework/ui/skins/GameFactory.h"

#include "framework/ui/skins/GameFactorySkin.h"

using namespace Engine;

namespace Orvik::GameFactory {

void GameFactorySettings::Describe(TypeBuilder<GameFactorySettings>& type) {
    type.Base<Settings>().Field<&GameFactorySettings::_CurrentSkin>("_CurrentSkin");
}

}  // namespace Orvik::GameFactory
