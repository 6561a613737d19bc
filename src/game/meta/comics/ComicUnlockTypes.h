#pragma once
#include "engine/core/Ref.h"
#include "engine/core/TypeBuilder.h"

namespace Kelmar::Definitions::World {
class GameWorldDefinition;
}
namespace Kelmar::Entities::FeatureSystem {
class AFeatureDefinition;
}

// When a comic page becomes readable. What cannot be answered yet is a no; it is asked again at the next level.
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

class ComicUnlockTypeSecretWorldReached : public ComicUnlockType {  // as many secret levels as the world's place among the secret ones
public:
    static void Describe(Engine::TypeBuilder<ComicUnlockTypeSecretWorldReached>& type);
    bool IsUnlocked() const override;

private:
    Engine::Ref<Definitions::World::GameWorldDefinition> _RequiredWorld;
};

}  // namespace Kelmar::Comics
