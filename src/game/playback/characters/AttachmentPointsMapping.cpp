#include "game/playback/characters/AttachmentPointsMapping.h"

#include <algorithm>

#include "engine/core/TypeBuilder.h"
#include "engine/render/SkinnedRenderer.h"
#include "engine/scene/Transform.h"
#include "game/playback/render/SkinnedMeshFixer.h"

using namespace Engine;

namespace Kelmar {

void AttachmentPointID::Describe(TypeBuilder<AttachmentPointID>& type) { type.Base<DataAsset>(); }

void AttachmentPointsMapping::Describe(TypeBuilder<AttachmentPointsMapping>& type) {
    type.Base<Component>()
        .Field<&AttachmentPointsMapping::mapping>("mapping")
        .Field<&AttachmentPointsMapping::rootAttachmentPointID>("rootAttachmentPointID")
        .Field<&AttachmentPointsMapping::rootReferenceMesh>("rootReferenceMesh");
}
void AttachmentPointsMapping::MappingEntry::Describe(TypeBuilder<MappingEntry>& type) {
    type.Field<&MappingEntry::ID>("ID").Field<&MappingEntry::AttachmentPoint>("AttachmentPoint");
}

bool AttachmentPointsMapping::TryGetAttachmentPointByID(Ref<AttachmentPointID> id, Ref<Transform>& attachmentPoint) const {
    const auto found = std::find_if(mapping.begin(), mapping.end(), [&](const MappingEntry& entry) { return entry.ID == id; });
    attachmentPoint = found == mapping.end() ? Ref<Transform>() : found->AttachmentPoint;
    return found != mapping.end();
}
void AttachmentPointsMapping::AttachSkinnedRendererToBones(SkinnedRenderer& target) const {
    constexpr bool DestroyOriginalSkeleton = true;
    const Transform& boneRoot = *rootReferenceMesh->GetTransform().Parent();
    Assets::Scripts::Utils::SkinnedMeshFixer::CopyBones(boneRoot, target, DestroyOriginalSkeleton);
}

}  // namespace Kelmar
