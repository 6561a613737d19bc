#pragma once
#include "engine/ui/Image.h"
#include "framework/ui/states/MultiStateBehaviour.h"
#include "game/meta/kit/widgets/TemplateLayout.h"

namespace Engine {
class ParticleSystem;
}
namespace Kelmar::Gameplay {
class GameplayManager;
class IGameState;
}  // namespace Kelmar::Gameplay
namespace Kelmar::Items::Weapons::Runtime {
class WeaponController;
}

namespace Kelmar::UI {

// Shows the bullets in the hero's magazine. The background turns red when the magazine becomes empty, and flashes green after a reload.
class AmmoDisplayController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<AmmoDisplayController>& type);

protected:
    void OnWake() override;
    void OnFrame() override;  // fades out the green flash, then disables the component

private:
    using WeaponController = Items::Weapons::Runtime::WeaponController;
    enum class BulletState : int { High = 0, Low = 1, Empty = 2 };
    friend std::array<Engine::EnumName, 3> EnumNames(BulletState) { return {{{"High", 0}, {"Low", 1}, {"Empty", 2}}}; }

    void OnGameplayManager(Engine::Ref<Gameplay::GameplayManager> manager);
    void LinkWeapon(WeaponController& weapon);
    void UnlinkWeapon();
    void OnWeaponWillDespawn(WeaponController& weapon);
    void OnAmmoChanged();
    void SetCurrentAmmo(int ammo);
    void UpdateBullets(int ammo);
    Engine::Vec3 GetLastSpentBulletPosition(int ammo) const;
    void DropEmptyShell(Engine::Vec3 position);
    void UpdateBackground(int ammo);
    void PlayReloadEffects();
    void CompleteMovement();
    void OnShootEmpty();
    void OnLevelInitialized();
    void OnGameStateChanged(Gameplay::IGameState& state);

    TemplateLayout<Orvik::StateControls::StateChange::MultiStatePresetBehaviour> _BulletsLayout;
    Engine::Ref<Engine::Image> _AmmoDisplayBg;
    float _ScaleInTweenFirstDelay = 0, _ScaleInTweenDuration = 0.2f, _ScaleInTweenInterval = 0.1f;
    Engine::Ref<Engine::ParticleSystem> _ReloadSpark, _ShellDrop;
    Engine::Ref<Engine::SceneObject> _EmptyNotice;  // optional; visible while the magazine is empty

    Engine::Ref<WeaponController> _linkedWeapon;
    Engine::Vec3 _idlePos;
    int _lastAmmo = -1;
    float _normalAlpha = 1;
};

}  // namespace Kelmar::UI
