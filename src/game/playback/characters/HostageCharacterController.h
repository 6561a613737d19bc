#pragma once
#include <vector>

#include "game/playback/characters/BaseCharacterController.h"

namespace Engine {
class Animator;
class Mesh;
class SkinnedRenderer;
}  // namespace Engine

namespace Kelmar {

// A hostage whom the hero must not kill. Once she is saved, projectiles fly through her. Explosions and falling objects still kill her.
class HostageCharacterController : public BaseNonPlayerCharacterController {
public:
    static void Describe(Engine::TypeBuilder<HostageCharacterController>& type);

    bool IsAwake() const override { return _isAwake; }
    void WakeUp() override { _isAwake = true; }
    void Die() override { BaseCharacterController::Die(); }  // unlike a beaten enemy, a dizzy hostage keeps her halo
    bool IsSaved() const { return _isSaved; }
    void SaveHostage();
    void Kill() { OnKilled(); }  // reports the hostage's death, which Die() does not do; call Die() first
    void OnProjectileHit(const ProjectileHitInfo& hitInfo, bool& usesPierce, bool& stopsProjectile) override;

protected:
    void OnStart() override;
    void OnKilled() override;

private:
    Engine::Ref<Engine::SceneObject> helpBubble, heartBubble;
    Engine::Ref<Engine::SceneObject> dizzyStars;  // optional; circle around the hostage's head after she was hit
    Engine::Ref<Engine::Animator> animator;
    std::vector<Engine::Ref<Engine::Mesh>> meshVariants;
    Engine::Ref<Engine::SkinnedRenderer> charRenderer;
    bool _isAwake = false, _isSaved = false;
};

}  // namespace Kelmar
