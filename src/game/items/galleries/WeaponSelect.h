#pragma once
#include "game/items/galleries/ItemSelect.h"
#include "game/items/galleries/WeaponModularDisplay.h"

namespace Engine {
class Animator;
}

namespace Kelmar::View::ItemSelect::WeaponSelect {
using Items::Weapons::WeaponItem;

class WeaponDisplay : public AItemDisplay<WeaponItem> {  // a cell of the weapon gallery
public:
    static void Describe(Engine::TypeBuilder<WeaponDisplay>& type);

protected:
    void Apply(WeaponItem& weapon) override { _WeaponDisplay->LinkData(&weapon); }

private:
    Engine::Ref<Items::Weapons::View::WeaponModularDisplay> _WeaponDisplay;
};

class WeaponSelectShelf : public Orvik::View::ParentViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<WeaponSelectShelf>& type);
    // Fills the cells with the items of the page, beginning with the item at `startIndex`. Sets `numItems` to the number of
    // cells, so that the next shelf can continue with the following item.
    void Initialize(const AItemSelectPage<WeaponItem>::PageData& pageData, int startIndex, int& numItems);
    int GetCapacity() const { return static_cast<int>(weaponDisplays.size()); }

private:
    std::vector<Engine::Ref<WeaponDisplay>> weaponDisplays;
};

class WeaponSelectPage : public AItemSelectPage<WeaponItem> {
public:
    static void Describe(Engine::TypeBuilder<WeaponSelectPage>& type);
    void Initialize(const PageData& pageData) override;
    int GetCapacity() const override;

private:
    std::vector<Engine::Ref<WeaponSelectShelf>> shelves;
};

class WeaponSelectView : public AItemSelectView<WeaponItem, WeaponSelectPage> {
public:
    static void Describe(Engine::TypeBuilder<WeaponSelectView>& type);
    void FlipGun();
    void ResetFlip() {}

private:
    Engine::Ref<Engine::Animator> animator;
};

}  // namespace Kelmar::View::ItemSelect::WeaponSelect
