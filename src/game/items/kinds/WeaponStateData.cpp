#include "game/items/kinds/WeaponStateData.h"

#include <algorithm>

using namespace Engine;

namespace Kelmar::Items::Weapons {

void WeaponStateData::Describe(TypeBuilder<WeaponStateData>& type) {
    type.Base<ItemStateData>().JsonName("wn").Json<&WeaponStateData::_ownedSkins>("skns").Json<&WeaponStateData::_activeSkin>("skn");
}
void WeaponStateData::SetActiveSkin(Skin skin) {
    _activeSkin = skin;
    InvokeSave();
    SignalActiveSkinChanged.Dispatch();
}
bool WeaponStateData::IsSkinOwned(Skin skin) const { return std::find(_ownedSkins.begin(), _ownedSkins.end(), skin) != _ownedSkins.end(); }
void WeaponStateData::SetSkinOwned(Skin skin, bool isOwned) {
    if (IsSkinOwned(skin) == isOwned) return;
    if (isOwned)
        _ownedSkins.push_back(skin);
    else
        std::erase(_ownedSkins, skin);
    InvokeSave();
}

}  // namespace Kelmar::Items::Weapons
