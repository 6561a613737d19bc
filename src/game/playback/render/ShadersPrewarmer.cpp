#include "game/playback/render/ShadersPrewarmer.h"

#include "engine/core/TypeBuilder.h"
#include "engine/render/Shader.h"

using namespace Engine;

namespace Kelmar {

void ShaderVariantCollection::Variant::Describe(TypeBuilder<Variant>& type) {
    type.Field<&Variant::Shader>("Shader").Field<&Variant::Keywords>("Keywords");
}
void ShaderVariantCollection::Describe(TypeBuilder<ShaderVariantCollection>& type) {
    type.Base<DataAsset>().Field<&ShaderVariantCollection::_Variants>("_Variants");
}
void ShaderVariantCollection::WarmUp() const {
    std::vector<ShaderVariant> variants;
    for (const Variant& variant : _Variants) {
        const Ref<Engine::Shader> shader = Engine::Shader::Find(variant.Shader);
        if (shader) variants.push_back({shader, variant.Keywords});
    }
    Engine::Shader::WarmUp(variants);
}

void ShadersPrewarmer::Describe(TypeBuilder<ShadersPrewarmer>& type) {
    type.Base<Component>().Field<&ShadersPrewarmer::_shaderVariantCollection>("_shaderVariantCollection");
}
void ShadersPrewarmer::OnWake() { _shaderVariantCollection->WarmUp(); }

}  // namespace Kelmar
