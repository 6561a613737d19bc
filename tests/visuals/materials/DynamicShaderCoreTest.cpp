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
    std::string on;
    for (const char* keyword : {"TINT", "BRIGHTNESS_ADDITIVE", "BRIGHTNESS_MULTIPLY", "SATURATION", "CONTRAST", "HUE", "BASIC", "ADVANCED",
                                "SHINY", "MASK", "BLENDMODES_MODE_SCREEN", "BLENDMODES_MODE_LINEARDODGE"})
        if (material.HasKeyword(keyword)) on += std::string(on.empty() ? "" : " ") + keyword;
    return on;
}
float Written(const DynamicShaderCore& core, const char* property) { return core.GetMaterial()->Float(Shader::Property(property)); }

TEST(DynamicShaderCore, TakesTheCheapestMaterialThatCanDrawIt) {
    TestWorld world;
    const SharedMaterial& shared = SharedMaterial::Instance();
    const Color red(1, 0, 0);
    struct Case {
        std::function<void(DynamicShaderCore&)> Set;
        Ref<Engine::Material> Shared;            // or one of its own,
        std::string Shader = {}, Keywords = {};  // made from this
    };
    const std::string own = "DynamicMaterial/ColorOperation/", maskShiny = own + "MaskShiny/";
    const Case cases[] = {
        {[](auto&) {}, shared.ALPHA},
        {[&](auto& core) { core.SetColor(red); }, shared.ALPHA_TINT},
        // Equal sums and equal hashes, and still another colour than white.
        {[&](auto& core) {
             core.SetColor({224 / 255.f, 1, 8 / 255.f, 129 / 255.f});
         },
         shared.ALPHA_TINT},
        {[&](auto& core) { core.SetForceTint(true); }, shared.ALPHA_TINT},
        {[&](auto& core) { core.SetMask(true); }, shared.ALPHA_TINT_MASK},
        {[&](auto& core) { core.SetBlendMode(BlendMode::Overlay); }, shared.OVERLAY},
        {[&](auto& core) { core.SetBlendMode(static_cast<BlendMode>(9)); }, shared.ALPHA},
        {[&](auto& core) { core.SetColor(red), core.SetHue(0.5f); }, {}, own + "NoAlphaAdditive", "TINT HUE"},
        {[&](auto& core) { core.SetColor(red), core.SetHue(0.5f), core.SetBlendMode(BlendMode::Multiply); },
         {},
         own + "Multiply",
         "TINT HUE"},
        {[&](auto& core) { core.SetColor(red), core.SetHue(0.5f), core.SetBlendMode(BlendMode::Multiply), core.SetMask(true); },
         {},
         maskShiny + "Multiply",
         "BASIC ADVANCED MASK"},
        {[&](auto& core) { core.SetShiny(true); }, {}, maskShiny + "NoAlphaAdditive", "SHINY"},
        {[&](auto& core) { core.SetBlendMode(LayerStyle::Screen); }, {}, "DynamicMaterial/PhotoshopBlendModes", "BLENDMODES_MODE_SCREEN"},
        {[&](auto& core) {
             core.SetBlendMode(LayerStyle::Screen);
             core.Redraw();
             core.SetBlendMode(BlendMode::Alpha);
         },
         shared.ALPHA},
    };
    for (const Case& each : cases) {
        DynamicShaderCore core;
        each.Set(core);
        core.Redraw();
        ASSERT_TRUE(core.GetMaterial());
        EXPECT_FALSE(core.Redraw()) << "nothing has changed";
        if (each.Shared) {
            EXPECT_EQ(core.GetMaterial(), each.Shared) << core.GetMaterial()->Name();
        } else {
            EXPECT_EQ(core.GetMaterial()->Shader()->Name(), each.Shader);
            EXPECT_EQ(KeywordsOf(*core.GetMaterial()), each.Keywords);
        }
    }
    EXPECT_TRUE(world.ConsumeWarnings().empty());
}

TEST(DynamicShaderCore, WritesWhatTheShadersRead) {
    TestWorld world;
    DynamicShaderCore core;
    const auto expect = [&](auto set, float value, const char* property, float written) {
        (core.*set)(value);
        core.Redraw();
        EXPECT_FLOAT_EQ(Written(core, property), written) << property << " of " << value;
    };
    expect(&DynamicShaderCore::SetSaturation, -0.5f, "_Saturation", 0.5f);
    expect(&DynamicShaderCore::SetSaturation, 0.5f, "_Saturation", -1.5f);
    expect(&DynamicShaderCore::SetContrast, 0.2f, "_Contrast", 3);
    expect(&DynamicShaderCore::SetContrast, -0.5f, "_Contrast", 0.5f);
    expect(&DynamicShaderCore::SetBrightnessMultiply, 0.2f, "_BrightnessMultiply", 2);
    expect(&DynamicShaderCore::SetBrightnessMultiply, -0.2f, "_BrightnessMultiply", 0.8f);
    expect(&DynamicShaderCore::SetHue, 0.5f, "_Hue", 1.570795f);
    expect(&DynamicShaderCore::SetBrightnessAdd, 0.3f, "_BrightnessAdditive", 0.3f);
}

TEST(ColorHash, IsThatOfTheBits) {
    EXPECT_EQ(ColorHash({1, 1, 1, 1}), -778043392);
    EXPECT_EQ(ColorHash({0, -0.0f, 0, 0}), 0);
}

}  // namespace
