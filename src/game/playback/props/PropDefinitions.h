#pragma once
#include "engine/physics/Layers.h"
#include "framework/saving/SavedDefinition.h"
#include "framework/ui/skins/UniversalLocalizedString.h"

namespace Kelmar::Entities::Props {

// A kind of prop.
class PropDefinition : public Orvik::Saving::DefinitionTranslation::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<PropDefinition>& type);
    const Engine::LocalizedString& NameLocalized() const { return _NameLocalized; }

private:
    Orvik::GameFactory::Utils::UniversalLocalizedString _NameLocalized;
};
class PropDefinitionTranslator : public Orvik::Saving::DefinitionTranslation::ADefinitionsTranslator<PropDefinition> {
public:
    static void Describe(Engine::TypeBuilder<PropDefinitionTranslator>& type);
};

class ExplosivePropDefinition : public PropDefinition {
public:
    static void Describe(Engine::TypeBuilder<ExplosivePropDefinition>& type);
    float ExplosionForce() const { return _ExplosionForce; }
    float ExplosionRadius() const { return _ExplosionRadius; }
    float LiftModifier() const { return _LiftModifier; }

private:
    float _ExplosionForce = 250, _ExplosionRadius = 15, _LiftModifier = 3;
};

class DroppablePropDefinition : public PropDefinition {
public:
    static void Describe(Engine::TypeBuilder<DroppablePropDefinition>& type);
    float BoxCastMaxDistance() const { return _BoxCastMaxDistance; }  // how far below the prop it looks for targets
    Engine::LayerMask BoxCastLayerMask() const { return _BoxCastLayerMask; }

private:
    float _BoxCastMaxDistance = 0;
    Engine::LayerMask _BoxCastLayerMask;
};

}  // namespace Kelmar::Entities::Props
