#pragma once

namespace Kelmar {

// Registers the types of all modules of the game and of the lower layers. Must be called before the first scene is loaded. Further calls do
// nothing.
void RegisterGame();

// Each of these functions is defined in the RegisterTypes.cpp of its module.
void RegisterRootTypes();
void RegisterInterstitialTypes();
void RegisterEngagementTypes();
void RegisterDevelopmentTypes();
void RegisterFactorySkinTypes();
void RegisterSaveDataTypes();
void RegisterFlowTypes();
void RegisterItemTypes();
void RegisterItemVisualTypes();
void RegisterItemGalleryTypes();
void RegisterOfferTypes();
void RegisterLuckyDrawTypes();
void RegisterMetaTypes();
void RegisterHudTypes();
void RegisterSlideTypes();
void RegisterUtilsTypes();
void RegisterTimeTypes();
void RegisterWaypointTypes();
void RegisterHeroTypes();
void RegisterAimTypes();
void RegisterWeaponTypes();
void RegisterLevelCameraTypes();
void RegisterLevelEffectTypes();
void RegisterLevelSoundTypes();
void RegisterLevelRenderTypes();
void RegisterCharacterTypes();
void RegisterPropTypes();

}  // namespace Kelmar
