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

// Puts a weapon into a figure's hands, in its active skin. Its shots go round: each plays the effects of one visible part, moves the hero
// and tells who listens, then it is the next one's turn.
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
    void SetUp(Engine::SceneObject& attachment) const;
    void AddShots(const WeaponAttachment& attachment, Engine::Ref<Weapons::WeaponVisual> visual);
    void ApplyActiveSkin();

    Engine::Ref<AttachmentPointsMapping> _AttachmentPointsMapping;
    Engine::Ref<Runtime::WeaponController> _WeaponController;       // shoots with the weapon; optional
    std::vector<Engine::Ref<Engine::BoxCollider>> _OwnerColliders;  // that the weapon must not push
    Engine::Ref<Engine::Animator> _SelectScreenAnimator;
    bool _OffscreenRender = false;  // only cameras for pictures see it
    bool useLODs = false;

    std::vector<Engine::Ref<Engine::SceneObject>> _spawnedAttachments;
    std::vector<WeaponSequenceEntry> _weaponSequence;
    std::size_t _currentWeaponSequenceIndex = 0;  // goes on with the next weapon
};

class ActiveWeaponApplier : public _Common::ActiveItemApplier<WeaponItem> {  // the figure holds what the hero holds
public:
    static void Describe(Engine::TypeBuilder<ActiveWeaponApplier>& type) { type.Base<ActiveItemApplier>(); }
};

}  // namespace Kelmar::Items::Weapons
