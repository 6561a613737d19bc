#pragma once
#include <string>
#include <vector>

#include "engine/content/DataAsset.h"
#include "engine/scene/Component.h"

namespace Kelmar {

class ShaderVariantCollection : public Engine::DataAsset {  // a list of shader variants to compile in advance
public:
    struct Variant {
        static void Describe(Engine::TypeBuilder<Variant>& type);
        std::string Shader;
        std::vector<std::string> Keywords;
    };
    static void Describe(Engine::TypeBuilder<ShaderVariantCollection>& type);
    void WarmUp() const;  // compiles the variants

private:
    std::vector<Variant> _Variants;
};

class ShadersPrewarmer : public Engine::Component {  // compiles its collection of shader variants when it wakes
public:
    static void Describe(Engine::TypeBuilder<ShadersPrewarmer>& type);

protected:
    void OnWake() override;

private:
    Engine::Ref<ShaderVariantCollection> _shaderVariantCollection;
};

}  // namespace Kelmar
