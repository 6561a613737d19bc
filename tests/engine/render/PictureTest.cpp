#include <gtest/gtest.h>

#include <algorithm>

#include "engine/content/Content.h"
#include "engine/core/Math.h"
#include "engine/platform/Device.h"
#include "engine/render/Camera.h"
#include "engine/render/Graphics.h"
#include "engine/render/GraphicsDevice.h"
#include "engine/render/Light.h"
#include "engine/render/MeshHolder.h"
#include "engine/render/MeshShape.h"
#include "engine/render/Renderer.h"
#include "engine/render/Ribbon.h"
#include "engine/render/Shader.h"
#include "engine/render/Sprite.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/scene/Loop.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "engine/text/Fonts.h"
#include "engine/text/Label.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasMaterial.h"
#include "tests/support/HiddenHost.h"

using namespace Engine;

namespace {

// What is drawn, by the colour of a few places. One world unit is a tenth of the picture's height, the origin its middle.
class Drawn : public testing::Test {
protected:
    Drawn() {
        Eye.GetTransform().SetPosition({0, 0, -10});
        Eye.SetOrthographic(true);
        Eye.SetOrthographicSize(5);
        Look->Set(Shader::Property("_Color"), Orange);
    }
    SceneObject& AddBox(Vec3 place, Vec3 turn = {}) {
        MeshShape box;
        box.Box = Vec3(1);
        const Held<Mesh> mesh = Mesh::Make("Box");
        BuildMesh(*mesh, {&box, 1}, {});
        SceneObject& object = SceneObject::Make("Box");
        object.GetTransform().SetPosition(place);
        object.GetTransform().SetRotation(Math::FromEuler(turn));
        object.Add<MeshHolder>().SetMesh(mesh);
        object.Add<MeshRenderer>().SetMaterial(Look);
        return object;
    }
    void ExpectColor(const PixelTexture& picture, Vec2 place, Color expected) {
        const float unit = static_cast<float>(picture.Height()) / 10;
        const int x = static_cast<int>(static_cast<float>(picture.Width()) / 2 + place.x * unit);
        const int y = static_cast<int>(static_cast<float>(picture.Height()) / 2 + place.y * unit);
        const Color found = picture.PixelData()[static_cast<std::size_t>(y * picture.Width() + x)];
        EXPECT_LT(glm::distance(Vec4(found), Vec4(expected)), 0.04f)
            << "at " << place.x << ", " << place.y << ": " << found.r << ", " << found.g << ", " << found.b;
    }

