#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <functional>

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

// The layer styles as picture editors define them: b is what lies below, s what is laid over it.
float Burn(float b, float s) { return b >= 1 ? 1 : s <= 0 ? 0 : 1 - std::min(1.f, (1 - b) / s); }
float Dodge(float b, float s) { return b <= 0 ? 0 : s >= 1 ? 1 : std::min(1.f, b / (1 - s)); }
float Screen(float b, float s) { return 1 - (1 - b) * (1 - s); }
float HardLight(float b, float s) { return s <= 0.5f ? b * 2 * s : Screen(b, 2 * s - 1); }
float SoftLight(float b, float s) {
    const float curve = b <= 0.25f ? ((16 * b - 12) * b + 4) * b : std::sqrt(b);
    return s <= 0.5f ? b - (1 - 2 * s) * b * (1 - b) : b + (2 * s - 1) * (curve - b);
}

float Luminosity(Vec3 c) { return 0.3f * c.r + 0.59f * c.g + 0.11f * c.b; }
float Saturation(Vec3 c) { return std::max({c.r, c.g, c.b}) - std::min({c.r, c.g, c.b}); }
Vec3 SetLuminosity(Vec3 c, float luminosity) {
    c += luminosity - Luminosity(c);
    const float l = Luminosity(c), low = std::min({c.r, c.g, c.b}), high = std::max({c.r, c.g, c.b});
    if (low < 0) c = l + (c - l) * (l / (l - low));
    if (high > 1) c = l + (c - l) * ((1 - l) / (high - l));
    return c;
}
Vec3 SetSaturation(Vec3 c, float saturation) {
    const float low = std::min({c.r, c.g, c.b}), spread = Saturation(c);
    return spread > 0 ? (c - low) * (saturation / spread) : Vec3(0);
}

Vec3 Expected(std::string_view style, Vec3 b, Vec3 s) {
    const auto each = [&](const std::function<float(float, float)>& blend) {
        return Vec3(blend(b.r, s.r), blend(b.g, s.g), blend(b.b, s.b));
    };
    if (style == "Darken") return each([](float x, float y) { return std::min(x, y); });
    if (style == "Multiply") return b * s;
    if (style == "ColorBurn") return each(Burn);
    if (style == "LinearBurn") return each([](float x, float y) { return std::max(x + y - 1, 0.f); });
    if (style == "DarkerColor") return Luminosity(b) < Luminosity(s) ? b : s;
    if (style == "Lighten") return each([](float x, float y) { return std::max(x, y); });
    if (style == "Screen") return each(Screen);
    if (style == "ColorDodge") return each(Dodge);
    if (style == "LinearDodge") return each([](float x, float y) { return std::min(x + y, 1.f); });
    if (style == "LighterColor") return Luminosity(b) > Luminosity(s) ? b : s;
    if (style == "Overlay") return each([](float x, float y) { return HardLight(y, x); });
    if (style == "SoftLight") return each(SoftLight);
    if (style == "HardLight") return each(HardLight);
    if (style == "VividLight") return each([](float x, float y) { return y <= 0.5f ? Burn(x, 2 * y) : Dodge(x, 2 * y - 1); });
    if (style == "LinearLight") return each([](float x, float y) { return std::clamp(x + 2 * y - 1, 0.f, 1.f); });
    if (style == "PinLight") return each([](float x, float y) { return y <= 0.5f ? std::min(x, 2 * y) : std::max(x, 2 * y - 1); });
    if (style == "HardMix") return each([](float x, float y) { return x + y >= 1 ? 1.f : 0.f; });
    if (style == "Difference") return each([](float x, float y) { return std::abs(x - y); });
    if (style == "Exclusion") return each([](float x, float y) { return x + y - 2 * x * y; });
    if (style == "Subtract") return each([](float x, float y) { return std::max(x - y, 0.f); });
    if (style == "Divide") return each([](float x, float y) { return y <= 0 ? 1 : std::min(x / y, 1.f); });
    if (style == "Hue") return SetLuminosity(SetSaturation(s, Saturation(b)), Luminosity(b));
    if (style == "Saturation") return SetLuminosity(SetSaturation(b, Saturation(s)), Luminosity(b));
    if (style == "Color") return SetLuminosity(s, Luminosity(b));
    if (style == "Luminosity") return SetLuminosity(b, Luminosity(s));
    return Vec3(-1);
}

Held<Sprite> Plain(Vec3 color, float alpha) {
    const Held<PixelTexture> texture = PixelTexture::Make(2, 2);
    texture->SetPixels(std::vector<Color>(4, Color(color.r, color.g, color.b, alpha)));
    texture->Apply();
    return Sprite::Make(texture, {0, 0, 2, 2}, {0.5f, 0.5f}, 1);
}

TEST(LayerStyles, GiveTheColoursThatPictureEditorsGive) {
    const HiddenHost host(64, 64);
    ASSERT_TRUE(GraphicsDevice::IsOpen());
    Camera& eye = SceneObject::Make("Eye").Add<Camera>();
    eye.GetTransform().SetPosition({0, 0, -10});
    eye.SetOrthographic(true);
    eye.SetOrthographicSize(1);
    SpriteRenderer& below = SceneObject::Make("Below").Add<SpriteRenderer>();
    SpriteRenderer& above = SceneObject::Make("Above").Add<SpriteRenderer>();
    above.SetSortingOrder(1);
    DynamicMaterial& live = above.GetSceneObject().Add<DynamicMaterial>();
    const Held<RenderTexture> target = RenderTexture::Make(8, 8, 24);
    const Held<PixelTexture> read = PixelTexture::Make(8, 8);

    const Vec3 colors[][2] = {{{0.9f, 0.3f, 0.1f}, {0.2f, 0.6f, 0.8f}},  // below, above
                              {{0.2f, 0.25f, 0.7f}, {0.7f, 0.9f, 0.45f}},
                              {{0.6f, 0.6f, 0.6f}, {0.85f, 0.1f, 0.3f}}};
    for (const EnumName& style : NamesOfEnum<BlendModeFast::_BlendMode>()) {
        live.SetBlendMode(static_cast<BlendModeFast::_BlendMode>(style.Value));
        for (const auto& [b, s] : colors) {
            for (const float alpha : {1.f, 0.5f}) {
                below.SetSprite(Plain(b, 1));
                above.SetSprite(Plain(s, alpha));
                live.OnUpdate();
                eye.SetTarget(target);  // a picture of samples, as cameras with a target draw
                eye.Render();
                RenderTexture::SetActive(target);
                read->ReadTarget(0, 0, 8, 8, 0, 0);
                RenderTexture::SetActive({});
                const Color drawn = read->PixelData()[4 * 8 + 4];
                const Vec3 expected = Math::Lerp(b, Expected(style.Name, b, s), alpha);
                EXPECT_LT(glm::distance(Vec3(drawn.r, drawn.g, drawn.b), expected), 0.02f)
                    << style.Name << " with alpha " << alpha << ": " << drawn.r << ", " << drawn.g << ", " << drawn.b << " and not "
                    << expected.r << ", " << expected.g << ", " << expected.b;
            }
        }
        eye.SetTarget({});
        Loop::Step(0);  // a frame is drawn once
        const Color onScreen = Graphics::ReadScreen()->PixelData()[32 * 64 + 32];
        const Color inTarget = read->PixelData()[4 * 8 + 4];
        EXPECT_LT(glm::distance(Vec4(onScreen), Vec4(inTarget)), 0.02f) << style.Name;
    }
}

}  // namespace
