#include "engine/render/Sprite.h"

#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/render/AtlasPacker.h"
#include "engine/render/Texture.h"
#include "tests/support/TestWorld.h"

using namespace Engine;

namespace {

Rgba8 PixelAt(const Bitmap& picture, int x, int y) { return picture.Pixels[static_cast<std::size_t>(y * picture.Width + x)]; }

TEST(SpriteShape, InkSurroundsTheFillAndLaterShapesLieOnTop) {
    TestWorld world;
    SpriteShape ground;
    ground.Ellipse = Vec2(32, 32);
    ground.Radius = {20, 20};
    ground.Fill = Color(1, 1, 1);
    ground.Ink = 4;
    SpriteShape spot;
    spot.Box = Rect{28, 40, 8, 8};
    spot.Fill = Color(1, 0, 0);
    const Bitmap picture = DrawShapes(64, 64, std::vector{ground, spot});

    EXPECT_EQ(PixelAt(picture, 32, 20), Rgba8(Color(1, 1, 1)));
    EXPECT_EQ(PixelAt(picture, 32, 44), Rgba8(Color(1, 0, 0)));  // y counts from the bottom
    EXPECT_EQ(PixelAt(picture, 32 + 22, 32), Rgba8(ground.InkColor));
    EXPECT_EQ(PixelAt(picture, 32 + 26, 32), Rgba8());
}

TEST(SpriteShape, HalfCoveredPixelsKeepTheirPlainColour) {
    TestWorld world;
    SpriteShape box;
    box.Box = Rect{2, 2, 3.5f, 4};
    box.Fill = Color(1, 0.5f, 0);
    const Rgba8 border = PixelAt(DrawShapes(8, 8, {&box, 1}), 5, 3);
    EXPECT_NEAR(border.a, 128, 3);
    EXPECT_NEAR(border.r, 255, 3);
    EXPECT_NEAR(border.g, 128, 3);
}

TEST(SpriteShape, WhatLiesOutsideIsCut) {
    TestWorld world;
    SpriteShape star;
    star.Star = Vec2(0, 0);
    star.Radius = {30, 60};
    star.Fill = Color(1, 1, 1);
    star.Ink = 5;
    EXPECT_EQ(PixelAt(DrawShapes(16, 16, {&star, 1}), 1, 1), Rgba8(Color(1, 1, 1)));
}

TEST(SpritePages, APageGoesWithItsLastPicture) {
    TestWorld world;
    AtlasPacker pages;
    const Bitmap picture{8, 8, std::vector<Rgba8>(64)};
    AtlasPacker::Area one = pages.Add(picture), other = pages.Add(picture);
    const Ref<PixelTexture> page = one.Page;
    one = {};
    world.RunFrame();
    EXPECT_TRUE(page && other.Page == page);
    other = {};
    world.RunFrame();
    EXPECT_FALSE(page);
    EXPECT_TRUE(pages.Add(picture).Page) << "a new one begins";
}

TEST(SpritePages, PicturesNeverTouchAndFillFurtherPages) {
    TestWorld world;
    AtlasPacker pages;
    std::vector<AtlasPacker::Area> areas;
    for (int i = 0; i < 60; ++i) {
        const int width = 100 + i * 37 % 300, height = 60 + i * 53 % 400;
        Bitmap picture{width, height, std::vector<Rgba8>(static_cast<std::size_t>(width) * height, Rgba8(Color(1, 1, 1)))};
        areas.push_back(pages.Add(picture));
    }
    int secondPage = 0;
    for (std::size_t a = 0; a < areas.size(); ++a) {
        secondPage += areas[a].Page != areas[0].Page;
        const Rect& one = areas[a].Pixels;
        EXPECT_GE(one.x, 2);
        EXPECT_LE(one.x + one.width, 2046);
        EXPECT_LE(one.y + one.height, 2046);
        for (std::size_t b = a + 1; b < areas.size(); ++b) {
            if (areas[a].Page != areas[b].Page) continue;
            const Rect& other = areas[b].Pixels;
            const bool apart = one.x + one.width + 4 <= other.x || other.x + other.width + 4 <= one.x ||
                               one.y + one.height + 4 <= other.y || other.y + other.height + 4 <= one.y;
            EXPECT_TRUE(apart) << a << " and " << b;
        }
    }
    EXPECT_GT(secondPage, 0);
    // The rim repeats the border, so that a stretched plain area has no soft edge.
    const Rect& first = areas[0].Pixels;
    EXPECT_EQ(areas[0].Page->PixelData()[static_cast<std::size_t>((first.y - 2) * 2048 + first.x - 2)], Rgba8(Color(1, 1, 1)));
}

TEST(Sprite, IsCutFromATextureOrDrawnFromContent) {
    TestWorld world;
    const Held<PixelTexture> texture = PixelTexture::Make(64, 32);
    const Held<Sprite> cut = Sprite::Make(texture, Rect{8, 8, 20, 10}, Vec2(0.5f, 0), 10);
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
