#include "tools/gallery/Belongings.h"

#include "engine/content/Content.h"
#include "framework/view/ViewBehaviour.h"
#include "game/items/kinds/OutfitDefinition.h"
#include "game/items/kinds/WeaponItem.h"
#include "game/items/model/ItemDisplay.h"
#include "tools/gallery/Saves.h"

using namespace Engine;
using namespace Kelmar::Items;

void Belongings::Shown::Describe(TypeBuilder<Shown>& type) { type.Field<&Shown::Display>("Display").Field<&Shown::Item>("Item"); }
void Belongings::Describe(TypeBuilder<Belongings>& type) {
    type.Base<Component>().Field<&Belongings::_Owned>("_Owned").Field<&Belongings::_Shown>("_Shown").Field<&Belongings::_View>("_View");
}

template <class TItem> static void GiveIfItemIsOfType(const Ref<_Common::AItemDefinition>& definition) {
    if (TItem* item = _Common::ItemsCache<TItem>::Find(Cast<typename TItem::DefinitionType>(definition.Get())))
        item->StateData().SetIsOwned(true);
}

static void GiveItems(const std::vector<Ref<_Common::AItemDefinition>>& definitions) {
    for (const auto& definition : definitions) {
        GiveIfItemIsOfType<Outfits::OutfitItem>(definition);
        GiveIfItemIsOfType<Weapons::WeaponItem>(definition);
    }
}

static void GiveGoldSkinsForOwnedWeapons() {
    const auto goldSkin = Content::Load<Weapons::WeaponSkins::WeaponSkinDefinition>("Weapons/Skins/Gold");
    for (Weapons::WeaponItem* weapon : _Common::ItemsCache<Weapons::WeaponItem>::GetAllItems())
        if (weapon->IsOwned()) weapon->SetSkinOwned(goldSkin, true);
}

void Belongings::OnStart() { StartRoutine(Load()); }
Routine Belongings::Load() {
    co_await LoadSaves();
    std::vector<Orvik::Core::IHasLoadingRoutine*> managers;
    GetSceneObject().GetAll(managers);
    for (auto* manager : managers) co_await manager->LoadingRoutine();

    GiveItems(_Owned);
    GiveGoldSkinsForOwnedWeapons();
    for (const Shown& shown : _Shown) shown.Display->LinkItem(*shown.Item);
    if (_View) _View->OnShowView(nullptr);
}
