#include "visuals/materials/DynamicShaderCore.h"

#include <gtest/gtest.h>

#include <functional>

#include "engine/render/Shader.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Brindle::Framework::Visuals::DynamicMaterial::Material::Core;
using BlendMode = BlendModeFast::BlendMode;
using LayerStyle = BlendModeFast::_BlendMode;

namespace {

std::string KeywordsOf(const Engine::Material& material) {
    std::string enabledKeywords;
    for (const char* keyword : {"TINT", "BRIGHTNESS_ADDITIVE", "BRIGHTNESS_MULTIPLY", "SATURATION", "CONTRAST", "HUE", "BASIC", "ADVANCED",
                                "SHINY", "MASK", "BLENDMODES_MODE_SCREEN", "BLENDMODES_MODE_LINEARDODGE"})
        if (material.HasKeyword(keyword)) enabledKeywords += std::string(enabledKeywords.empty() ? "" : " ") + keyword;
    return enabledKeywords;
}
float MaterialValue(const DynamicShaderCore& core, const char* property) { return core.GetMaterial()->Float(Shader::Property(property)); }

TEST(DynamicShaderCore, ChoosesTheCheapestMaterialForItsValues) {
    TestWorld world;
    const SharedMaterial& shared = SharedMaterial::Instance();
    const Color red(1, 0, 0);
    struct Case {
        std::function<void(DynamicShaderCore&)> SetValues;
        Ref<Engine::Material> SharedMaterial;  // null if the case has its own material, with the shader and keywords below
        std::string Shader = {}, Keywords = {};
    };
    const std::string shaderFolder = "DynamicMaterial/ColorOperation/", maskShinyFolder = shaderFolder + "MaskShiny/";
    const auto unknownBlendMode = static_cast<BlendMode>(9);
    const Case cases[] = {
        {[](auto&) {}, shared.ALPHA},
        {[&](auto& core) { core.SetColor(red); }, shared.ALPHA_TINT},
        // This colour has the same hash as white. It must be recognised as a different colour anyway.
        {[&](auto& core) {
             core.SetColor({224 / 255.f, 1, 8 / 255.f, 129 / 255.f});
         },
         shared.ALPHA_TINT},
        {[&](auto& core) { core.SetForceTint(true); }, shared.ALPHA_TINT},
        {[&](auto& core) { core.SetMask(true); }, shared.ALPHA_TINT_MASK},
        {[&](auto& core) { core.SetBlendMode(BlendMode::Overlay); }, shared.OVERLAY},
        {[&](auto& core) { core.SetBlendMode(unknownBlendMode); }, shared.ALPHA},
        {[&](auto& core) { core.SetColor(red), core.SetHue(0.5f); }, {}, shaderFolder + "NoAlphaAdditive", "TINT HUE"},
        {[&](auto& core) { core.SetColor(red), core.SetHue(0.5f), core.SetBlendMode(BlendMode::Multiply); },
         {},
         shaderFolder + "Multiply",
         "TINT HUE"},
        {[&](auto& core) { core.SetColor(red), core.SetHue(0.5f), core.SetBlendMode(BlendMode::Multiply), core.SetMask(true); },
         {},
         maskShinyFolder + "Multiply",
         "BASIC ADVANCED MASK"},
        {[&](auto& core) { core.SetShiny(true); }, {}, maskShinyFolder + "NoAlphaAdditive", "SHINY"},
        {[&](auto& core) { core.SetBlendMode(LayerStyle::Screen); }, {}, "DynamicMaterial/PhotoshopBlendModes", "BLENDMODES_MODE_SCREEN"},
        {[&](auto& core) {
             core.SetBlendMode(LayerStyle::Screen);
             core.Redraw();
             core.SetBlendMode(BlendMode::Alpha);
         },
         shared.ALPHA},
    };
    for (const Case& testCase : cases) {
        DynamicShaderCore core;
        testCase.SetValues(core);
        core.Redraw();
        ASSERT_TRUE(core.GetMaterial());
        EXPECT_FALSE(core.Redraw()) << "nothing has changed";
        if (testCase.SharedMaterial) {
            EXPECT_EQ(core.GetMaterial(), testCase.SharedMaterial) << core.GetMaterial()->Name();
        } else {
            EXPECT_EQ(core.GetMaterial()->Shader()->Name(), testCase.Shader);
            EXPECT_EQ(KeywordsOf(*core.GetMaterial()), testCase.Keywords);
        }
    }
    EXPECT_TRUE(world.ConsumeWarnings().empty());
}

TEST(DynamicShaderCore, ConvertsItsValuesToShaderProperties) {
    TestWorld world;
    DynamicShaderCore core;
    const auto expectProperty = [&](auto setter, float value, const char* property, float expected) {
        (core.*setter)(value);
        core.Redraw();
        EXPECT_FLOAT_EQ(MaterialValue(core, property), expected) << property << " for the value " << value;
    };
    expectProperty(&DynamicShaderCore::SetSaturation, -0.5f, "_Saturation", 0.5f);
    expectProperty(&DynamicShaderCore::SetSaturation, 0.5f, "_Saturation", -1.5f);
    expectProperty(&DynamicShaderCore::SetContrast, 0.2f, "_Contrast", 3);
    expectProperty(&DynamicShaderCore::SetContrast, -0.5f, "_Contrast", 0.5f);
    expectProperty(&DynamicShaderCore::SetBrightnessMultiply, 0.2f, "_BrightnessMultiply", 2);
    expectProperty(&DynamicShaderCore::SetBrightnessMultiply, -0.2f, "_BrightnessMultiply", 0.8f);
    expectProperty(&DynamicShaderCore::SetHue, 0.5f, "_Hue", 1.570795f);
    expectProperty(&DynamicShaderCore::SetBrightnessAdd, 0.3f, "_BrightnessAdditive", 0.3f);
}

TEST(ColorHash, CombinesTheBitsOfTheChannels) {
    EXPECT_EQ(ColorHash({1, 1, 1, 1}), -778043392);
    EXPECT_EQ(ColorHash({0, -0.0f, 0, 0}), 0);
}

}  // namespace
