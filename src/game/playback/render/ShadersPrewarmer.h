#pragma once
#include <string>
#include <vector>

#include "engine/content/DataAsset.h"
#include "engine/scene/Component.h"

namespace Kelmar {

class ShaderVariantCollection : public Engine::DataAsset {  // shader variants to compile before they are needed
public:
    struct Variant {
        static void Describe(Engine::TypeBuilder<Variant>& type);
        std::string Shader;
        std::vector<std::string> Keywords;
    };
    static void Describe(Engine::TypeBuilder<ShaderVariantCollection>& type);
    void WarmUp() const;  // compiles the variants now, so that no frame has to wait for the driver

private:
    std::vector<Variant> _Variants;
};

class ShadersPrewarmer : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ShadersPrewarmer>& type);

protected:
    void OnWake() override;

private:
    Engine::Ref<ShaderVariantCollection> _shaderVariantCollection;
};

}  // namespace Kelmar
