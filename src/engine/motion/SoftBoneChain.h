#pragma once
#include <vector>

#include "engine/core/Math.h"
#include "engine/scene/Component.h"

namespace Engine {

// A cape or a tail: every bone below keeps its direction in the world and turns back towards its rest, behind all other motion of
// the frame. Disabled: the bones stand.
class SoftBoneChain : public Component {
public:
    static void Describe(TypeBuilder<SoftBoneChain>& type);
    void ResetToRest();  // at once, as after a jump to another place

    static void UpdateAll(float delta);

protected:
    void OnWake() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    struct Bone {
        Ref<Transform> Target;
        Quat Rest, World;  // local; as it was left
    };
    void Collect(Transform& transform);

    float _Stiffness = 12;  // how quickly: a part of exp(-stiffness × seconds) is left
    std::vector<Bone> _bones;
};

}  // namespace Engine
