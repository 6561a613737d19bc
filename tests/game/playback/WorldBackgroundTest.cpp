#include "engine/render/Camera.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "game/flow/WorldBackground.h"
#include "game/flow/manager/GameplayManager.h"
#include "tests/game/playback/Fight.h"
#include "tests/support/AuthoredField.h"

using namespace Engine;
using Kelmar::Level::Background::BackgroundScrolling3D;

struct WorldBackgroundTest : Fight {
    Ref<Transform> AddTile(const char* name, Vec3 position) {
        Transform& tile = SceneObject::Make(name).GetTransform();
        tile.SetPosition(position);
        return &tile;
    }
};

TEST_F(WorldBackgroundTest, TilesBehindTheCameraMoveAheadOfIt) {
    const Ref<Transform> left = AddTile("Left", {0, 0, 20}), right = AddTile("Right", {30, 0, 20});
    const Ref<Transform> bottom = AddTile("Bottom", {0, 0, 20}), top = AddTile("Top", {0, 50, 20});
    auto& background = SceneObject::Make("Background").Add<BackgroundScrolling3D>();
    using Tiles = std::vector<Ref<Transform>>;
    SetField(background, "left", Tiles{left});
    SetField(background, "right", Tiles{right});
    SetField(background, "bottom", Tiles{bottom});
    SetField(background, "top", Tiles{top});

    const struct {
        Vec3 CameraPosition;
        bool XOnly;
        float LeftX, RightX, BottomY, TopY;  // expected positions of the tiles
    } cases[] = {{{15, 10, -30}, false, 0, 30, 0, 50},
                 {{100, 10, -30}, false, 120, 90, 0, 50},
                 {{-40, 10, -30}, false, -60, -30, 0, 50},
                 {{-40, 130, -30}, true, -60, -30, 0, 50},
                 {{-40, 130, -30}, false, -60, -30, 100, 150}};
    for (const auto& testCase : cases) {
        SetField(background, "xOnly", testCase.XOnly);
        Manager->LevelCamera()->GetTransform().SetPosition(testCase.CameraPosition);
        World.RunFrame();
        EXPECT_EQ(left->Position().x, testCase.LeftX) << testCase.CameraPosition.x;
        EXPECT_EQ(right->Position().x, testCase.RightX) << testCase.CameraPosition.x;
        EXPECT_EQ(bottom->Position().y, testCase.BottomY) << testCase.CameraPosition.y;
        EXPECT_EQ(top->Position().y, testCase.TopY) << testCase.CameraPosition.y;
    }
}
