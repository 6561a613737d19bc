#pragma once
#include <string_view>
#include <vector>

#include "engine/core/Routine.h"
#include "engine/motion/AnimatorController.h"
#include "engine/scene/Component.h"

namespace Engine {
class LineRenderer;
class ParticleSystem;
class SkinnedRenderer;
}  // namespace Engine

namespace Kelmar::Characters::Hero {

// Sounds and visual effects of the hero's body. Sits beside his animator, whose clips and states call it. Also lets him drop in from above
// when the gameplay screen opens, and leave afterimages in slow motion.
class HeroAnimFx : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<HeroAnimFx>& type);

    // Called by animation clips.
    void Step();
    void WallClimb(int);
    void MagazineDrop();
    void ReloadClick() {}
    // Called by animator states, through PlayFxBehaviour.
    void Land();
    void Jump();
    void WallJump();
    void Reload();
    // Called by HeroAnimator and WeaponController.
    void SlowMoToggle(bool slowMoActive);
    void Throw(bool lastAmmo);  // hides the weapon for a moment or, if `lastAmmo`, until it is reloaded
    void ResetWpnVisual();

    void FlyIn();                // queued with the pop-ups, so that no pop-up covers him
    Engine::Routine AimTrail();  // while it runs, a second line shows where the laser is turning to

    bool TrailEnabled = true;  // whether afterimages are shown; the player's setting

protected:
    void OnWake() override;
    void OnStart() override;

private:
    void PlayGroundSound(std::string_view soundGroup) const;
    void PlayBodySound(std::string_view soundGroup) const;
    static bool HasSoftSounds();
    Engine::Routine ThrowRoutine(bool lastAmmo);
    Engine::Routine ReloadRoutine();
    Engine::Routine AfterimagesRoutine();

    Engine::Ref<Engine::Animator> _myAnimator;
    Engine::Ref<Engine::SkinnedRenderer> _renderer;
    Engine::Ref<Engine::ParticleSystem> _runParticles, _landParticles, _jumpParticles;
    std::vector<Engine::Ref<Engine::ParticleSystem>> _reloadFx, wallJumpParticles;
    Engine::Ref<Engine::Transform> particleParent;
    Engine::Ref<Engine::SceneObject> trail;     // shown during the fly-in; null: there is no fly-in
    Engine::Ref<Engine::Transform> cloneTrail;  // its children are the afterimages
    Engine::Ref<Engine::SceneObject> throwFx;
    std::vector<Engine::Ref<Engine::SceneObject>> weapons;

    // For AimTrail(), which does nothing if one of them is null.
    Engine::Ref<Engine::Transform> yawTransform, laserPivot;
    Engine::Ref<Engine::LineRenderer> aimLaser, laserTrail;

    bool _isSlowMoActive = false;
    Engine::RoutineHandle _throwRoutine;
};

}  // namespace Kelmar::Characters::Hero

namespace Kelmar {

class PlayFxBehaviour : public Engine::AnimatorStateBehaviour {  // plays effects of HeroAnimFx when a state is entered
public:
    static void Describe(Engine::TypeBuilder<PlayFxBehaviour>& type);
    void OnStateEntered(Engine::Animator& animator) override;

private:
    bool jump = false, land = false, walljump = false, reload = false;
};

}  // namespace Kelmar
