#pragma once
#include <vector>

#include "game/playback/characters/BaseCharacterController.h"

namespace Engine {
class Animator;
class Mesh;
class SkinnedRenderer;
}  // namespace Engine

namespace Kelmar {

// Must not be shot: that loses the level. Once the hero has passed, she is saved: shots fly through her, and
// neither barrels nor crates harm her.
class HostageCharacterController : public BaseNonPlayerCharacterController {
public:
    static void Describe(Engine::TypeBuilder<HostageCharacterController>& type);

    bool IsAwake() const override { return _isAwake; }
    void WakeUp() override { _isAwake = true; }
    bool IsSaved() const { return _isSaved; }
    void SaveHostage();
    void Kill() { OnKilled(); }  // by something that has called Die already
    void OnProjectileHit(const ProjectileHitInfo& hitInfo, bool& decrementPierce, bool& forceStopProjectile) override;
    void OnExplosionHit() override;

protected:
    void OnStart() override;
    void OnKilled() override;

private:
    Engine::Ref<Engine::SceneObject> helpBubble, heartBubble;
    Engine::Ref<Engine::Animator> animator;
    std::vector<Engine::Ref<Engine::Mesh>> meshVariants;
    Engine::Ref<Engine::SkinnedRenderer> charRenderer;
    bool _isAwake = false, _isSaved = false;
};

}  // namespace Kelmar
