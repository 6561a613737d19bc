#pragma once
#include <vector>

#include "engine/core/Math.h"
#include "engine/scene/Component.h"

namespace Engine {

// Makes a cape or a tail lag behind when its object turns. All descendants of the object are bones, which gradually return to their rest
// rotations.
class SoftBoneChain : public Component {
public:
    static void Describe(TypeBuilder<SoftBoneChain>& type);
    void ResetToRest();  // turns all bones to their rest rotations immediately; call it after a teleport

    static void UpdateAll(float delta);

protected:
    void OnWake() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    struct Bone {
        Ref<Transform> Target;
        Quat LocalRestRotation;  // local rotation when the component woke up
        Quat WorldRotation;      // world rotation after the last update
    };
    void CollectBones(Transform& parent);
    void Update(float delta);

    float _Stiffness = 12;  // speed of the return: after t seconds, exp(-_Stiffness * t) of the lag remains
    std::vector<Bone> _bones;
};

}  // namespace Engine