    HiddenHost Host{360, 640};
    Camera& Eye = SceneObject::Make("Camera").Add<Camera>();
    const Color Orange{0.9f, 0.5f, 0.2f}, Ink{0.09f, 0.05f, 0.14f};
    const Held<Material> Look = Material::Make(Shader::Find("Comic/Surface"));
};

TEST_F(Drawn, LightShadeInkSkyAndBeamHaveTheirColours) {
    ASSERT_TRUE(GraphicsDevice::IsOpen());
    const Held<Material> sky = Material::Make(Shader::Find("Comic/Sky"));
    const Color night(0.2f, 0.1f, 0.5f);
    for (const char* part : {"_Top", "_Middle", "_Low", "_Sun"}) sky->Set(Shader::Property(part), night);
    CurrentRenderSettings().Sky = sky;

    AddBox({-1.5f, 2, 0});
    AddBox({1.5f, 2, 0}).GetTransform().SetLocalScale({-1, 1, 1});
    AddBox({-1.5f, -2, 0}, {60, 0, 0});  // shows its underside
    LineRenderer& beam = SceneObject::Make("Beam").Add<LineRenderer>();
    beam.SetPoints(std::vector<Vec3>{{0.5f, -3, 0}, {2, -2, 0}, {1, -2.667f, 0}, {2, -2, 0}, {0.5f, -1, 0}});  // runs back on itself
    beam.SetStartWidth(0.4f);
    beam.SetEndWidth(0.4f);
    beam.SetStartColor({1, 0, 0});
    beam.SetEndColor({1, 0, 0});

    Loop::Step(0.1);
    const Held<PixelTexture> picture = Graphics::ReadScreen();
    const Color ambient = CurrentRenderSettings().AmbientLight;
    ExpectColor(*picture, {-1.5f, 2}, Orange);
    ExpectColor(*picture, {1.5f, 2}, Orange);  // mirrored, and no blot
    ExpectColor(*picture, {-1.5f, -2.3f}, Vec4(Orange) * Vec4(ambient));
    ExpectColor(*picture, {-2.515f, 2}, Ink);
    ExpectColor(*picture, {0, 4.5f}, Color(0.2f, 0.1f, 0.5f));
    ExpectColor(*picture, {1.25f, -2.5f}, {1, 1, 1});
    ExpectColor(*picture, {1.5f, -2}, night);  // between the beam's legs
    EXPECT_GT(Graphics::LastFrameCounts().Draws, 5);
}

TEST_F(Drawn, WhatStandsInTheLightThrowsAShadowWhenTheyAreOn) {
    const Vec3 towardsLight(-0.413f, 0.709f, -0.571f);
    AddBox({0, 0, 4}).GetTransform().SetLocalScale({2, 2, 1});
    AddBox(Vec3(0, 0, 3) + towardsLight * 5.0f).Get<Renderer>()->SetShadowMode(ShadowCasting::On);
    ExpectColor(*Graphics::ReadScreen(), {0, 0}, Orange);
    Loop::Step(0.1);
    CurrentRenderSettings().Shadows = ShadowQuality::HardOnly;
    const Held<PixelTexture> picture = Graphics::ReadScreen();
    ExpectColor(*picture, {0, 0}, Vec4(Orange) * Vec4(CurrentRenderSettings().AmbientLight));
    ExpectColor(*picture, {1.7f, 1.7f}, Orange);
}

TEST_F(Drawn, AFaceRightOnAStepOfTheFogHasOneColour) {
    Eye.SetOrthographic(false);
    Eye.GetTransform().SetRotation(Math::FromEuler({7, 11, 0}));
    RenderSettings& settings = CurrentRenderSettings();
    settings.FogColor = {0, 1, 0};
    const float step = settings.FogStart - FogViewDistance + (settings.FogEnd - settings.FogStart) / 10;
    AddBox({0, 0, step + 1}).GetTransform().SetLocalScale({30, 30, 1});
    const Held<PixelTexture> picture = Graphics::ReadScreen();
    for (float y = -4; y < 4; y += 0.1f) ExpectColor(*picture, {y / 2, y}, Vec4(Orange) * 0.8f + Vec4(0, 0.2f, 0, 0.2f));
}

TEST_F(Drawn, ATargetShowsInTheNextPictureAndCamerasAddUpInIt) {
    AddBox({0, 0, 0}).SetLayer(3);
    const Held<RenderTexture> target = RenderTexture::Make(100, 100, 24), copy = RenderTexture::Make(50, 50, 0);
    Eye.SetCullingMask({});
    Eye.SetTarget(target);
    Eye.SetBackground({0, 1, 0});
    Eye.Render();
    Graphics::Copy(target, copy);  // the second camera must find again what was drawn, not what the copy needed

    Camera& second = SceneObject::Make("Second").Add<Camera>();
    second.GetTransform().SetPosition({0, 0, -10});
    second.SetTarget(target);
    second.SetOrthographic(true);
    second.SetClearingMode(Camera::Clearing::Depth);
    second.Render();

    const Held<PixelTexture> picture = PixelTexture::Make(100, 100);
    RenderTexture::SetActive(target);
    picture->ReadTarget(0, 0, 100, 100, 0, 0);
    ExpectColor(*picture, {0, 0}, Orange);
    ExpectColor(*picture, {3, 3}, {0, 1, 0});
    RenderTexture::SetActive(copy);
    picture->ReadTarget(0, 0, 50, 50, 0, 0);
    EXPECT_EQ(Color(picture->PixelData()[20 * 100 + 20]), Color(0, 1, 0));
}

TEST_F(Drawn, TextLooksTheSameWhenThePageOfGlyphsHasGrown) {
    SceneObject& object = SceneObject::Make("Text", {}, true);
    object.GetTransform().SetLocalScale(Vec3(0.01f));
    object.Add<Canvas>();
    TextLabel& label = object.Add<TextLabel>();
    label.SetText("Ok");
    label.SetFontSize(400);
    Loop::Step(0.1);
    const Held<PixelTexture> before = Graphics::ReadScreen();
    const Ref<Texture> page = DefaultUiMaterial()->TextureOf(Shader::Property("_Glyphs"));
    const int height = page->Height();
    for (unsigned glyph = 1; glyph < 400; ++glyph) Fonts::Instance().GetOrDraw(true, glyph);
    EXPECT_GT(page->Height(), height);
    Loop::Step(0.1);
    EXPECT_EQ(Graphics::ReadScreen()->Pixels(), before->Pixels());
    ExpectColor(*before, {0.75f, 0}, {1, 1, 1});  // the stem of the k
}

TEST_F(Drawn, ALostDeviceIsFilledAgainFromMemory) {
    AddBox({0, 0, 0});
    SpriteRenderer& coin = SceneObject::Make("Coin").Add<SpriteRenderer>();
    coin.SetSprite(Content::Load<Sprite>("Sprites/coin"));
    coin.GetTransform().SetPosition({0, 3, 0});
    const Held<PixelTexture> before = Graphics::ReadScreen();

    Host.LoseGraphics();
    Loop::Step(0.1);
    EXPECT_EQ(Color(Graphics::ReadScreen()->PixelData()[0]), Color());
    ASSERT_TRUE(Host.RestoreGraphics());
    Loop::Step(0.1);
    EXPECT_EQ(Graphics::ReadScreen()->Pixels(), before->Pixels());
}

TEST_F(Drawn, EachPairOfBlurPassesSoftensAnEdgeMoreWidely) {
    const Ref<Material> blur = Content::Load<Material>("Materials/Blur");
    ASSERT_TRUE(blur);
    constexpr int size = 32;
    const Held<PixelTexture> edge = PixelTexture::Make(size, size), result = PixelTexture::Make(size, size);
    for (int i = 0; i < size * size; ++i)
        edge->PixelData()[static_cast<std::size_t>(i)] = i % size < size / 2 ? Color(0, 0, 0) : Color(1, 1, 1);
    edge->Apply();
    const Held<RenderTexture> across = RenderTexture::AcquireFromPool(size, size, 0), down = RenderTexture::AcquireFromPool(size, size, 0);
    int softBefore = 0;
    for (const int pair : {1, 3, 5}) {
        Graphics::Copy(edge, across, blur, pair);
        Graphics::Copy(across, down, blur, pair + 1);
        RenderTexture::SetActive(down);
        result->ReadTarget(0, 0, size, size, 0, 0);
        const std::span<const Rgba8> row = result->PixelData().subspan(size * size / 2, size);
        const auto soft = std::count_if(row.begin(), row.end(), [](Rgba8 pixel) { return pixel.r > 2 && pixel.r < 253; });
        EXPECT_GT(soft, softBefore);
        EXPECT_EQ(row.front().r, 0);
        EXPECT_EQ(row.back().r, 255);
        softBefore = static_cast<int>(soft);
    }
}

}  // namespace
