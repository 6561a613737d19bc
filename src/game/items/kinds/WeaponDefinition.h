#pragma once
#include <limits>

#include "framework/data/Variables.h"
#include "game/items/kinds/WeaponSkinDefinition.h"

namespace Kelmar::Items::Weapons::Runtime {
class ProjectileController;
}
namespace Kelmar::Items::Weapons {

class WeaponCategory : public _Common::ItemCategory {
public:
    static void Describe(Engine::TypeBuilder<WeaponCategory>& type);
};

class WeaponDefinition : public _Common::ItemDefinitionOf<WeaponCategory> {
public:
    static void Describe(Engine::TypeBuilder<WeaponDefinition>& type);

    Engine::Ref<Runtime::ProjectileController> ProjectileTemplate() const { return projectileTemplate; }
    int MagazineCapacity() const { return magazineCapacity; }
    int PierceCount() const { return pierceCount; }          // how many hit boxes one shot goes through
    int BulletsPerBurst() const { return bulletsPerBurst; }  // shots for one tap
    int Damage() const { return damage; }                    // what one shot takes from a boss
    Engine::Ref<WeaponSkins::WeaponSkinDefinition> DefaultSkin() const { return defaultSkin; }
    bool Sound_on_first_shot_only() const { return sound_on_first_shot_only; }

    Engine::Ref<Engine::SceneObject> GetThumbnailTemplate() const override { return {}; }
    std::string ItemTypeIDForAnalytics() const override { return "weapon"; }

private:
    Engine::Ref<Runtime::ProjectileController> projectileTemplate;
    int magazineCapacity = 7, pierceCount = std::numeric_limits<int>::max(), bulletsPerBurst = 1, damage = 1;
    Engine::Ref<WeaponSkins::WeaponSkinDefinition> defaultSkin;  // which every owner of the weapon has
    bool sound_on_first_shot_only = false;
};

class WeaponDefinitionsTranslator : public _Common::AItemDefinitionsTranslator<WeaponDefinition> {
public:
    static void Describe(Engine::TypeBuilder<WeaponDefinitionsTranslator>& type) { type.Base<AItemDefinitionsTranslator>(); }
};
class WeaponDefinitionVariable : public Orvik::DataStructures::Variables::AVariableOf<Engine::Ref<WeaponDefinition>> {
public:
    static void Describe(Engine::TypeBuilder<WeaponDefinitionVariable>& type);
};

}  // namespace Kelmar::Items::Weapons
