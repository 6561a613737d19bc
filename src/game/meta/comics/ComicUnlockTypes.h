#pragma once
#include "engine/core/Ref.h"
#include "engine/core/TypeBuilder.h"

namespace Kelmar::Definitions::World {
class GameWorldDefinition;
}
namespace Kelmar::Entities::FeatureSystem {
class AFeatureDefinition;
}

// Conditions for unlocking a comic page. If a required service or asset is missing, the condition is not met.
namespace Kelmar::Comics {

class ComicUnlockType {
public:
    static void Describe(Engine::TypeBuilder<ComicUnlockType>&) {}
    virtual ~ComicUnlockType() = default;
    virtual bool IsUnlocked() const = 0;
};

class ComicUnlockTypeAlwaysUnlocked : public ComicUnlockType {
public:
    static void Describe(Engine::TypeBuilder<ComicUnlockTypeAlwaysUnlocked>& type) { type.Base<ComicUnlockType>(); }
    bool IsUnlocked() const override { return true; }
};

class ComicUnlockTypeFeatureUnlocked : public ComicUnlockType {
public:
    static void Describe(Engine::TypeBuilder<ComicUnlockTypeFeatureUnlocked>& type);
    bool IsUnlocked() const override;

private:
    Engine::Ref<Entities::FeatureSystem::AFeatureDefinition> _RequiredFeature;
};

class ComicUnlockTypeMainFlowLevelReached : public ComicUnlockType {
public:
    static void Describe(Engine::TypeBuilder<ComicUnlockTypeMainFlowLevelReached>& type);
    bool IsUnlocked() const override;

private:
    int _RequiredLevelIndex = 0;
};

class ComicUnlockTypeMainFlowWorldReached : public ComicUnlockType {
public:
    static void Describe(Engine::TypeBuilder<ComicUnlockTypeMainFlowWorldReached>& type);
    bool IsUnlocked() const override;

private:
    Engine::Ref<Definitions::World::GameWorldDefinition> _RequiredWorld;
};

// Each secret world has a single level, so secret world N is reached with secret level N.
class ComicUnlockTypeSecretWorldReached : public ComicUnlockType {
public:
    static void Describe(Engine::TypeBuilder<ComicUnlockTypeSecretWorldReached>& type);
    bool IsUnlocked() const override;

private:
    Engine::Ref<Definitions::World::GameWorldDefinition> _RequiredWorld;
};

}  // namespace Kelmar::Comics
