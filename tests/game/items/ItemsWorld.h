#pragma once
#include <gtest/gtest.h>

#include <memory>

#include "engine/content/Content.h"
#include "engine/core/Routine.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/SceneObject.h"
#include "framework/core/game/KelmarGame.h"
#include "game/items/kinds/ColorItem.h"
#include "game/items/kinds/OutfitDefinition.h"
#include "game/items/kinds/WeaponItem.h"
#include "tests/support/AuthoredField.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/TestWorld.h"

// Loads the items of a new player. Only five weapons are registered, so that tests do not depend on the number of weapons in content/.
struct ItemsWorld : testing::Test {
    ItemsWorld() { Start(); }
    void Start() {  // loads the saves and the items
        auto& game = Engine::SceneObject::Make("Game").Add<Kelmar::KelmarGame>();
        game.StartRoutine(Kelmar::Data::SaveData::LoadAsync());
        EXPECT_TRUE(World->RunUntil(&Kelmar::Data::SaveData::IsLoaded, 0.001));
        std::vector<Engine::Ref<Kelmar::Items::Weapons::WeaponDefinition>> weapons;
        for (const char* name : {"Pistol", "Poppers", "Cannon", "Crossbow", "Blaster"})
            weapons.push_back(Engine::Content::Load<Kelmar::Items::Weapons::WeaponDefinition>(std::string("Weapons/") + name));
        SetField(*Engine::Content::Load<Kelmar::Items::Weapons::WeaponDefinitionsTranslator>("Settings/Weapons"), "_Definitions", weapons);
        Engine::SceneObject& items = *Engine::Instantiate(Engine::Content::Load<Engine::SceneObject>("Managers/Items"));
        Weapons = items.Get<Kelmar::Items::Weapons::WeaponItemsManager>();
        Outfits = items.Get<Kelmar::Items::Outfits::OutfitItemsManager>();
        game.StartRoutine(Weapons->LoadingRoutine());
        game.StartRoutine(Outfits->LoadingRoutine());
        game.StartRoutine(items.Get<Kelmar::Items::Colors::ColorItemsManager>()->LoadingRoutine());
        World->RunFor(0.1);
    }
    static Kelmar::Items::Outfits::OutfitItem& Outfit(const std::string& name) {
        return *Kelmar::Items::_Common::ItemsCache<Kelmar::Items::Outfits::OutfitItem>::Find(
            Engine::Content::Load<Kelmar::Items::Outfits::OutfitDefinition>("Outfits/" + name));
    }
    static Kelmar::Items::Weapons::WeaponItem& Weapon(const std::string& name) {
        return *Kelmar::Items::_Common::ItemsCache<Kelmar::Items::Weapons::WeaponItem>::Find(
            Engine::Content::Load<Kelmar::Items::Weapons::WeaponDefinition>("Weapons/" + name));
    }

    TemporaryDataFolder Folder;
    std::unique_ptr<TestWorld> World = std::make_unique<TestWorld>(TestWorld::Content::Shipped);
    Kelmar::Items::Weapons::WeaponItemsManager* Weapons = nullptr;
    Kelmar::Items::Outfits::OutfitItemsManager* Outfits = nullptr;
};
