#pragma once

namespace Kelmar {

// Registers all modules of the game and of the lower layers. Call this once per process, before loading the first scene; further calls do
// nothing.
void RegisterGame();

// Each module defines its function in its RegisterTypes.cpp. The first ones are in the folders game/ of lower layers.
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
