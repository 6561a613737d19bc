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

// Attaches a weapon to a character and shows it in its active skin. The fire events of all its attachments form one sequence: each shot
// takes the next entry, which plays the effects of that attachment and may trigger an animation of the hero and a signal.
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
    void AddFireEvents(const WeaponAttachment& attachment, Engine::Ref<Weapons::WeaponVisual> visual);
    void ApplyActiveSkin();

    Engine::Ref<AttachmentPointsMapping> _AttachmentPointsMapping;
    Engine::Ref<Runtime::WeaponController> _WeaponController;       // fires the weapon; optional
    std::vector<Engine::Ref<Engine::BoxCollider>> _OwnerColliders;  // ignore collisions with the weapon
    Engine::Ref<Engine::Animator> _SelectScreenAnimator;
    bool _OffscreenRender = false;  // uses the layer "Offscreen", which only cameras for pictures see
    bool useLODs = false;

    std::vector<Engine::Ref<Engine::SceneObject>> _spawnedAttachments;
    std::vector<WeaponSequenceEntry> _weaponSequence;
    std::size_t _currentWeaponSequenceIndex = 0;  // not reset when the weapon changes
};

class ActiveWeaponApplier : public _Common::ActiveItemApplier<WeaponItem> {  // shows the weapon that the hero holds
public:
    static void Describe(Engine::TypeBuilder<ActiveWeaponApplier>& type) { type.Base<ActiveItemApplier>(); }
};

}  // namespace Kelmar::Items::Weapons
