#include "engine/motion/SoftBoneChain.h"

#include <cmath>

#include "engine/core/Resettable.h"
#include "engine/motion/ActiveComponentList.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

namespace Engine {
namespace {

ActiveComponentList<SoftBoneChain>& EnabledChains() {
    static constinit Resettable<ActiveComponentList<SoftBoneChain>> list;
    return *list;
}

}  // namespace

void SoftBoneChain::Describe(TypeBuilder<SoftBoneChain>& type) { type.Base<Component>().Field<&SoftBoneChain::_Stiffness>("_Stiffness"); }

void SoftBoneChain::CollectBones(Transform& parent) {
    for (Transform& bone : parent.Children()) {
        _bones.push_back({&bone, bone.LocalRotation(), bone.Rotation()});
        CollectBones(bone);
    }
}

void SoftBoneChain::OnWake() { CollectBones(GetTransform()); }

void SoftBoneChain::OnEnable() {
    for (Bone& bone : _bones)
        if (bone.Target) bone.WorldRotation = bone.Target->Rotation();
    EnabledChains().Add(*this);
}

void SoftBoneChain::OnDisable() { EnabledChains().Remove(*this); }

void SoftBoneChain::ResetToRest() {
    for (Bone& bone : _bones) {
        if (!bone.Target) continue;
        bone.Target->SetLocalRotation(bone.LocalRestRotation);
        bone.WorldRotation = bone.Target->Rotation();
    }
}

void SoftBoneChain::UpdateAll(float delta) {
    EnabledChains().ForEach([&](SoftBoneChain& chain) { chain.Update(delta); });
}

void SoftBoneChain::Update(float delta) {
    const float returnWeight = 1 - std::exp(-_Stiffness * delta);  // makes the movement independent of the frame rate
    for (Bone& bone : _bones) {
        if (!bone.Target) continue;

        // The bone keeps its world rotation when its parent turns, and then follows slowly.
        const Transform* parent = bone.Target->Parent();
        const Quat restRotation = parent ? parent->Rotation() * bone.LocalRestRotation : bone.LocalRestRotation;
        bone.WorldRotation = Math::Slerp(bone.WorldRotation, restRotation, returnWeight);
        bone.Target->SetRotation(bone.WorldRotation);
    }
}

}  // namespace Engine
