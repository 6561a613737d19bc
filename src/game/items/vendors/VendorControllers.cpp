#include "game/items/vendors/VendorControllers.h"

#include "engine/audio/AudioManager.h"
#include "engine/content/DataAsset.h"
#include "engine/motion/Animator.h"
#include "engine/motion/ClipAnimation.h"
#include "engine/render/CameraRig.h"
#include "framework/core/game/KelmarGame.h"
#include "framework/view/window/WindowManager.h"
#include "game/items/vendors/WeaponsVendor.h"
#include "game/playback/effects/LevelFx.h"
#include "game/playback/waypoints/Waypoint.h"

using namespace Engine;
using Orvik::Core::AGame;

namespace Kelmar::Animations {

static constexpr int InactiveCameraPriority = -1, ActiveCameraPriority = 100;

void AVendorController::Describe(TypeBuilder<AVendorController>& type) {
    type.Base<Component>()
        .Field<&AVendorController::mainAnimator>("mainAnimator")
        .Field<&AVendorController::vendorAnimator>("vendorAnimator")
        .Field<&AVendorController::triggerWaypoint>("triggerWaypoint")
        .Field<&AVendorController::virtualCamera>("virtualCamera")
        .Field<&AVendorController::vendorSound>("vendorSound")
        .Field<&AVendorController::timeline>("timeline")
        .Callable<&AVendorController::ToIdle>("ToIdle")
        .Callable<&AVendorController::Shake>("Shake");
}
void AVendorController::OnWake() {
    mainAnimator->SetBool("IsActive", false);
    virtualCamera->SetPriority(InactiveCameraPriority);
    triggerWaypoint->SignalOnWaypointPassed.AddListener({this, &AVendorController::Activate});
}
void AVendorController::Activate() {
    mainAnimator->SetBool("IsActive", true);
    virtualCamera->SetPriority(ActiveCameraPriority);
    if (!vendorSound.empty()) AudioManager::Play(vendorSound);
    if (timeline) timeline->Play();
    OpenWindow();
}
void AVendorController::ToIdle() {
    if (vendorAnimator) vendorAnimator->SetTrigger("ToIdle");
}
void AVendorController::Shake() {
    if (LevelFx* fx = LevelFx::Instance()) fx->ShakeCamera();
}

void VendorController::Describe(TypeBuilder<VendorController>& type) {
    type.Base<AVendorController>()
        .Field<&VendorController::_WindowDefinition>("_WindowDefinition")
        .Field<&VendorController::_Context>("_Context");
}
void VendorController::OpenWindow() {
    if (auto* windowManager = KelmarGame::WindowMgr()) windowManager->OpenWindowOnRoot(_WindowDefinition, Value(_Context));
}

void WeaponsDealerVendorController::Describe(TypeBuilder<WeaponsDealerVendorController>& type) { type.Base<AVendorController>(); }
void WeaponsDealerVendorController::OpenWindow() {
    if (auto* vendorManager = AGame::Service<Rewards::WeaponsVendor::WeaponsVendorManager>()) vendorManager->TryOpenWeaponsVendorWindow();
}

}  // namespace Kelmar::Animations
