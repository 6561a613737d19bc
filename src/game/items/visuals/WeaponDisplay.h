#pragma once
#include <optional>
#include <vector>

#include "framework/data/SerializableValues.h"
#include "game/items/kinds/WeaponItem.h"
#include "game/items/model/ItemDisplay.h"

namespace Engine {
class Animator;
class BoxCollider;
}  // namespace Engine
namespace Kelmar {
class AttachmentPointsMapping;
}
namespace Kelmar::Items::Weapons::Runtime {
class WeaponController;
}

namespace Kelmar::Items::Weapons {
class WeaponVisual;

// Shows a weapon with its active skin on a character.
class WeaponDisplay : public _Common::ItemDisplay<WeaponItem> {
public:
    static void Describe(Engine::TypeBuilder<WeaponDisplay>& type);
    void PlayShootAnim(Engine::Ref<Engine::Transform> projectileTransform);

protected:
    void OnItemLinked(WeaponItem& weapon) override;
    void OnItemWillUnlink(WeaponItem& weapon) override;

private:
    struct WeaponSequenceEntry {
        Engine::Ref<Weapons::WeaponVisual> WeaponVisual;
        std::optional<Orvik::DataStructures::AnimatorParameter> AnimatorTrigger;
        Engine::Ref<Utils::SignalHolder> SignalToDispatch;
    };
    void SpawnAttachments(const WeaponDefinition& definition);
    void SetUpAttachment(Engine::SceneObject& attachment) const;
    void IgnoreCollisionsWithOwner(const Engine::SceneObject& attachment) const;
    void AddFireEvents(const WeaponAttachment& attachment, Engine::Ref<Weapons::WeaponVisual> visual);
    void ApplyActiveSkin();

    Engine::Ref<AttachmentPointsMapping> _AttachmentPointsMapping;
    Engine::Ref<Runtime::WeaponController> _WeaponController;       // optional; fires the weapon
    std::vector<Engine::Ref<Engine::BoxCollider>> _OwnerColliders;  // colliders of the character; the weapon does not collide with them
    Engine::Ref<Engine::Animator> _SelectScreenAnimator;
    bool _OffscreenRender = false;  // true to put the weapon on the layer "Offscreen"
    bool useLODs = false;           // true to use the weapon's low-detail mesh, if it has one

    std::vector<Engine::Ref<Engine::SceneObject>> _spawnedAttachments;
    std::vector<WeaponSequenceEntry> _weaponSequence;
    std::size_t _currentWeaponSequenceIndex = 0;  // index of the entry for the next shot
};

class ActiveWeaponApplier : public _Common::ActiveItemApplier<WeaponItem> {  // shows the weapon that the hero holds
public:
    static void Describe(Engine::TypeBuilder<ActiveWeaponApplier>& type) { type.Base<ActiveItemApplier>(); }
};

}  // namespace Kelmar::Items::Weapons
