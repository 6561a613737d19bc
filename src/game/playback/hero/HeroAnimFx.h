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

// Sounds, dust and tricks of the hero's body. Stands beside his animator, whose clips and states call it. When the levels' screen opens
// he drops in from above; in slow motion he leaves afterimages behind.
class HeroAnimFx : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<HeroAnimFx>& type);

    // From clips.
    void Step();
    void WallClimb(int);
    void MagazineDrop();
    void ReloadClick() {}
    // From states.
    void Land();
    void Jump();
    void WallJump();
    void Reload();
    // From the animator and the weapon.
    void SlowMoToggle(bool slowMoActive);
    void Throw(bool lastAmmo);  // hides the weapon for a moment; without ammunition until it is reloaded
    void ResetWpnVisual();

    void FlyIn();                // in turn with the pop-ups
    Engine::Routine AimTrail();  // while it runs, a second line leans from the laser towards where that turns

    bool TrailEnabled = true;  // afterimages, as the player has set it

protected:
    void OnWake() override;
    void OnStart() override;

private:
    void PlayBelow(std::string_view soundGroup) const;
    void PlayHere(std::string_view soundGroup) const;
    static bool HasSoftSounds();
    Engine::Routine ThrowRoutine(bool lastAmmo);
    Engine::Routine ReloadRoutine();
    Engine::Routine AfterimagesRoutine();

    Engine::Ref<Engine::Animator> _myAnimator;
    Engine::Ref<Engine::SkinnedRenderer> _renderer;
    Engine::Ref<Engine::ParticleSystem> _runParticles, _landParticles, _jumpParticles;
    std::vector<Engine::Ref<Engine::ParticleSystem>> _reloadFx, wallJumpParticles;
    Engine::Ref<Engine::Transform> particleParent;
    Engine::Ref<Engine::SceneObject> trail;     // the streak of the fly-in; none: he stands there from the beginning
    Engine::Ref<Engine::Transform> cloneTrail;  // its children are the afterimages
    Engine::Ref<Engine::SceneObject> throwFx;
    std::vector<Engine::Ref<Engine::SceneObject>> weapons;

    Engine::Ref<Engine::Transform> yawTransform, laserPivot;
    Engine::Ref<Engine::LineRenderer> aimLaser, laserTrail;  // none: no AimTrail

    bool _isSlowMoActive = false;
    Engine::RoutineHandle _throwRoutine;
};

}  // namespace Kelmar::Characters::Hero

namespace Kelmar {

class PlayFxBehaviour : public Engine::AnimatorStateBehaviour {  // what is heard and seen as a state begins
public:
    static void Describe(Engine::TypeBuilder<PlayFxBehaviour>& type);
    void OnStateEntered(Engine::Animator& animator) override;

private:
    bool jump = false, land = false, walljump = false, reload = false;
};

}  // namespace Kelmar
