#pragma once
#include <vector>

#include "game/items/kinds/WeaponSkinDefinition.h"
#include "game/items/model/ItemStates.h"

namespace Kelmar::Items::Weapons {

class WeaponStateData : public _Common::ItemStateData {
public:
    using Skin = Engine::Ref<WeaponSkins::WeaponSkinDefinition>;
    static void Describe(Engine::TypeBuilder<WeaponStateData>& type);

    Skin ActiveSkin() const { return _activeSkin; }  // null means the default skin of the weapon
    void SetActiveSkin(Skin skin);
    std::vector<Skin>& OwnedSkins() { return _ownedSkins; }
    bool IsSkinOwned(Skin skin) const;
    void SetSkinOwned(Skin skin, bool isOwned);

    Engine::Signal<> SignalActiveSkinChanged;

private:
    std::vector<Skin> _ownedSkins;
    Skin _activeSkin;
};

}  // namespace Kelmar::Items::Weapons
