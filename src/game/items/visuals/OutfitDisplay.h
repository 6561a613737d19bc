#pragma once
#include "game/items/kinds/OutfitDefinition.h"
#include "game/items/model/ItemDisplay.h"

namespace Engine {
class SkinnedRenderer;
}

namespace Kelmar::Items::Outfits {

// Dresses a figure in an outfit and follows the colours that the player gives it. Outfits change the mesh alone, so all of them are made
// over the bones of the figures' common rig, in its order. A cape hangs on bones of its own: it shows when the outfit has a colour for it.
class ABaseOutfitDisplay : public _Common::ItemDisplay<OutfitItem> {
public:
    static void Describe(Engine::TypeBuilder<ABaseOutfitDisplay>& type);
    void ApplyByDefinition(Engine::Ref<OutfitDefinition> definition);                                     // its material alone
    void ApplyOutfitColors(const OutfitDefinition& definition, const OutfitCustomColorsData* overrides);  // the cape's too

protected:
    virtual Engine::Signal<>* GetCustomColorChangeSignal(OutfitItem& outfit) { return &outfit.SignalOnCustomColorsChanged(); }
    virtual void ApplyOutfitColors(OutfitItem& outfit);

    void OnItemLinked(OutfitItem& outfit) override;
    void OnItemWillUnlink(OutfitItem& outfit) override;

private:
    void OnCustomColorsChanged();
    void ApplyMesh(const OutfitDefinition& definition);

    Engine::Ref<Engine::SkinnedRenderer> mainMeshRenderer, capeRenderer;
    bool enableCape = true;
    Engine::Ref<Engine::Material> materialOverride;  // for all outfits; it keeps its own colours
    float forceOutlineSize = -1;                     // -1: as the material has it
    bool lodMesh = false;
};

class OutfitDisplay : public ABaseOutfitDisplay {
public:
    static void Describe(Engine::TypeBuilder<OutfitDisplay>& type);

protected:
    void OnWake() override;

private:
    Engine::Ref<OutfitDefinition> ApplyOnAwake;
};

class ActiveOutfitApplier : public _Common::ActiveItemApplier<OutfitItem> {  // the figure wears what the hero wears
public:
    static void Describe(Engine::TypeBuilder<ActiveOutfitApplier>& type) { type.Base<ActiveItemApplier>(); }
};

}  // namespace Kelmar::Items::Outfits
