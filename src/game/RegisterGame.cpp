#include "game/RegisterGame.h"

#include <mutex>

#include "diagnostics/RegisterDiagnostics.h"
#include "framework/RegisterFramework.h"
#include "services/RegisterServices.h"
#include "visuals/RegisterVisuals.h"

namespace Kelmar {

void RegisterGame() {
    static std::once_flag registrationFlag;
    std::call_once(registrationFlag, [] {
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
    });
}

}  // namespace Kelmar
