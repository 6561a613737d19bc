#include "engine/render/Sprite.h"

#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/render/AtlasPacker.h"
#include "engine/render/Texture.h"
#include "tests/support/TestWorld.h"

using namespace Engine;

namespace {

Rgba8 PixelAt(const Bitmap& bitmap, int x, int y) { return bitmap.Pixels[static_cast<std::size_t>(y * bitmap.Width + x)]; }

TEST(SpriteShape, InkSurroundsTheFillAndLaterShapesAreDrawnOnTop) {
    TestWorld world;
    SpriteShape ground;
    ground.EllipseCenter = Vec2(32, 32);
    ground.Radius = {20, 20};
    ground.Fill = Color(1, 1, 1);
    ground.StrokeWidth = 4;
    SpriteShape spot;
    spot.Box = Rect{28, 40, 8, 8};
    spot.Fill = Color(1, 0, 0);
    const Bitmap bitmap = DrawShapes(64, 64, std::vector{ground, spot});

    EXPECT_EQ(PixelAt(bitmap, 32, 20), Rgba8(Color(1, 1, 1)));
    EXPECT_EQ(PixelAt(bitmap, 32, 44), Rgba8(Color(1, 0, 0)));  // y counts from the bottom
    EXPECT_EQ(PixelAt(bitmap, 32 + 22, 32), Rgba8(ground.StrokeColor));
    EXPECT_EQ(PixelAt(bitmap, 32 + 26, 32), Rgba8());
}

TEST(SpriteShape, PartlyCoveredPixelsChangeOnlyTheirAlpha) {
    TestWorld world;
    SpriteShape box;
    box.Box = Rect{2, 2, 3.5f, 4};
    box.Fill = Color(1, 0.5f, 0);
    const Rgba8 border = PixelAt(DrawShapes(8, 8, {&box, 1}), 5, 3);
    EXPECT_NEAR(border.a, 128, 3);
    EXPECT_NEAR(border.r, 255, 3);
    EXPECT_NEAR(border.g, 128, 3);
}

TEST(SpriteShape, ShapesAreClippedAtTheBorderOfTheBitmap) {
    TestWorld world;
    SpriteShape star;
    star.StarCenter = Vec2(0, 0);
    star.Radius = {30, 60};
    star.Fill = Color(1, 1, 1);
    star.StrokeWidth = 5;
    EXPECT_EQ(PixelAt(DrawShapes(16, 16, {&star, 1}), 1, 1), Rgba8(Color(1, 1, 1)));
}

TEST(SpritePages, APageIsFreedWithItsLastSprite) {
    TestWorld world;
    AtlasPacker pages;
    const Bitmap bitmap{8, 8, std::vector<Rgba8>(64)};
    AtlasPacker::Area one = pages.Add(bitmap), other = pages.Add(bitmap);
    const Ref<PixelTexture> page = one.Page;
    one = {};
    world.RunFrame();
    EXPECT_TRUE(page && other.Page == page);
    other = {};
    world.RunFrame();
    EXPECT_FALSE(page);
    EXPECT_TRUE(pages.Add(bitmap).Page) << "the next sprite gets a new page";
}

TEST(SpritePages, SpritesHaveADistanceAndFillSeveralPages) {
    TestWorld world;
    AtlasPacker pages;
    std::vector<AtlasPacker::Area> areas;
    for (int i = 0; i < 60; ++i) {
        const int width = 100 + i * 37 % 300, height = 60 + i * 53 % 400;
        Bitmap bitmap{width, height, std::vector<Rgba8>(static_cast<std::size_t>(width) * height, Rgba8(Color(1, 1, 1)))};
        areas.push_back(pages.Add(bitmap));
    }
    int countOutsideFirstPage = 0;
    for (std::size_t a = 0; a < areas.size(); ++a) {
        countOutsideFirstPage += areas[a].Page != areas[0].Page;
        const Rect& one = areas[a].PixelRect;
        EXPECT_GE(one.x, 2);
        EXPECT_LE(one.x + one.width, 2046);
        EXPECT_LE(one.y + one.height, 2046);
        for (std::size_t b = a + 1; b < areas.size(); ++b) {
            if (areas[a].Page != areas[b].Page) continue;
            const Rect& other = areas[b].PixelRect;
            constexpr float MinDistance = 4;  // each sprite has two pixels of padding
            const bool areApartInX = one.x + one.width + MinDistance <= other.x || other.x + other.width + MinDistance <= one.x;
            const bool areApartInY = one.y + one.height + MinDistance <= other.y || other.y + other.height + MinDistance <= one.y;
            EXPECT_TRUE(areApartInX || areApartInY) << a << " and " << b;
        }
    }
    EXPECT_GT(countOutsideFirstPage, 0);
    // The padding around a sprite repeats its border pixels, so that texture filtering does not make the edge transparent.
    const Rect& first = areas[0].PixelRect;
    EXPECT_EQ(areas[0].Page->PixelData()[static_cast<std::size_t>((first.y - 2) * 2048 + first.x - 2)], Rgba8(Color(1, 1, 1)));
}

TEST(Sprite, CanBeMadeFromATextureOrDefinedInContent) {
    TestWorld world;
    const StrongRef<PixelTexture> texture = PixelTexture::Make(64, 32);
    const StrongRef<Sprite> cut = Sprite::Make(texture, Rect{8, 8, 20, 10}, Vec2(0.5f, 0), 10);
    EXPECT_FALSE(cut->IsPacked());
    EXPECT_EQ(cut->TextureRect(), (Rect{8, 8, 20, 10}));
    EXPECT_EQ(cut->LocalBounds().min, Vec3(-1, 0, 0));
    EXPECT_EQ(cut->LocalBounds().max, Vec3(1, 1, 0));

    const Ref<Sprite> panel = Content::Load<Sprite>("Sprites/Panel"), coin = Content::Load<Sprite>("Sprites/coin");
    ASSERT_TRUE(panel && coin);
    EXPECT_TRUE(panel->IsPacked());
    EXPECT_GT(panel->Borders().x, 0);
    EXPECT_EQ(panel->PixelRect().Size(), panel->TextureRect().Size());
    EXPECT_EQ(panel->Texture(), coin->Texture());
    EXPECT_TRUE(world.ConsumeWarnings().empty());
}

}  // namespace
