#pragma once
#include <limits>

#include "framework/data/SerializableValues.h"
#include "framework/data/Variables.h"
#include "game/items/kinds/WeaponSkinDefinition.h"

namespace Kelmar {
class AttachmentPointID;
}
namespace Kelmar::Items::Weapons::Runtime {
class ProjectileController;
}
namespace Kelmar::Utils {
class SignalHolder;
}
namespace Kelmar::Items::Weapons {

class WeaponCategory : public _Common::ItemCategory {
public:
    static void Describe(Engine::TypeBuilder<WeaponCategory>& type);
};

struct WeaponFireEvent {  // a shot can trigger an animation of the hero and a signal
    static void Describe(Engine::TypeBuilder<WeaponFireEvent>& type);
    Orvik::Utils::ToggleableField<Orvik::DataStructures::AnimatorParameter> AnimatorTrigger{{}, false};
    Orvik::Utils::ToggleableField<Engine::Ref<Utils::SignalHolder>> SignalToDispatch{{}, false};
};
struct WeaponAttachment {  // a visible part of the weapon, with the point of the character's rig where it is attached
    static void Describe(Engine::TypeBuilder<WeaponAttachment>& type);
    Engine::Ref<Kelmar::AttachmentPointID> AttachmentPointID;
    Engine::Ref<Engine::SceneObject> Template;
    // Each shot triggers the next event. The events of all attachments form one list, which starts again after its last event.
    // An attachment with a WeaponVisual but without events takes one turn, in which only its effects are played.
    std::vector<WeaponFireEvent> WeaponFireEvents;
};

class WeaponDefinition : public _Common::ItemDefinitionOf<WeaponCategory>, public _Common::IHasRarity {
public:
    static void Describe(Engine::TypeBuilder<WeaponDefinition>& type);

    const std::vector<WeaponAttachment>& AttachmentDefinitions() const { return attachmentDefinitions; }
    Engine::Ref<Runtime::ProjectileController> ProjectileTemplate() const { return projectileTemplate; }
    int MagazineCapacity() const { return magazineCapacity; }
    int PierceCount() const { return pierceCount; }          // a projectile stops after piercing this many targets
    int BulletsPerBurst() const { return bulletsPerBurst; }  // number of shots per tap
    int Damage() const { return damage; }                    // hit points that a boss loses with each hit
    Engine::Ref<WeaponSkins::WeaponSkinDefinition> DefaultSkin() const { return defaultSkin; }
    bool Sound_on_first_shot_only() const { return sound_on_first_shot_only; }

    Engine::Ref<Engine::SceneObject> GetThumbnailTemplate() const override;  // by default, the template of the first attachment
    std::string ItemTypeIDForAnalytics() const override { return "weapon"; }
    _Common::RewardRarity Rarity() const override { return Category() ? Category()->Rarity() : _Common::RewardRarity::Common; }

private:
    std::vector<WeaponAttachment> attachmentDefinitions;
    Engine::Ref<Runtime::ProjectileController> projectileTemplate;
    int magazineCapacity = 7, pierceCount = std::numeric_limits<int>::max(), bulletsPerBurst = 1, damage = 1;
    Engine::Ref<WeaponSkins::WeaponSkinDefinition> defaultSkin;  // the player gets this skin with the weapon
    Orvik::Utils::ToggleableField<Engine::Ref<Engine::SceneObject>> thumbnailTemplateOverride{{}, false};
    bool sound_on_first_shot_only = false;
};

class WeaponDefinitionsTranslator : public _Common::AItemDefinitionsTranslator<WeaponDefinition> {
public:
    static void Describe(Engine::TypeBuilder<WeaponDefinitionsTranslator>& type) { type.Base<AItemDefinitionsTranslator>(); }
};
class WeaponSkinDefinitionVariable : public Orvik::DataStructures::Variables::AVariableOf<Engine::Ref<WeaponSkins::WeaponSkinDefinition>> {
public:
    static void Describe(Engine::TypeBuilder<WeaponSkinDefinitionVariable>& type) { type.Base<AVariableOf>(); }
};
class WeaponDefinitionVariable : public Orvik::DataStructures::Variables::AVariableOf<Engine::Ref<WeaponDefinition>> {
public:
    static void Describe(Engine::TypeBuilder<WeaponDefinitionVariable>& type);
};

}  // namespace Kelmar::Items::Weapons
