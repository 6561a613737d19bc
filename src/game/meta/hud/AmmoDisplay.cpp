#include "game/meta/hud/AmmoDisplay.h"

#include <algorithm>

#include "engine/core/Time.h"
#include "engine/motion/TransformTweens.h"
#include "engine/motion/Tweens.h"
#include "engine/render/ParticleSystem.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/flow/states/GameState.h"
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
        .Field<&AmmoDisplayController::_ShellDrop>("_ShellDrop")
        .Field<&AmmoDisplayController::_EmptyNotice>("_EmptyNotice");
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
}
void AmmoDisplayController::LinkWeapon(WeaponController& weapon) {
    UnlinkWeapon();
    _linkedWeapon = &weapon;
    _BulletsLayout.SetCount(weapon.MagazineCapacity());
    SetCurrentAmmo(weapon.AmmoRemaining());  // reacts like a reload or a shot if the previous weapon had fewer or more bullets
    weapon.SignalAmmoChanged.AddListener({this, &AmmoDisplayController::OnAmmoChanged});
}
void AmmoDisplayController::OnWeaponWillDespawn(WeaponController& weapon) {
    if (_linkedWeapon.Get() == &weapon) UnlinkWeapon();
}
void AmmoDisplayController::UnlinkWeapon() {
    if (!_linkedWeapon) return;
    _linkedWeapon->SignalAmmoChanged.RemoveListener({this, &AmmoDisplayController::OnAmmoChanged});
    _linkedWeapon = {};
}
void AmmoDisplayController::OnAmmoChanged() { SetCurrentAmmo(_linkedWeapon->AmmoRemaining()); }
void AmmoDisplayController::SetCurrentAmmo(int ammo) {
    UpdateBullets(ammo);
    UpdateBackground(ammo);
    if (_EmptyNotice) _EmptyNotice->SetActive(ammo == 0);

    if (ammo < _lastAmmo) DropEmptyShell(GetLastSpentBulletPosition(ammo));
    _lastAmmo = ammo;
}
void AmmoDisplayController::UpdateBullets(int ammo) {
    // Spent bullets stay in the row. The row grows if more bullets are loaded than it shows.
    const int bulletCount = std::max(_BulletsLayout.ActiveCount(), ammo);
    _BulletsLayout.SetCount(bulletCount);

    // Bullets are spent from the start of the row, so the loaded bullets are the last ones.
    constexpr int MaxLowAmmo = 3;
    const int firstLoadedIndex = bulletCount - ammo;
    const BulletState loadedState = ammo > MaxLowAmmo ? BulletState::High : BulletState::Low;
    _BulletsLayout.ForEachActive([&](int index, auto& bullet) {
        const bool isLoaded = index >= firstLoadedIndex;
        bullet.ApplyState(isLoaded ? loadedState : BulletState::Empty);
    });
}
Vec3 AmmoDisplayController::GetLastSpentBulletPosition(int ammo) const {
    // The last spent bullet is next to the first loaded one. If the magazine is full, there is no spent bullet.
    const int firstLoadedIndex = _BulletsLayout.ActiveCount() - ammo;
    if (firstLoadedIndex == 0) return Vec3(0);
    return _BulletsLayout.Get(firstLoadedIndex - 1).GetTransform().Position();
}

void AmmoDisplayController::DropEmptyShell(Vec3 position) {
    if (!_ShellDrop) return;
    _ShellDrop->GetTransform().SetPosition(position);
    _ShellDrop->Emit(1);
}
void AmmoDisplayController::UpdateBackground(int ammo) {
    const Color red{1, 0, 0, 1}, normalColor{0, 0, 0, _normalAlpha};
    const bool isFirstUpdate = _lastAmmo < 0;
    if (isFirstUpdate) {  // the first weapon has just appeared, so it was neither reloaded nor emptied
        _AmmoDisplayBg->SetColor(normalColor);
        return;
    }

    const bool isReload = ammo > _lastAmmo;
    const bool isEmpty = ammo == 0;
    if (isReload)
        PlayReloadEffects();
    else
        _AmmoDisplayBg->SetColor(isEmpty ? red : normalColor);
}
void AmmoDisplayController::PlayReloadEffects() {
    const Color green{0, 1, 0, 1};
    _AmmoDisplayBg->SetColor(green);
    if (_ReloadSpark) _ReloadSpark->Play();

    // Shake the display. An earlier movement must be completed first, so that the punch starts at the resting position.
    CompleteMovement();
    constexpr Vec3 Punch(0, -30, 0);
    constexpr float PunchSeconds = 0.5f;
    Tweens::PunchPosition(GetTransform(), Punch, PunchSeconds).SetUnscaled();

    // Enable OnFrame(), which fades out the green flash.
    SetEnabled(true);
}
void AmmoDisplayController::OnFrame() {
    constexpr float FadePerSecond = 4;
    const Color color = _AmmoDisplayBg->Color();
    if (color.g <= 0) {
        SetEnabled(false);
        return;
    }
    const float fade = FadePerSecond * static_cast<float>(Time::Delta());
    _AmmoDisplayBg->SetColor({color.r - fade, color.g - fade, color.b - fade, std::max(color.a - fade, _normalAlpha)});
}
// A shake or punch ends at the position where it started. So the current movement must be completed before another one starts.
void AmmoDisplayController::CompleteMovement() { Tweens::Kill(GetTransform(), /*complete=*/true); }
void AmmoDisplayController::OnGameStateChanged(Gameplay::IGameState& state) {
    if (&state != &GameState::Playing()) return;
    _BulletsLayout.ForEachActive([&](int index, auto& bullet) {
        bullet.GetTransform().SetLocalScale({});
        Tweens::Scale(bullet.GetTransform(), 1, _ScaleInTweenDuration)
            .SetDelay(_ScaleInTweenFirstDelay + _ScaleInTweenInterval * static_cast<float>(index));
    });
}
void AmmoDisplayController::OnShootEmpty() {
    CompleteMovement();
    constexpr Vec3 Strength(30, 0, 0);
    constexpr float ShakeSeconds = 0.4f;
    constexpr int Vibrato = 20;
    Tweens::ShakePosition(GetTransform(), Strength, ShakeSeconds, Vibrato).SetUnscaled();
}
void AmmoDisplayController::OnLevelInitialized() {
    CompleteMovement();
    GetTransform().SetLocalPosition(_idlePos);
}

}  // namespace Kelmar::UI
