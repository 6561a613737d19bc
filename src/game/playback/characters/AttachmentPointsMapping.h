#pragma once
#include <vector>

#include "engine/content/DataAsset.h"
#include "engine/scene/Component.h"

namespace Engine {
class SkinnedRenderer;
}

namespace Kelmar {

class AttachmentPointID : public Engine::DataAsset {  // a key; equal to itself alone
public:
    static void Describe(Engine::TypeBuilder<AttachmentPointID>& type);
};

// On a character's rig: where weapons and other things are held.
class AttachmentPointsMapping : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<AttachmentPointsMapping>& type);

    bool TryGetAttachmentPointByID(Engine::Ref<AttachmentPointID> id, Engine::Ref<Engine::Transform>& attachmentPoint) const;
    bool IsRootAttachment(Engine::Ref<AttachmentPointID> id) const { return id == rootAttachmentPointID; }
    void AttachSkinnedRendererToBones(Engine::SkinnedRenderer& target) const;  // by the bones' names; its own skeleton goes

private:
    struct MappingEntry {
        static void Describe(Engine::TypeBuilder<MappingEntry>& type);
        Engine::Ref<AttachmentPointID> ID;
        Engine::Ref<Engine::Transform> AttachmentPoint;
    };
    std::vector<MappingEntry> mapping;
    Engine::Ref<AttachmentPointID> rootAttachmentPointID;
    Engine::Ref<Engine::SkinnedRenderer> rootReferenceMesh;  // its parent is the root of the bones
};

}  // namespace Kelmar
