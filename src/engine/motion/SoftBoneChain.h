#pragma once
#include <vector>

#include "engine/core/Math.h"
#include "engine/scene/Component.h"

namespace Engine {

// Makes a cape or a tail lag behind: each bone below this object keeps its world rotation and gradually returns to its rest rotation.
// Updated after all other animation of the frame. While disabled, the bones do not move by themselves.
class SoftBoneChain : public Component {
public:
    static void Describe(TypeBuilder<SoftBoneChain>& type);
    void ResetToRest();  // without any lag; call it after a teleport

    static void UpdateAll(float delta);

protected:
    void OnWake() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    struct Bone {
        Ref<Transform> Target;
        Quat LocalRestRotation;  // authored local rotation
        Quat WorldRotation;      // world rotation after the last update
    };
    void CollectBones(Transform& parent);

    float _Stiffness = 12;  // how fast bones return: after t seconds, exp(-stiffness * t) of the lag remains
    std::vector<Bone> _bones;
};

}  // namespace Engine
