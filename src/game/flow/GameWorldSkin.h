#pragma once
#include "framework/saving/SavedDefinition.h"

namespace Kelmar::Definitions::World::Skin {

// How one world looks.
class GameWorldSkin : public Orvik::Saving::DefinitionTranslation::ASavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<GameWorldSkin>& type);
    std::string SaveID() const override { return _saveID; }

protected:
    void SetSaveID(std::string saveID) override { _saveID = std::move(saveID); }

private:
    std::string _saveID;
};

}  // namespace Kelmar::Definitions::World::Skin
