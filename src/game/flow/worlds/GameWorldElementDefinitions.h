#pragma once
#include "engine/core/MathTypes.h"
#include "framework/data/SerializableValues.h"
#include "game/flow/worlds/GameWorldElementIDs.h"

namespace Engine {
class SceneObject;
class Sprite;
}  // namespace Engine

namespace Kelmar::Definitions::World::Skin {

// A single element of a skin. Two elements are equal if they have the same key; their values are not compared.
template <class TKey, class TValue> struct GameWorldElementDefinition {
    GameWorldElementDefinition() = default;
    explicit GameWorldElementDefinition(Engine::Ref<TKey> key, TValue value = {}) : Key(key), Value(std::move(value)) {}
    bool operator==(const GameWorldElementDefinition& other) const { return Key == other.Key; }
    std::size_t GetHashCode() const { return std::hash<Engine::Ref<TKey>>()(Key); }

    Engine::Ref<TKey> Key;
    TValue Value{};
};
using GameWorldTemplateDefinition = GameWorldElementDefinition<GameWorldTemplateID, Engine::Ref<Engine::SceneObject>>;
using GameWorldColorDefinition = GameWorldElementDefinition<GameWorldColorID, Engine::Color>;
using GameWorldSpriteDefinition = GameWorldElementDefinition<GameWorldSpriteID, Engine::Ref<Engine::Sprite>>;
using GameWorldTileSpriteDefinition = GameWorldElementDefinition<GameWorldTileSpriteID, Engine::Ref<Engine::Sprite>>;
using GameWorldStateDefinition = GameWorldElementDefinition<GameWorldStateID, Engine::Ref<GameWorldState>>;
using GameWorldTransformDefinition = GameWorldElementDefinition<GameWorldTransformID, Orvik::DataStructures::TransformSnapshot>;

}  // namespace Kelmar::Definitions::World::Skin
