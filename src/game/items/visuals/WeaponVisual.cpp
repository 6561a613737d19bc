#include "game/items/visuals/WeaponVisual.h"

#include <glm/gtc/constants.hpp>

#include "engine/core/Math.h"
#include "engine/core/Time.h"
#include "engine/render/MeshHolder.h"
#include "engine/render/ParticleSystem.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "game/items/kinds/WeaponSkinDefinition.h"
#include "game/playback/effects/SmokeTrail.h"
#include "game/utils/SignalHolder.h"

using namespace Engine;

namespace Kelmar::Items::Weapons {

void WeaponShootEffect::Describe(TypeBuilder<WeaponShootEffect>& type) {
    type.Field<&WeaponShootEffect::shootSignal>("shootSignal")
        .Field<&WeaponShootEffect::muzzleFlash>("muzzleFlash")
        .Field<&WeaponShootEffect::muzzleByProjectile>("muzzleByProjectile")
        .Field<&WeaponShootEffect::smokeTrail>("smokeTrail");
}
void WeaponShootEffect::OnShoot(Ref<Transform> projectileSpawnPoint) const {
    if (muzzleFlash) PlayMuzzleFlash(projectileSpawnPoint);
    if (smokeTrail) smokeTrail->Shot();
}
void WeaponShootEffect::PlayMuzzleFlash(Ref<Transform> projectileSpawnPoint) const {
    muzzleFlash->Stop();  // stop the previous flash, so that Play() starts a new one
    if (muzzleByProjectile) {
        muzzleFlash->GetTransform().SetPosition(projectileSpawnPoint->Position());
        muzzleFlash->GetTransform().SetRotation(projectileSpawnPoint->Rotation());
    }
    muzzleFlash->Play();
}

void WeaponVisual::Describe(TypeBuilder<WeaponVisual>& type) {
    type.Base<Component>()
        .Field<&WeaponVisual::weaponShootFx>("weaponShootFx")
        .Field<&WeaponVisual::mainMesh>("mainMesh")
        .Field<&WeaponVisual::slideMesh>("slideMesh")
        .Field<&WeaponVisual::LODmesh>("LODmesh")
        .Field<&WeaponVisual::renderers>("renderers")
        .Field<&WeaponVisual::squashAnim>("squashAnim")
        .Field<&WeaponVisual::animSpd>("animSpd");
}
void WeaponVisual::OnStart() {
    if (mainMesh) {
        mainScale = mainMesh->LocalScale();
        squashScale = mainScale * Vec3(1, 1 / squashAnim, squashAnim);
    }
    if (slideMesh) slidePos = slideMesh->LocalPosition();
}

void WeaponVisual::OnShoot(Ref<Utils::SignalHolder> shootSignal, Ref<Transform> projectileSpawnPoint) {
    for (const WeaponShootEffect& effect : weaponShootFx) {
        // An effect without a signal is played for every shot. A shot without a signal plays all effects.
        const bool isForThisShot = !shootSignal || !effect.shootSignal || effect.shootSignal == shootSignal;
        if (isForThisShot) effect.OnShoot(projectileSpawnPoint);
    }

    // Start the squash animation if the weapon has a mesh to animate.
    const bool hasAnimatedMesh = mainScale.x != 0 || slidePos.x != 0;
    if (!hasAnimatedMesh) return;
    SetEnabled(true);
    animationT = 0;
}
void WeaponVisual::OnFrame() {
    const bool isOver = animationT >= 1;
    if (!isOver) animationT += Time::UnscaledDelta() * animSpd;
    const float squash = isOver ? 0 : Math::Clamp01(std::sin(animationT * glm::pi<float>()));
    if (mainScale.x != 0) mainMesh->SetLocalScale(Math::Lerp(mainScale, squashScale, squash));
    if (isOver) SetEnabled(false);
}

void WeaponVisual::ApplySkin(Ref<WeaponSkins::WeaponSkinDefinition> skin, bool isThumbnail, bool useLowDetailMesh) {
    if (!skin) return;
    ApplyMaterial(*skin, isThumbnail);
    if (useLowDetailMesh && LODmesh && mainMesh) ShowLowDetailMesh();
}
void WeaponVisual::ApplyMaterial(const WeaponSkins::WeaponSkinDefinition& skin, bool isThumbnail) {
    const bool usesThumbnailMaterial = isThumbnail && skin.MaterialOverrideForThumbnail();
    const Ref<Material> material = usesThumbnailMaterial ? skin.MaterialOverrideForThumbnail() : skin.Material();
    for (const Ref<Renderer>& renderer : renderers)
        if (renderer) renderer->SetMaterial(material);
}
void WeaponVisual::ShowLowDetailMesh() {
    // The low-detail mesh replaces the main mesh and all of its children.
    const Ref meshHolder(mainMesh->Get<MeshHolder>());
    meshHolder->SetMesh(LODmesh);
    for (Transform& child : mainMesh->Children()) child.GetSceneObject().SetActive(false);
}

}  // namespace Kelmar::Items::Weapons
