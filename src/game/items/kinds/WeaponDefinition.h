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

struct WeaponFireEvent {  // what a shot triggers, both optional: an animation of the hero and a signal
    static void Describe(Engine::TypeBuilder<WeaponFireEvent>& type);
    Orvik::Utils::ToggleableField<Orvik::DataStructures::AnimatorParameter> AnimatorTrigger{{}, false};
    Orvik::Utils::ToggleableField<Engine::Ref<Utils::SignalHolder>> SignalToDispatch{{}, false};
};
struct WeaponAttachment {  // a visible part of the weapon, and the point of a character that it is attached to
    static void Describe(Engine::TypeBuilder<WeaponAttachment>& type);
    Engine::Ref<Kelmar::AttachmentPointID> AttachmentPointID;
    Engine::Ref<Engine::SceneObject> Template;
    std::vector<WeaponFireEvent> WeaponFireEvents;  // the weapon's shots go through the events of all attachments in turn
};

class WeaponDefinition : public _Common::ItemDefinitionOf<WeaponCategory>, public _Common::IHasRarity {
public:
    static void Describe(Engine::TypeBuilder<WeaponDefinition>& type);

    const std::vector<WeaponAttachment>& AttachmentDefinitions() const { return attachmentDefinitions; }
    Engine::Ref<Runtime::ProjectileController> ProjectileTemplate() const { return projectileTemplate; }
    int MagazineCapacity() const { return magazineCapacity; }
    int PierceCount() const { return pierceCount; }          // how many hit boxes one shot can pass through
    int BulletsPerBurst() const { return bulletsPerBurst; }  // shots per tap
    int Damage() const { return damage; }                    // of one shot, to a boss
    Engine::Ref<WeaponSkins::WeaponSkinDefinition> DefaultSkin() const { return defaultSkin; }
    bool Sound_on_first_shot_only() const { return sound_on_first_shot_only; }

    Engine::Ref<Engine::SceneObject> GetThumbnailTemplate() const override;  // the first attachment, unless there is an override
    std::string ItemTypeIDForAnalytics() const override { return "weapon"; }
    _Common::RewardRarity Rarity() const override { return Category() ? Category()->Rarity() : _Common::RewardRarity::Common; }

private:
    std::vector<WeaponAttachment> attachmentDefinitions;
    Engine::Ref<Runtime::ProjectileController> projectileTemplate;
    int magazineCapacity = 7, pierceCount = std::numeric_limits<int>::max(), bulletsPerBurst = 1, damage = 1;
    Engine::Ref<WeaponSkins::WeaponSkinDefinition> defaultSkin;  // owned by everybody who owns the weapon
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
