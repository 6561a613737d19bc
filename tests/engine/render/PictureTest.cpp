#include <gtest/gtest.h>

#include <algorithm>
#include <array>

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
#include "engine/ui/Image.h"
#include "tests/support/AuthoredField.h"
#include "tests/support/HiddenHost.h"

using namespace Engine;

namespace {

// The world's origin is the center of the picture, which is 10 world units high.
class PictureTest : public testing::Test {
protected:
    PictureTest() {
        MainCamera.GetTransform().SetPosition({0, 0, -10});
        MainCamera.SetOrthographic(true);
        MainCamera.SetOrthographicSize(5);
        PinkMaterial->Set(Shader::Property("_Color"), Pink);
    }
    SceneObject& AddBox(Vec3 position, Vec3 eulerAngles = {}) {
        MeshShape box;
        box.Box = Vec3(1);
        const StrongRef<Mesh> mesh = Mesh::Make("Box");
        BuildMesh(*mesh, {&box, 1}, {});
        SceneObject& object = SceneObject::Make("Box");
        object.GetTransform().SetPosition(position);
        object.GetTransform().SetRotation(Math::FromEuler(eulerAngles));
        object.Add<MeshHolder>().SetMesh(mesh);
        object.Add<MeshRenderer>().SetMaterial(PinkMaterial);
        return object;
    }
    void ExpectColor(const PixelTexture& screenshot, Vec2 worldPosition, Color expected) {
        const float pixelsPerUnit = static_cast<float>(screenshot.Height()) / 10;
        const int x = static_cast<int>(static_cast<float>(screenshot.Width()) / 2 + worldPosition.x * pixelsPerUnit);
        const int y = static_cast<int>(static_cast<float>(screenshot.Height()) / 2 + worldPosition.y * pixelsPerUnit);
        const Color actual = screenshot.PixelData()[static_cast<std::size_t>(y * screenshot.Width() + x)];
        EXPECT_LT(glm::distance(Vec4(actual), Vec4(expected)), 0.04f)
            << "at " << worldPosition.x << ", " << worldPosition.y << ": " << actual.r << ", " << actual.g << ", " << actual.b;
    }

