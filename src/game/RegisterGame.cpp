#include "game/RegisterGame.h"

#include "diagnostics/RegisterDiagnostics.h"
#include "framework/RegisterFramework.h"
#include "services/RegisterServices.h"
#include "visuals/RegisterVisuals.h"

namespace Kelmar {

void RegisterGame() {
    // The initializer of a static variable runs only once, so further calls do nothing.
    static const bool registered = [] {
        Orvik::RegisterFramework();
        Brindle::RegisterVisuals();
        RegisterRootTypes();
        RegisterFactorySkinTypes();
        RegisterSaveDataTypes();
        RegisterFlowTypes();
        RegisterItemTypes();
        RegisterItemVisualTypes();
        RegisterItemGalleryTypes();
        RegisterOfferTypes();
        RegisterLuckyDrawTypes();
        RegisterConsentTypes();
        RegisterNotificationTypes();
        RegisterAdTypes();
        RegisterAnalyticsTypes();
        RegisterInterstitialTypes();
        RegisterEngagementTypes();
        RegisterBugReportTypes();
        RegisterCheatTypes();
        RegisterDevelopmentTypes();
        RegisterMetaTypes();
        RegisterHudTypes();
        RegisterSlideTypes();
        RegisterUtilsTypes();
        RegisterTimeTypes();
        RegisterWaypointTypes();
        RegisterHeroTypes();
        RegisterAimTypes();
        RegisterWeaponTypes();
        RegisterLevelCameraTypes();
        RegisterLevelEffectTypes();
        RegisterLevelSoundTypes();
        RegisterLevelRenderTypes();
        RegisterCharacterTypes();
        RegisterPropTypes();
        return true;
    }();
    static_cast<void>(registered);
}

}  // namespace Kelmar
