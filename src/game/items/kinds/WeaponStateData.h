#pragma once
#include <vector>

#include "game/items/kinds/WeaponSkinDefinition.h"
#include "game/items/model/ItemStates.h"

namespace Kelmar::Items::Weapons {

class WeaponStateData : public _Common::ItemStateData {
public:
    using Skin = Engine::Ref<WeaponSkins::WeaponSkinDefinition>;
    static void Describe(Engine::TypeBuilder<WeaponStateData>& type);

    Skin ActiveSkin() const { return _activeSkin; }  // null: the weapon's default skin
    void SetActiveSkin(Skin skin);
    std::vector<Skin>& OwnedSkins() { return _ownedSkins; }
    bool IsSkinOwned(Skin skin) const;
    void SetSkinOwned(Skin skin, bool isOwned);  // requests a save only if this changes anything

    Engine::Signal<> SignalActiveSkinChanged;

private:
    std::vector<Skin> _ownedSkins;
    Skin _activeSkin;
};

}  // namespace Kelmar::Items::Weapons
