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

// Plays the sounds and visual effects of the hero's body. Must be on the same object as the hero's animator, whose clips and states call
// some of these functions.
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
    void Throw(bool lastAmmo);  // hides the weapon for a moment; if `lastAmmo` is true, until the weapon is reloaded
    void ResetWpnVisual();      // shows the weapon again

    void FlyIn();                // lets the hero drop into the level from above, after the pop-ups that are already queued
    Engine::Routine AimTrail();  // draws a second line ahead of the aim laser when the aim turns; only tests start it

    bool TrailEnabled = true;  // the player's setting: whether afterimages are shown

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
    void RotateLaserTrail(const Engine::Quat& previousAimRotation, const Engine::Quat& aimRotation);

    Engine::Ref<Engine::Animator> _myAnimator;
    Engine::Ref<Engine::SkinnedRenderer> _renderer;
    Engine::Ref<Engine::ParticleSystem> _runParticles, _landParticles, _jumpParticles;
    std::vector<Engine::Ref<Engine::ParticleSystem>> _reloadFx, wallJumpParticles;
    Engine::Ref<Engine::Transform> particleParent;
    Engine::Ref<Engine::SceneObject> trail;     // the streak behind the hero while he flies in; if null, he does not fly in
    Engine::Ref<Engine::Transform> cloneTrail;  // parent of the afterimages
    Engine::Ref<Engine::SceneObject> throwFx;
    std::vector<Engine::Ref<Engine::SceneObject>> weapons;

    // AimTrail() needs these four references and does nothing if one of them is null.
    Engine::Ref<Engine::Transform> yawTransform, laserPivot;
    Engine::Ref<Engine::LineRenderer> aimLaser, laserTrail;

    bool _isSlowMoActive = false;
    Engine::RoutineHandle _throwRoutine;
};

}  // namespace Kelmar::Characters::Hero

namespace Kelmar {

// Plays the selected effects of HeroAnimFx when the animator enters the state.
class PlayFxBehaviour : public Engine::AnimatorStateBehaviour {
public:
    static void Describe(Engine::TypeBuilder<PlayFxBehaviour>& type);
    void OnStateEntered(Engine::Animator& animator) override;

private:
    bool jump = false, land = false, walljump = false, reload = false;
};

}  // namespace Kelmar
