#pragma once
#include "engine/content/DataAsset.h"
#include "game/flow/GameWorldSkin.h"

namespace Kelmar::Testing {

// Intended for tests. No code reads this setting yet.
class TestingEditorOverrides : public Engine::DataAsset {
public:
    static void Describe(Engine::TypeBuilder<TestingEditorOverrides>& type) {
        type.Base<DataAsset>().Field<&TestingEditorOverrides::overrideWorldSkin>("overrideWorldSkin");
    }
    Engine::Ref<Definitions::World::Skin::GameWorldSkin> OverrideWorldSkin() const { return overrideWorldSkin; }

private:
    Engine::Ref<Definitions::World::Skin::GameWorldSkin> overrideWorldSkin;
};

}  // namespace Kelmar::Testing
