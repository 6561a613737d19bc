#include "visuals/render/MeshMerger.h"

#include "engine/core/TypeBuilder.h"
#include "engine/render/MeshHolder.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "visuals/render/MeshModifications.h"

using namespace Engine;

namespace Orvik::Render::MeshMerge {

void RendererSettings::Describe(TypeBuilder<RendererSettings>& type) {
    type.Field<&RendererSettings::CastShadows>("CastShadows")
        .Field<&RendererSettings::ChangeMaterial>("ChangeMaterial")
        .Field<&RendererSettings::NewMaterial>("NewMaterial");
}
void MaterialRendererSettings::Describe(TypeBuilder<MaterialRendererSettings>& type) {
    type.Field<&MaterialRendererSettings::TargetMaterial>("TargetMaterial").Field<&MaterialRendererSettings::Settings>("Settings");
}
void MeshMerger::Describe(TypeBuilder<MeshMerger>& type) {
    type.Base<Component>()
        .Field<&MeshMerger::SpecifyTargetTransform>("SpecifyTargetTransform")
        .Field<&MeshMerger::TargetTransform>("TargetTransform")
        .Field<&MeshMerger::MarkMeshDynamic>("MarkMeshDynamic")
        .Field<&MeshMerger::AutoApply>("AutoApply")
        .Field<&MeshMerger::ApplyWorldToLocalMatrix>("ApplyWorldToLocalMatrix")
        .Field<&MeshMerger::RendererSettings>("RendererSettings")
        .Field<&MeshMerger::CustomSettings>("CustomSettings");
}

static void ThrowIfTooLarge(const Mesh& mesh, const Modification& modification) {
    const int modifiedVertexCount = modification ? modification->GetFinalVertexCount(mesh) : 0;
    const int vertexCount = std::max(modifiedVertexCount, mesh.VertexCount());
    if (vertexCount > MeshArrays::MaxVertices) throw Error("Model is too large (>65,535)");
}

bool IsMergeable(Ref<MeshHolder> meshFilter) {
    const Ref<Mesh> mesh = meshFilter ? meshFilter->Mesh() : Ref<Mesh>();
    if (!mesh || !meshFilter->Get<Renderer>()) return false;
    const bool wasCreatedAtRunTime = mesh->InstanceId() < 0;
    return !wasCreatedAtRunTime;
}

MergedMeshID MeshMerger::EnqueueFilter(Ref<MeshHolder> meshFilter, Modification meshModification) {
    if (!IsMergeable(meshFilter)) return MergedMeshID::GetInvalid();
    ThrowIfTooLarge(*meshFilter->Mesh(), meshModification);
    _dirtyFlag = true;
    const Ref<Material> material = meshFilter->Get<Renderer>()->Material();
    return FindOrAddGroup(material).EnqueueMesh(meshFilter, std::move(meshModification));
}
MergedMeshID MeshMerger::EnqueueMesh(Ref<Material> material, Ref<Mesh> mesh, const Mat4& localToWorld, Modification meshModification) {
    ThrowIfTooLarge(*mesh, meshModification);
    _dirtyFlag = true;
    return FindOrAddGroup(material).EnqueueMesh(mesh, localToWorld, std::move(meshModification));
}
bool MeshMerger::EnqueueMeshRemoval(MergedMeshID mergedMeshID) {
    for (const auto& group : _materialGroups) {
        if (group->ID != mergedMeshID.GroupID()) continue;
        const bool isKnownMesh = group->EnqueueMeshRemoval(mergedMeshID);
        if (isKnownMesh) _dirtyFlag = true;
        return isKnownMesh;
    }
    return false;
}
void MeshMerger::InitializeMaterialMergedMesh(Ref<Material> material) {
    constexpr bool initializeFirstContainer = true;
    FindOrAddGroup(material, initializeFirstContainer);
}

void MeshMerger::Apply(OnMergeAction onMergeAction) {
    if (!_dirtyFlag) return;
    std::optional<Mat4> worldToLocal;
    if (ApplyWorldToLocalMatrix) worldToLocal = GetTargetTransform().WorldToLocal();
    for (const auto& group : _materialGroups)
        if (group->DirtyFlag()) group->Apply(worldToLocal, onMergeAction);
    _dirtyFlag = false;
}
void MeshMerger::OnLateFrame() {
    if (AutoApply) Apply();
}

MaterialMeshGroup* MeshMerger::FindGroup(Ref<Material> material) const {
    for (const auto& group : _materialGroups)
        if (group->Material == material) return group.get();
    return nullptr;
}
MaterialMeshGroup& MeshMerger::FindOrAddGroup(Ref<Material> material, bool initializeFirstContainer) {
    MaterialMeshGroup* existingGroup = FindGroup(material);
    if (existingGroup) return *existingGroup;
    const auto containerFactory = [this](Transform& parent, Ref<Material> groupMaterial) {
        return DefaultMeshContainerFactory(parent, groupMaterial);
    };
    _materialGroups.push_back(std::make_unique<MaterialMeshGroup>(material, GetTransform(), containerFactory, initializeFirstContainer));
    return *_materialGroups.back();
}

void MeshMerger::GetMergedMeshForMaterial(Ref<Material> material, Filters& destList) const {
    const MaterialMeshGroup* group = FindGroup(material);
    if (!group) return;
    for (const auto& container : group->SubMeshContainers()) destList.push_back(container->MeshFilter);
}
void MeshMerger::GetMergedMeshes(Filters& destList) const {
    for (const auto& group : _materialGroups)
        for (const auto& container : group->SubMeshContainers()) destList.push_back(container->MeshFilter);
}
Transform& MeshMerger::GetTargetTransform() const { return SpecifyTargetTransform && TargetTransform ? *TargetTransform : GetTransform(); }

MeshHolder& MakeMeshContainer(Transform& parentTransform, Ref<Material> material) {
    SceneObject& object = SceneObject::Make("Merged", &parentTransform);
    object.SetLayer(parentTransform.GetSceneObject().Layer());
    auto& filter = object.Add<MeshHolder>();
    filter.SetMesh(Mesh::Make(parentTransform.GetSceneObject().Name()));
    object.Add<MeshRenderer>().SetMaterial(material);
    return filter;
}
const MeshMerge::RendererSettings& MeshMerger::SettingsFor(Ref<Material> material) const {
    for (const MaterialRendererSettings& customSettings : CustomSettings)
        if (customSettings.TargetMaterial == material) return customSettings.Settings;
    return RendererSettings;
}
Ref<MeshHolder> MeshMerger::DefaultMeshContainerFactory(Transform& parentTransform, Ref<Material> material) const {
    const MeshMerge::RendererSettings& settings = SettingsFor(material);
    MeshHolder& filter = MakeMeshContainer(parentTransform, settings.ChangeMaterial ? settings.NewMaterial : material);
    if (MarkMeshDynamic) filter.Mesh()->MarkDynamic();
    filter.Get<MeshRenderer>()->SetShadowMode(settings.CastShadows);
    return &filter;
}

}  // namespace Orvik::Render::MeshMerge
