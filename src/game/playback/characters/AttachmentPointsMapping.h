#pragma once
#include <vector>

#include "engine/content/DataAsset.h"
#include "engine/scene/Component.h"

namespace Engine {
class SkinnedRenderer;
}

namespace Kelmar {

class AttachmentPointID : public Engine::DataAsset {  // identifies an attachment point; has no data
public:
    static void Describe(Engine::TypeBuilder<AttachmentPointID>& type);
};

// Tells where on a character's rig weapons and other items are attached.
class AttachmentPointsMapping : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<AttachmentPointsMapping>& type);

    bool TryGetAttachmentPointByID(Engine::Ref<AttachmentPointID> id, Engine::Ref<Engine::Transform>& attachmentPoint) const;
    bool IsRootAttachment(Engine::Ref<AttachmentPointID> id) const { return id == rootAttachmentPointID; }
    // Moves the renderer to the bones of this rig that have the same names, and destroys its own skeleton.
    void AttachSkinnedRendererToBones(Engine::SkinnedRenderer& target) const;

private:
    struct MappingEntry {
        static void Describe(Engine::TypeBuilder<MappingEntry>& type);
        Engine::Ref<AttachmentPointID> ID;
        Engine::Ref<Engine::Transform> AttachmentPoint;
    };
    std::vector<MappingEntry> mapping;
    Engine::Ref<AttachmentPointID> rootAttachmentPointID;
    Engine::Ref<Engine::SkinnedRenderer> rootReferenceMesh;  // any mesh whose parent is the root of the bones
};

}  // namespace Kelmar