    HiddenHost Host{360, 640};
    Camera& MainCamera = SceneObject::Make("Camera").Add<Camera>();
    const Color Pink{0.9f, 0.2f, 0.5f}, Ink{0.09f, 0.05f, 0.14f};
    const StrongRef<Material> PinkMaterial = Material::Make(Shader::Find("Comic/Surface"));
};

TEST_F(PictureTest, LitAndShadedSidesOutlinesSkyAndLinesHaveTheExpectedColours) {
    ASSERT_TRUE(GraphicsDevice::IsOpen());
    const StrongRef<Material> sky = Material::Make(Shader::Find("Comic/Sky"));
    const Color night(0.2f, 0.1f, 0.5f);
    for (const char* part : {"_Top", "_Middle", "_Low", "_Sun"}) sky->Set(Shader::Property(part), night);
    CurrentRenderSettings().Sky = sky;

    AddBox({-1.5f, 2, 0});
    AddBox({1.5f, 2, 0}).GetTransform().SetLocalScale({-1, 1, 1});
    AddBox({-1.5f, -2, 0}, {60, 0, 0});  // the camera sees its lower side, which is in the shade
    LineRenderer& beam = SceneObject::Make("Beam").Add<LineRenderer>();
    beam.SetPoints(
        std::vector<Vec3>{{0.5f, -3, 0}, {2, -2, 0}, {1, -2.667f, 0}, {2, -2, 0}, {0.5f, -1, 0}});  // the line runs back over itself
    beam.SetStartWidth(0.4f);
    beam.SetEndWidth(0.4f);
    beam.SetStartColor({1, 0, 0});
    beam.SetEndColor({1, 0, 0});

    Loop::Step(0.1);
    const StrongRef<PixelTexture> screenshot = Graphics::ReadScreen();
    const Color ambient = CurrentRenderSettings().AmbientLight;
    ExpectColor(*screenshot, {-1.5f, 2}, Pink);
    ExpectColor(*screenshot, {1.5f, 2}, Pink);  // mirroring must not turn the box inside out
    ExpectColor(*screenshot, {-1.5f, -2.3f}, Vec4(Pink) * Vec4(ambient));
    ExpectColor(*screenshot, {-2.515f, 2}, Ink);
    ExpectColor(*screenshot, {0, 4.5f}, Color(0.2f, 0.1f, 0.5f));
    ExpectColor(*screenshot, {1.25f, -2.5f}, {1, 1, 1});
    ExpectColor(*screenshot, {1.5f, -2}, night);  // between two segments of the line
    EXPECT_GT(Graphics::LastFrameCounts().Draws, 5);
}

TEST_F(PictureTest, ALineIsNotDrawnBeyondItsMaximumLength) {
    ASSERT_TRUE(GraphicsDevice::IsOpen());
    LineRenderer& beam = SceneObject::Make("Beam").Add<LineRenderer>();
    beam.SetPoints(std::vector<Vec3>{{-3, 0, 0}, {-0.5f, 0, 0}, {-2.5f, 0, 0}, {0, 0, 0}, {3, 0, 0}});  // the line runs back over itself
    beam.SetStartWidth(0.4f);
    beam.SetEndWidth(0.4f);
    beam.SetMaxLength(4);
    Loop::Step(0.1);
    const StrongRef<PixelTexture> screenshot = Graphics::ReadScreen();
    ExpectColor(*screenshot, {0.7f, 0}, {1, 1, 1});
    ExpectColor(*screenshot, {1.5f, 0}, MainCamera.Background());
}

TEST_F(PictureTest, AShapeWithoutAnOutlineHasNoInkLinesAtItsBorders) {
    MeshShape panel;
    panel.Panel = Vec2(1);
    panel.OutlineWidth = 0;
    const StrongRef<Mesh> mesh = Mesh::Make("Panel");
    BuildMesh(*mesh, {&panel, 1}, {});
    const Vec2 centerOfFace(0.5f);
    EXPECT_EQ(mesh->TextureCoordinates(1), std::vector<Vec2>(4, centerOfFace));
}

TEST_F(PictureTest, AJoinedLimbHasAnOutlineWhereItCrossesTheBody) {
    MeshShape body, limb;
    body.Box = Vec3(3, 4.5f, 0.1f);
    body.Position = Vec3(0, 0, 0.14f);  // the limb is half sunk into the body
    limb.Limb = {Vec3(0, 2, 0), Vec3(0, 0, 0), Vec3(0, -3, 0)};
    limb.Radius = {1, 1, 1};
    limb.IsJoined = true;
    const StrongRef<Mesh> mesh = Mesh::Make("Body");
    BuildMesh(*mesh, std::array{body, limb}, {});
    SceneObject& object = SceneObject::Make("Body");
    object.Add<MeshHolder>().SetMesh(mesh);
    object.Add<MeshRenderer>().SetMaterial(PinkMaterial);

    ExpectColor(*Graphics::ReadScreen(), {-1.025f, -1}, Ink);
}

TEST_F(PictureTest, AHaloIsAWhiteLineAroundTheInkOutline) {
    MainCamera.SetClearingMode(Camera::Clearing::Color);
    MainCamera.SetBackground({0, 0, 0});
    SceneObject& box = AddBox({0, 0, 0});
    const auto findBrightestBesideBox = [&] {
        const StrongRef<PixelTexture> screenshot = Graphics::ReadScreen();
        const int row = screenshot->Height() / 2 * screenshot->Width();
        float brightest = 0;
        for (int x = 0; x < screenshot->Width() / 2 - screenshot->Height() / 10; ++x)
            brightest = std::max(brightest, Color(screenshot->PixelData()[static_cast<std::size_t>(row + x)]).b);
        return brightest;
    };
    const float withoutHalo = findBrightestBesideBox();
    SetField(*box.Get<Renderer>(), "_HasHalo", true);
    Loop::Step(0.1);
    EXPECT_GT(findBrightestBesideBox(), withoutHalo + 0.3f);
}

TEST_F(PictureTest, AHaloDoesNotCoverAPartFarBehindTheOrigin) {
    MeshShape part;
    part.Box = Vec3(1);
    part.Position = Vec3(0, 0, 3);
    const StrongRef<Mesh> mesh = Mesh::Make("Part");
    BuildMesh(*mesh, {&part, 1}, {});
    SceneObject& object = AddBox({0, 0, 0});
    object.Get<MeshHolder>()->SetMesh(mesh);
    object.Get<Renderer>()->SetHalo(true);
    ExpectColor(*Graphics::ReadScreen(), {0, 0}, Pink);
}

TEST_F(PictureTest, ObjectsCastShadowsOnlyIfShadowsAreEnabled) {
    const Vec3 towardsLight(-0.413f, 0.709f, -0.571f);
    AddBox({0, 0, 4}).GetTransform().SetLocalScale({2, 2, 1});
    AddBox(Vec3(0, 0, 3) + towardsLight * 5.0f).Get<Renderer>()->SetShadowMode(ShadowCasting::On);
    ExpectColor(*Graphics::ReadScreen(), {0, 0}, Pink);
    Loop::Step(0.1);
    CurrentRenderSettings().Shadows = ShadowQuality::HardOnly;
    const StrongRef<PixelTexture> screenshot = Graphics::ReadScreen();
    ExpectColor(*screenshot, {0, 0}, Vec4(Pink) * Vec4(CurrentRenderSettings().AmbientLight));
    ExpectColor(*screenshot, {1.7f, 1.7f}, Pink);
}

TEST_F(PictureTest, ASideAtTheBorderOfTwoFogStepsHasASingleColour) {
    MainCamera.SetOrthographic(false);
    MainCamera.GetTransform().SetRotation(Math::FromEuler({7, 11, 0}));
    RenderSettings& settings = CurrentRenderSettings();
    settings.FogColor = {0, 1, 0};
    const float step = settings.FogStart - FogViewDistance + (settings.FogEnd - settings.FogStart) / 10;
    AddBox({0, 0, step + 1}).GetTransform().SetLocalScale({30, 30, 1});
    const StrongRef<PixelTexture> screenshot = Graphics::ReadScreen();
    for (float y = -4; y < 4; y += 0.1f) ExpectColor(*screenshot, {y / 2, y}, Vec4(Pink) * 0.8f + Vec4(0, 0.2f, 0, 0.2f));
}

TEST_F(PictureTest, SeveralCamerasCanDrawToTheSameRenderTexture) {
    AddBox({0, 0, 0}).SetLayer(3);
    const StrongRef<RenderTexture> target = RenderTexture::Make(100, 100, 24), smallCopy = RenderTexture::Make(50, 50, 0);
    MainCamera.SetCullingMask({});
    MainCamera.SetTarget(target);
    MainCamera.SetBackground({0, 1, 0});
    MainCamera.Render();
    Graphics::Copy(target, smallCopy);  // the copy must not affect the picture that the second camera continues

    Camera& second = SceneObject::Make("Second").Add<Camera>();
    second.GetTransform().SetPosition({0, 0, -10});
    second.SetTarget(target);
    second.SetOrthographic(true);
    second.SetClearingMode(Camera::Clearing::Depth);
    second.Render();

    const StrongRef<PixelTexture> screenshot = PixelTexture::Make(100, 100);
    RenderTexture::SetActive(target);
    screenshot->ReadRenderTarget(0, 0, 100, 100, 0, 0);
    ExpectColor(*screenshot, {0, 0}, Pink);
    ExpectColor(*screenshot, {3, 3}, {0, 1, 0});
    RenderTexture::SetActive(smallCopy);
    screenshot->ReadRenderTarget(0, 0, 50, 50, 0, 0);
    EXPECT_EQ(Color(screenshot->PixelData()[20 * 100 + 20]), Color(0, 1, 0));
}

TEST_F(PictureTest, ShapesOverThePictureOfAnotherCameraHaveSoftEdges) {
    MainCamera.SetCullingMask({});
    MainCamera.SetClearingMode(Camera::Clearing::Color);
    MainCamera.SetBackground({1, 1, 1});
    AddBox({0, 0, 0}, {0, 0, 20});
    Camera& second = SceneObject::Make("Second").Add<Camera>();
    second.GetTransform().SetPosition({0, 0, -10});
    second.SetOrthographic(true);
    second.SetClearingMode(Camera::Clearing::Depth);

    // The box and its outline contain little green, and the background contains much.
    const StrongRef<PixelTexture> screenshot = Graphics::ReadScreen();
    const auto isSoft = [](Rgba8 pixel) { return pixel.g > 90 && pixel.g < 210; };
    EXPECT_GT(std::ranges::count_if(screenshot->PixelData(), isSoft), 50);
    ExpectColor(*screenshot, {2.5f, 2.5f}, {1, 1, 1});
}

TEST_F(PictureTest, RoundShapesHaveMoreCornersInCloseUps) {
    SceneObject& figure = SceneObject::Make("Figure");
    figure.Add<MeshHolder>().SetMesh(Content::Load<Mesh>("Meshes/Boss"));
    figure.Add<MeshRenderer>().SetMaterial(PinkMaterial);
    const auto countTriangles = [&](float orthographicSize) {
        MainCamera.SetOrthographicSize(orthographicSize);
        Loop::Step(0.1);
        Graphics::ReadScreen();  // draws the frame
        return Graphics::LastFrameCounts().Triangles;
    };
    const int inPlay = countTriangles(6), inCloseUp = countTriangles(1.3f);
    EXPECT_GT(inPlay, 0);
    EXPECT_GT(inCloseUp, 2 * inPlay);
}

TEST_F(PictureTest, TheMemoryOfCloseUpsCanBeFreed) {
    const Ref<Mesh> mesh = Content::Load<Mesh>("Meshes/Boss");
    const Ref<const Mesh> closeUp(&mesh->CloseUp());
    ASSERT_NE(closeUp, mesh);
    Mesh::FreeVariants();
    Loop::Step(0.1);
    EXPECT_FALSE(closeUp);
    EXPECT_GT(mesh->CloseUp().VertexCount(), mesh->VertexCount());
}

TEST_F(PictureTest, TextLooksTheSameAfterTheGlyphAtlasHasGrown) {
    SceneObject& object = SceneObject::Make("Text", {}, true);
    object.GetTransform().SetLocalScale(Vec3(0.01f));
    object.Add<Canvas>();
    TextLabel& label = object.Add<TextLabel>();
    label.SetText("Ok");
    label.SetFontSize(400);
    Loop::Step(0.1);
    const StrongRef<PixelTexture> before = Graphics::ReadScreen();
    const Ref<Texture> glyphAtlas = DefaultUiMaterial()->TextureOf(Shader::Property("_Glyphs"));
    const int height = glyphAtlas->Height();
    for (unsigned glyph = 1; glyph < 400; ++glyph) Fonts::Instance().GetOrDraw(true, glyph);
    EXPECT_GT(glyphAtlas->Height(), height);
    Loop::Step(0.1);
    EXPECT_EQ(Graphics::ReadScreen()->Pixels(), before->Pixels());
    ExpectColor(*before, {0.75f, 0}, {1, 1, 1});  // inside the vertical stroke of the "k"
}

TEST_F(PictureTest, GraphicsBelowAnImageThatCoversTheScreenAreSkippedInThatFrame) {
    const auto addImage = [](int sortingLayer, Color color) {
        SceneObject& object = SceneObject::Make("Image", {}, true);
        object.Add<Canvas>().SetSortingLayer(sortingLayer);
        const StrongRef<PixelTexture> texture = PixelTexture::Make(1, 1);
        texture->SetPixels({&color, 1});
        texture->Apply();
        auto& image = object.Add<RawImage>();
        image.SetTexture(texture);
        return texture;
    };
    const auto countDraws = [](const Texture* coveringImage) {
        Loop::Step(0.1);
        if (coveringImage) Graphics::SkipBelow(*Camera::All().front(), *coveringImage);
        Graphics::ReadScreen();  // draws the frame
        return Graphics::LastFrameCounts().Draws;
    };
    const Color red(1, 0, 0), green(0, 1, 0), blue(0, 0, 1);
    const StrongRef<PixelTexture> background = addImage(1, green);
    addImage(0, red);  // below the background
    const StrongRef<PixelTexture> button = addImage(2, blue);
    const StrongRef<PixelTexture> unused = PixelTexture::Make(1, 1);
    EXPECT_EQ(countDraws(nullptr), 3);
    EXPECT_EQ(countDraws(background.Get()), 2);
    ExpectColor(*Graphics::ReadScreen(), {0, 0}, blue);
    EXPECT_EQ(countDraws(button.Get()), 1);
    EXPECT_EQ(countDraws(unused.Get()), 3) << "an image that is not drawn covers nothing";
    EXPECT_EQ(countDraws(nullptr), 3);
}

TEST_F(PictureTest, ASpriteThatFacesTheCameraLooksTheSameFromAllSides) {
    SpriteRenderer& bubble = SceneObject::Make("Bubble").Add<SpriteRenderer>();
    bubble.SetSprite(Content::Load<Sprite>("Sprites/coin"));
    bubble.GetTransform().SetPosition({1, 2, 0});
    const auto pictureFrom = [&](float angle) {
        const Quat rotation = Math::FromEuler({0, angle, 0});
        MainCamera.GetTransform().SetRotation(rotation);
        MainCamera.GetTransform().SetPosition(bubble.GetTransform().Position() + rotation * Vec3(0, 0, -10));
        Loop::Step(0.1);
        return Graphics::ReadScreen();
    };
    const StrongRef<PixelTexture> front = pictureFrom(0);
    const auto countDifferences = [&](const PixelTexture& picture) {
        int count = 0;
        for (std::size_t i = 0; i < picture.PixelData().size(); ++i) count += picture.PixelData()[i] != front->PixelData()[i];
        return count;
    };
    EXPECT_GT(countDifferences(*pictureFrom(80)), 1000);
    SetField(bubble, "_FacesCamera", true);
    EXPECT_LT(countDifferences(*pictureFrom(80)), 10);  // rounding errors
}

TEST_F(PictureTest, TexturesAndMeshesAreRestoredAfterTheDeviceWasLost) {
    AddBox({0, 0, 0});
    SpriteRenderer& coin = SceneObject::Make("Coin").Add<SpriteRenderer>();
    coin.SetSprite(Content::Load<Sprite>("Sprites/coin"));
    coin.GetTransform().SetPosition({0, 3, 0});
    const StrongRef<PixelTexture> before = Graphics::ReadScreen();

    Host.LoseGraphics();
    Loop::Step(0.1);
    EXPECT_EQ(Color(Graphics::ReadScreen()->PixelData()[0]), Color());
    ASSERT_TRUE(Host.RestoreGraphics());
    Loop::Step(0.1);
    EXPECT_EQ(Graphics::ReadScreen()->Pixels(), before->Pixels());
}

TEST_F(PictureTest, EachPairOfBlurPassesBlursMoreThanThePreviousOne) {
    const Ref<Material> blur = Content::Load<Material>("Materials/Blur");
    ASSERT_TRUE(blur);
    constexpr int size = 32;
    const StrongRef<PixelTexture> edge = PixelTexture::Make(size, size), result = PixelTexture::Make(size, size);
    for (int i = 0; i < size * size; ++i)
        edge->PixelData()[static_cast<std::size_t>(i)] = i % size < size / 2 ? Color(0, 0, 0) : Color(1, 1, 1);
    edge->Apply();
    const StrongRef<RenderTexture> blurredHorizontally = RenderTexture::AcquireFromPool(size, size, 0);
    const StrongRef<RenderTexture> blurred = RenderTexture::AcquireFromPool(size, size, 0);
    int previousGrayCount = 0;
    for (const int firstPass : {1, 3, 5}) {
        Graphics::Copy(edge, blurredHorizontally, blur, firstPass);
        Graphics::Copy(blurredHorizontally, blurred, blur, firstPass + 1);
        RenderTexture::SetActive(blurred);
        result->ReadRenderTarget(0, 0, size, size, 0, 0);
        const std::span<const Rgba8> row = result->PixelData().subspan(size * size / 2, size);
        const auto isGray = [](Rgba8 pixel) { return pixel.r > 2 && pixel.r < 253; };
        const auto grayCount = std::count_if(row.begin(), row.end(), isGray);
        EXPECT_GT(grayCount, previousGrayCount);
        EXPECT_EQ(row.front().r, 0);
        EXPECT_EQ(row.back().r, 255);
        previousGrayCount = static_cast<int>(grayCount);
    }
}

}  // namespace
