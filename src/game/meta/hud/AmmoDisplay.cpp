#include "game/meta/hud/AmmoDisplay.h"

#include <algorithm>

#include "engine/core/Time.h"
#include "engine/motion/TransformTweens.h"
#include "engine/motion/Tweens.h"
#include "engine/render/ParticleSystem.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/flow/states/GameState.h"
#include "game/meta/kit/slides/SlideIn.h"
#include "game/playback/characters/BossCharacterController.h"
#include "game/playback/weapons/WeaponController.h"
#include "game/utils/PrioritySignal.h"

using namespace Engine;
using Kelmar::Gameplay::GameplayManager;
using Kelmar::Gameplay::GameState;
using Kelmar::Items::Weapons::Runtime::WeaponController;
using Orvik::Core::AGame;
using Orvik::Utils::CallbackPriority;

namespace Kelmar::UI {

void AmmoDisplayController::Describe(TypeBuilder<AmmoDisplayController>& type) {
    type.Base<Component>()
        .Field<&AmmoDisplayController::_BulletsLayout>("_BulletsLayout")
        .Field<&AmmoDisplayController::_AmmoDisplayBg>("_AmmoDisplayBg")
        .Field<&AmmoDisplayController::_ScaleInTweenFirstDelay>("_ScaleInTweenFirstDelay")
        .Field<&AmmoDisplayController::_ScaleInTweenDuration>("_ScaleInTweenDuration")
        .Field<&AmmoDisplayController::_ScaleInTweenInterval>("_ScaleInTweenInterval")
        .Field<&AmmoDisplayController::_ReloadSpark>("_ReloadSpark")
        .Field<&AmmoDisplayController::_ShellDrop>("_ShellDrop");
}
void AmmoDisplayController::OnWake() {
    SetEnabled(false);
    WeaponController::OnWeaponSpawned().AddListener({this, &AmmoDisplayController::LinkWeapon});
    WeaponController::OnWeaponWillDespawn().AddListener({this, &AmmoDisplayController::OnWeaponWillDespawn});
    WeaponController::OnShootEmpty().AddListener({this, &AmmoDisplayController::OnShootEmpty});
    GameState::SignalGameStateChanged().AddListener({this, &AmmoDisplayController::OnGameStateChanged});
    AGame::WhenService<GameplayManager>().Then({this, &AmmoDisplayController::OnGameplayManager});
    _idlePos = GetTransform().LocalPosition();
    _normalAlpha = _AmmoDisplayBg->Color().a;
}
void AmmoDisplayController::OnGameplayManager(Ref<GameplayManager> manager) {
    manager->SignalLevelInitialized.AddListener({this, &AmmoDisplayController::OnLevelInitialized}, CallbackPriority::StandardPriority);
    manager->SignalBossDied.AddListener({this, &AmmoDisplayController::OnBossDied});
}
void AmmoDisplayController::OnBossDied(BossCharacterController&) {  // the boss's death is shown without this display
    if (auto* slide = GetSceneObject().FindUpwards<SlideIn>()) slide->TweenSlideOut();
}
void AmmoDisplayController::LinkWeapon(WeaponController& weapon) {
    if (_linkedWeapon) OnWeaponWillDespawn(*_linkedWeapon);
    _linkedWeapon = &weapon;
    _BulletsLayout.SetCount(weapon.MagazineCapacity());
    UpdateAmmo();
    weapon.SignalAmmoChanged.AddListener({this, &AmmoDisplayController::UpdateAmmo});
}
void AmmoDisplayController::OnWeaponWillDespawn(WeaponController& weapon) {
    if (_linkedWeapon.Get() != &weapon) return;
    weapon.SignalAmmoChanged.RemoveListener({this, &AmmoDisplayController::UpdateAmmo});
    _linkedWeapon = {};
}
void AmmoDisplayController::UpdateAmmo() {
    const int ammo = _linkedWeapon->AmmoRemaining();
    _BulletsLayout.SetCount(std::max(_BulletsLayout.ActiveCount(), ammo));
    const BulletState loadedState = ammo > 3 ? BulletState::High : BulletState::Low;
    Vec3 spentBullet;
    _BulletsLayout.ForEachActive([&](int index, auto& bullet) {
        const int bulletsBehind = _BulletsLayout.ActiveCount() - 1 - index;  // the first bullet of the row is spent first
        bullet.ApplyState(bulletsBehind < ammo ? loadedState : BulletState::Empty);
        if (bulletsBehind == ammo) spentBullet = bullet.GetTransform().Position();
    });
    UpdateBackground(ammo);
    if (ammo < _lastAmmo && _ShellDrop) {
        _ShellDrop->GetTransform().SetPosition(spentBullet);
        _ShellDrop->Emit(1);
    }
    _lastAmmo = ammo;
}
void AmmoDisplayController::UpdateBackground(int ammo) {
    const bool isFirstUpdate = _lastAmmo < 0;
    const bool isReload = !isFirstUpdate && ammo > _lastAmmo;
    if (!isReload) {
        const bool isEmpty = !isFirstUpdate && ammo == 0;
        _AmmoDisplayBg->SetColor(isEmpty ? Color{1, 0, 0, 1} : Color{0, 0, 0, _normalAlpha});
        return;
    }
    _AmmoDisplayBg->SetColor({0, 1, 0, 1});
    if (_ReloadSpark) _ReloadSpark->Play();
    Tweens::Kill(GetTransform(), true);  // ends a running shake, or the punch would return to a shaken position
    Tweens::PunchPosition(GetTransform(), {0, -30, 0}, 0.5f, 10, 1).SetUnscaled();
    SetEnabled(true);
}
void AmmoDisplayController::OnFrame() {
    Color color = _AmmoDisplayBg->Color();
    if (color.g <= 0) return SetEnabled(false);
    const float step = 4 * static_cast<float>(Time::Delta());
    color = {color.r - step, color.g - step, color.b - step, std::max(color.a - step, _normalAlpha)};
    _AmmoDisplayBg->SetColor(color);
}
void AmmoDisplayController::OnGameStateChanged(Gameplay::IGameState& state) {
    if (&state != &GameState::Playing()) return;
    _BulletsLayout.ForEachActive([&](int index, auto& bullet) {
        bullet.GetTransform().SetLocalScale({});
        Tweens::Scale(bullet.GetTransform(), 1, _ScaleInTweenDuration)
            .SetDelay(_ScaleInTweenFirstDelay + _ScaleInTweenInterval * static_cast<float>(index));
    });
}
void AmmoDisplayController::OnShootEmpty() {
    Tweens::Kill(GetTransform(), true);
    Tweens::ShakePosition(GetTransform(), {30, 0, 0}, 0.4f, 20).SetUnscaled();
}
void AmmoDisplayController::OnLevelInitialized() {
    Tweens::Kill(GetTransform(), true);
    GetTransform().SetLocalPosition(_idlePos);
}

}  // namespace Kelmar::UI
