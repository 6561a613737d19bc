#pragma once

namespace Kelmar {

// Makes everything known that the game consists of, the rooms below included. Once per process, before the first scene; calling it
// again does nothing.
void RegisterGame();

// One for each room, in its RegisterTypes.cpp. The first of them stand in the lower storeys' folders game/.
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
