#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <map>

#include "engine/core/Math.h"
#include "engine/core/Type.h"
#include "engine/render/Camera.h"
#include "engine/render/Graphics.h"
#include "engine/render/GraphicsDevice.h"
#include "engine/render/Sprite.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/render/Texture.h"
#include "engine/scene/Loop.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "tests/support/HiddenHost.h"
#include "visuals/materials/DynamicMaterial.h"

using namespace Engine;
using Brindle::Framework::Visuals::DynamicMaterial::BlendModeFast;
using Brindle::Framework::Visuals::DynamicMaterial::DynamicMaterial;

namespace {

// Reference formulas for the blend modes of picture editors, for one colour channel. `base` is the value of the lower layer, `top` that of
// the upper layer.
float LinearBurn(float base, float top) { return std::max(base + top - 1, 0.f); }
float LinearDodge(float base, float top) { return std::min(base + top, 1.f); }
float ColorBurn(float base, float top) {
    if (base >= 1) return 1;
    return top <= 0 ? 0 : 1 - std::min(1.f, (1 - base) / top);
}
float ColorDodge(float base, float top) {
    if (base <= 0) return 0;
    return top >= 1 ? 1 : std::min(1.f, base / (1 - top));
}
float Darken(float base, float top) { return std::min(base, top); }
float Lighten(float base, float top) { return std::max(base, top); }
float Screen(float base, float top) { return 1 - (1 - base) * (1 - top); }
float HardLight(float base, float top) { return top <= 0.5f ? base * 2 * top : Screen(base, 2 * top - 1); }
float Overlay(float base, float top) { return HardLight(top, base); }
float SoftLight(float base, float top) {
    if (top <= 0.5f) return base - (1 - 2 * top) * base * (1 - base);
    const float lightened = base <= 0.25f ? ((16 * base - 12) * base + 4) * base : std::sqrt(base);
    return base + (2 * top - 1) * (lightened - base);
}
float VividLight(float base, float top) { return top <= 0.5f ? ColorBurn(base, 2 * top) : ColorDodge(base, 2 * top - 1); }
float LinearLight(float base, float top) { return std::clamp(base + 2 * top - 1, 0.f, 1.f); }
float PinLight(float base, float top) { return top <= 0.5f ? std::min(base, 2 * top) : std::max(base, 2 * top - 1); }
float HardMix(float base, float top) { return base + top >= 1 ? 1.f : 0.f; }
float Difference(float base, float top) { return std::abs(base - top); }
float Exclusion(float base, float top) { return base + top - 2 * base * top; }
float Subtract(float base, float top) { return std::max(base - top, 0.f); }
float Divide(float base, float top) { return top <= 0 ? 1 : std::min(base / top, 1.f); }

float LowestChannel(Vec3 color) { return std::min({color.r, color.g, color.b}); }
float HighestChannel(Vec3 color) { return std::max({color.r, color.g, color.b}); }
float Luminosity(Vec3 color) { return 0.3f * color.r + 0.59f * color.g + 0.11f * color.b; }
float Saturation(Vec3 color) { return HighestChannel(color) - LowestChannel(color); }

Vec3 WithLuminosity(Vec3 color, float luminosity) {
    color += luminosity - Luminosity(color);

    // If a channel is now outside 0..1, the colour is moved towards the grey of the same luminosity until all channels are valid.
    const float grey = Luminosity(color), lowest = LowestChannel(color), highest = HighestChannel(color);
    if (lowest < 0) color = grey + (color - grey) * (grey / (grey - lowest));
    if (highest > 1) color = grey + (color - grey) * ((1 - grey) / (highest - grey));
    return color;
}
Vec3 WithSaturation(Vec3 color, float saturation) {
    const float currentSaturation = Saturation(color);
    return currentSaturation > 0 ? (color - LowestChannel(color)) * (saturation / currentSaturation) : Vec3(0);
}

Vec3 Blend(std::string_view mode, Vec3 base, Vec3 top) {
    if (mode == "DarkerColor") return Luminosity(base) < Luminosity(top) ? base : top;
    if (mode == "LighterColor") return Luminosity(base) > Luminosity(top) ? base : top;
    if (mode == "Hue") return WithLuminosity(WithSaturation(top, Saturation(base)), Luminosity(base));
    if (mode == "Saturation") return WithLuminosity(WithSaturation(base, Saturation(top)), Luminosity(base));
    if (mode == "Color") return WithLuminosity(top, Luminosity(base));
    if (mode == "Luminosity") return WithLuminosity(base, Luminosity(top));
    if (mode == "Multiply") return base * top;

    // All other modes blend each channel separately.
    using BlendChannel = float (*)(float base, float top);
    static const std::map<std::string_view, BlendChannel> channelModes = {
        {"Darken", Darken},       {"ColorBurn", ColorBurn},   {"LinearBurn", LinearBurn},   {"Lighten", Lighten},
        {"Screen", Screen},       {"ColorDodge", ColorDodge}, {"LinearDodge", LinearDodge}, {"Overlay", Overlay},
        {"SoftLight", SoftLight}, {"HardLight", HardLight},   {"VividLight", VividLight},   {"LinearLight", LinearLight},
        {"PinLight", PinLight},   {"HardMix", HardMix},       {"Difference", Difference},   {"Exclusion", Exclusion},
        {"Subtract", Subtract},   {"Divide", Divide}};
    const BlendChannel blend = channelModes.at(mode);
    return {blend(base.r, top.r), blend(base.g, top.g), blend(base.b, top.b)};
}

StrongRef<Sprite> MakePlainSprite(Vec3 color, float alpha) {
    const StrongRef<PixelTexture> texture = PixelTexture::Make(2, 2);
    texture->SetPixels(std::vector<Color>(4, Color(color.r, color.g, color.b, alpha)));
    texture->Apply();
    return Sprite::Make(texture, {0, 0, 2, 2}, {0.5f, 0.5f}, 1);
}

Color CenterPixel(const PixelTexture& texture) { return texture.PixelData()[texture.Height() / 2 * texture.Width() + texture.Width() / 2]; }

TEST(LayerStyles, GiveTheColoursThatPictureEditorsGive) {
    const HiddenHost host(64, 64);
    ASSERT_TRUE(GraphicsDevice::IsOpen());
    Camera& camera = SceneObject::Make("Eye").Add<Camera>();
    camera.GetTransform().SetPosition({0, 0, -10});
    camera.SetOrthographic(true);
    camera.SetOrthographicSize(1);
    SpriteRenderer& lowerSprite = SceneObject::Make("Below").Add<SpriteRenderer>();
    SpriteRenderer& upperSprite = SceneObject::Make("Above").Add<SpriteRenderer>();
    upperSprite.SetSortingOrder(1);
    DynamicMaterial& dynamicMaterial = upperSprite.GetSceneObject().Add<DynamicMaterial>();
    const StrongRef<RenderTexture> target = RenderTexture::Make(8, 8, 24);
    const StrongRef<PixelTexture> targetPixels = PixelTexture::Make(8, 8);

    struct Layers {
        Vec3 Base, Top;
    };
    const Layers layers[] = {
        {{0.9f, 0.3f, 0.1f}, {0.2f, 0.6f, 0.8f}}, {{0.2f, 0.25f, 0.7f}, {0.7f, 0.9f, 0.45f}}, {{0.6f, 0.6f, 0.6f}, {0.85f, 0.1f, 0.3f}}};
    for (const EnumName& mode : NamesOfEnum<BlendModeFast::_BlendMode>()) {
        dynamicMaterial.SetBlendMode(static_cast<BlendModeFast::_BlendMode>(mode.Value));
        camera.SetTarget(target);
        for (const auto& [base, top] : layers) {
            for (const float alpha : {1.f, 0.5f}) {
                lowerSprite.SetSprite(MakePlainSprite(base, 1));
                upperSprite.SetSprite(MakePlainSprite(top, alpha));
                dynamicMaterial.OnUpdate();
                camera.Render();
                RenderTexture::SetActive(target);
                targetPixels->ReadRenderTarget(0, 0, 8, 8, 0, 0);
                RenderTexture::SetActive({});

                const Color drawn = CenterPixel(*targetPixels);
                const Vec3 expected = Math::Lerp(base, Blend(mode.Name, base, top), alpha);
                EXPECT_LT(glm::distance(Vec3(drawn.r, drawn.g, drawn.b), expected), 0.02f)
                    << mode.Name << " with alpha " << alpha << ": " << drawn.r << ", " << drawn.g << ", " << drawn.b << " and not "
                    << expected.r << ", " << expected.g << ", " << expected.b;
            }
        }

        // The screen and render textures use different framebuffers. Both must show the same final colours.
        camera.SetTarget({});
        Loop::Step(0);
        const Color onScreen = CenterPixel(*Graphics::ReadScreen()), inTarget = CenterPixel(*targetPixels);
        EXPECT_LT(glm::distance(Vec4(onScreen), Vec4(inTarget)), 0.02f) << mode.Name;
    }
}

}  // namespace
