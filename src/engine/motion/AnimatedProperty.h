#pragma once
#include <string_view>

#include "engine/motion/AnimationClip.h"
#include "engine/scene/Transform.h"

namespace Engine {

// Reads and writes the position, rotation, scale or alpha of an object, which the constructor finds by name. The alpha belongs to the
// object's CanvasGroup or, if there is none, to its Graphic. If the object is missing or destroyed, Read() returns zero and Write() does
// nothing.
class AnimatedProperty {
public:
    AnimatedProperty() = default;
    AnimatedProperty(Transform& root, std::string_view objectName, ClipChannel channel);

    Vec4 Read() const;
    void Write(Vec4 value) const;  // does nothing if the value is unchanged

private:
    enum class Kind : std::uint8_t { Position, Rotation, Scale, GroupAlpha, GraphicAlpha };
    Ref<Component> _target;
    Kind _kind = Kind::Position;
};

// Returns the first descendant with this name in a depth-first search, or null if there is none. An empty name returns `root` itself.
Transform* FindDescendant(Transform& root, std::string_view name);

}  // namespace Engine
