#pragma once
#include <string_view>

#include "engine/motion/AnimationClip.h"
#include "engine/scene/Transform.h"

namespace Engine {

// What a track moves: one channel of an object at or below the player's, found once by name (first match, depth first). A canvas
// group's alpha comes before a graphic's. Of nothing, or of what was destroyed, it reads zero and writes nothing.
class AnimatedProperty {
public:
    AnimatedProperty() = default;
    AnimatedProperty(Transform& player, std::string_view object, ClipChannel channel);

    Vec4 Read() const;
    void Write(Vec4 value) const;  // only a change, so that what stands still is not marked as moved

private:
    enum class Kind : std::uint8_t { Position, Rotation, Scale, GroupAlpha, GraphicAlpha };
    Ref<Component> _target;
    Kind _kind = Kind::Position;
};

Transform* FindBelow(Transform& transform, std::string_view name);  // itself for an empty name

}  // namespace Engine
