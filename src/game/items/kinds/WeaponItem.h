#pragma once
#include "game/items/kinds/WeaponDefinition.h"
#include "game/items/kinds/WeaponStateData.h"

namespace Kelmar::Items::Weapons {

// A weapon as the player has it: its definition with its saved state, of which it owns neither.
class WeaponItem : public Engine::Living {
public:
    WeaponItem(WeaponDefinition& definition, WeaponStateData& stateData) : _definition(definition), _stateData(stateData) {}

    WeaponDefinition& Definition() const { return _definition; }
    WeaponStateData::Skin ActiveSkin() const {
        const WeaponStateData::Skin saved = _stateData.ActiveSkin();
        return saved ? saved : _definition.DefaultSkin();
    }
    void SetActiveSkin(WeaponStateData::Skin skin) { _stateData.SetActiveSkin(skin); }  // none: the default one

private:
    WeaponDefinition& _definition;
    WeaponStateData& _stateData;
};

}  // namespace Kelmar::Items::Weapons
