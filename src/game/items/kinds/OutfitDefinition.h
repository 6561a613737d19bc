#pragma once
#include "framework/data/ListFilterType.h"
#include "framework/data/Variables.h"
#include "framework/saving/conditions/Conditions.h"
#include "game/items/kinds/OutfitStateData.h"
#include "game/items/model/ItemRewards.h"

namespace Engine {
class Material;
class Mesh;
}  // namespace Engine
namespace Kelmar::Items::Outfits {

enum class OutfitUnlockType : int { Standard = 0, BossFight = 1, PackBundle = 2, PreUnlocked = 3, StoryEvent = 4 };
inline std::array<Engine::EnumName, 5> EnumNames(OutfitUnlockType) {
    return {{{"Standard", 0}, {"BossFight", 1}, {"PackBundle", 2}, {"PreUnlocked", 3}, {"StoryEvent", 4}}};
}

class OutfitCategory : public _Common::ItemCategory {
public:
    static void Describe(Engine::TypeBuilder<OutfitCategory>& type) { type.Base<ItemCategory>(); }
};

class OutfitDefinition : public _Common::ItemDefinitionOf<OutfitCategory> {  // the mesh, material and colours of the hero or a boss
public:
    static void Describe(Engine::TypeBuilder<OutfitDefinition>& type);

    Engine::Ref<Engine::Mesh> MainMesh() const { return mainMesh; }
    Engine::Ref<Engine::Mesh> LodMesh() const { return lodMesh; }
    Engine::Ref<Engine::Material> MainMaterial() const { return mainMaterial; }
    const std::vector<Engine::Color>& DefaultColors() const { return defaultColors; }
    // Number of body colours that the player can change. The colour of the cape can always be changed.
    int CustomizableColors() const { return customizableColors; }
    OutfitUnlockType UnlockType() const { return _UnlockType; }
    void SetUnlockType(OutfitUnlockType type) { _UnlockType = type; }
    int BossPriority() const { return _BossPriority; }  // bosses with lower values are fought first
    Engine::Ref<Engine::SceneObject> GetThumbnailTemplate() const override { return {}; }
    std::string ItemTypeIDForAnalytics() const override { return "character"; }

private:
    Engine::Ref<Engine::Mesh> mainMesh, lodMesh;
    Engine::Ref<Engine::Material> mainMaterial;
    std::vector<Engine::Color> defaultColors = std::vector<Engine::Color>(4, Engine::Color{0, 0, 0, 0});
    int customizableColors = 4;
    OutfitUnlockType _UnlockType = OutfitUnlockType::Standard;
    int _BossPriority = 1000;
};
class OutfitDefinitionsTranslator : public _Common::AItemDefinitionsTranslator<OutfitDefinition> {
public:
    static void Describe(Engine::TypeBuilder<OutfitDefinitionsTranslator>& type) { type.Base<AItemDefinitionsTranslator>(); }
};
class OutfitDefinitionVariable : public Orvik::DataStructures::Variables::AVariableOf<Engine::Ref<OutfitDefinition>> {
public:
    static void Describe(Engine::TypeBuilder<OutfitDefinitionVariable>& type) { type.Base<AVariableOf>(); }
};

struct OutfitColorUtils {
    // Returns the colour from `colorOverrides`, or else the outfit's default colour. If there is neither, returns a transparent colour.
    static Engine::Color GetOutfitColor(const OutfitDefinition& outfit, const OutfitCustomColorsData* colorOverrides, int slotIndex);
};

class OutfitItem : public _Common::Item<OutfitDefinition, OutfitStateData> {
public:
    static constexpr std::string_view RewardName = "OftRew";
    using Item::Item;

    bool IsBoss() const { return Definition().UnlockType() == OutfitUnlockType::BossFight; }
    int BossPriority() const { return Definition().BossPriority(); }
    bool BossBeaten() const { return StateData().BossBeaten(); }
    void SetBossBeaten(bool beaten) { StateData().SetBossBeaten(beaten); }
    int TimesOffered() const { return StateData().TimesOffered(); }
    void SetTimesOffered(int times) { StateData().SetTimesOffered(times); }
    bool IsAvailableForUnlock() const {
        const bool isBeatenBoss = IsBoss() && BossBeaten();
        const bool canBeUnlocked = isBeatenBoss || Definition().UnlockType() == OutfitUnlockType::Standard;
        return canBeUnlocked && !IsOwned();
    }
    Engine::Color GetOutfitColor(int slot) const {
        return OutfitColorUtils::GetOutfitColor(Definition(), &StateData().CustomColorsData(), slot);
    }
    OutfitCustomColorsData::Color GetOutfitColorDef(int slot) const;  // null means the default colour
    void SetCustomColor(int slot, OutfitCustomColorsData::Color color) { StateData().SetCustomColor(slot, color); }
    OutfitCustomColorsData& CustomColorOverrides() { return StateData().CustomColorsData(); }
    Engine::Signal<>& SignalOnCustomColorsChanged() { return StateData().SignalOnCustomColorsChanged(); }
};
class OutfitItemsManager : public _Common::ItemsManager<OutfitItem> {
public:
    static void Describe(Engine::TypeBuilder<OutfitItemsManager>& type) { type.Base<ItemsManager>(); }
};
using OutfitRewardInstance = _Common::ItemRewardInstance<OutfitItem>;
using OutfitRewardClaimer = _Common::ItemRewardInstanceClaimer<OutfitItem>;

}  // namespace Kelmar::Items::Outfits
namespace Kelmar::Entities::Conditions {

// With a blacklist, true if the player owns none of _Outfits. With a whitelist, true if he owns no outfits except those in _Outfits.
class OutfitOwnedCondition : public Orvik::Conditions::ICondition {
public:
    static void Describe(Engine::TypeBuilder<OutfitOwnedCondition>& type);
    bool Evaluate() const override;

private:
    Orvik::Utils::ListFilterType _FilterType = Orvik::Utils::ListFilterType::Blacklist;
    std::vector<Engine::Ref<Items::Outfits::OutfitDefinition>> _Outfits;
};

}  // namespace Kelmar::Entities::Conditions
