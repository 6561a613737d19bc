#pragma once
#include <string_view>

#include "engine/motion/AnimationClip.h"
#include "engine/scene/Transform.h"

namespace Engine {

// One animated channel of an object: its position, rotation, scale or alpha. The constructor finds the object by name, see FindBelow().
// Alpha belongs to the object's CanvasGroup, or to its Graphic if it has no group. If the object is missing or destroyed, Read() returns
// zero and Write() does nothing.
class AnimatedProperty {
public:
    AnimatedProperty() = default;
    AnimatedProperty(Transform& root, std::string_view objectName, ClipChannel channel);

    Vec4 Read() const;
    void Write(Vec4 value) const;  // skips an unchanged value, because setting it would mark the transform as moved

private:
    enum class Kind : std::uint8_t { Position, Rotation, Scale, GroupAlpha, GraphicAlpha };
    Ref<Component> _target;
    Kind _kind = Kind::Position;
};

// Returns the first descendant with that name, depth first, or null if there is none. An empty name returns `root` itself.
Transform* FindDescendant(Transform& root, std::string_view name);

}  // namespace Engine
