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

// Maps IDs to the points of a character's rig where items are attached.
class AttachmentPointsMapping : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<AttachmentPointsMapping>& type);

    bool TryGetAttachmentPointByID(Engine::Ref<AttachmentPointID> id, Engine::Ref<Engine::Transform>& attachmentPoint) const;
    bool IsRootAttachment(Engine::Ref<AttachmentPointID> id) const { return id == rootAttachmentPointID; }
    // Binds the renderer to the active bones of this rig, by their names, and destroys the skeleton to which the renderer was bound before.
    void AttachSkinnedRendererToBones(Engine::SkinnedRenderer& target) const;

private:
    struct MappingEntry {
        static void Describe(Engine::TypeBuilder<MappingEntry>& type);
        Engine::Ref<AttachmentPointID> ID;
        Engine::Ref<Engine::Transform> AttachmentPoint;
    };
    std::vector<MappingEntry> mapping;
    Engine::Ref<AttachmentPointID> rootAttachmentPointID;
    Engine::Ref<Engine::SkinnedRenderer> rootReferenceMesh;  // any mesh of the rig; its parent is the root of the bones
};

}  // namespace Kelmar
