#include <string>
#include <vector>

#include "benchmarks/support/Comparison.h"
#include "engine/core/Math.h"
#include "engine/render/Camera.h"
#include "engine/render/CameraDrawing.h"
#include "engine/render/Sprite.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/render/Texture.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Label.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasBatcher.h"
#include "engine/ui/Image.h"
#include "tests/support/TestWorld.h"

using namespace Engine;

namespace {

constexpr int GraphicCount = 400;

// A list with 200 rows. Each row is an image with a text of 16 characters on it.
struct ListWorld {
    ListWorld() : ListCamera(SceneObject::Make("Camera").Add<Camera>()), Root(SceneObject::Make("Canvas", {}, true).Add<Canvas>()) {
        Root.GetTransform().SetPosition({0, 0, 10});
        for (int i = 0; i < GraphicCount / 2; ++i) {
            SceneObject& row = SceneObject::Make("Row", &Root.GetTransform(), true);
            row.Add<Image>();
            RowTransforms.push_back(&row.GetTransform());
            Labels.push_back(&SceneObject::Make("Text", &row.GetTransform(), true).Add<RichTextLabel>());
            Labels.back()->SetText("Kill 5 enemies 0");
        }
    }
    void CreateDrawCalls() { CameraDrawing::AddToDrawList(ListCamera, DrawCalls); }  // does not send them to the graphics device

    TestWorld World;
    Camera& ListCamera;
    Canvas& Root;
    std::vector<Transform*> RowTransforms;
    std::vector<RichTextLabel*> Labels;
    DrawList DrawCalls;
};

void DrawUnchanged(benchmark::State& state) {
    ListWorld list;
    for (auto _ : state) list.CreateDrawCalls();
    const CanvasBatcher& batcher = list.Root.Batcher();
    if (batcher.DrawCalls().size() != 1 || batcher.RebuildCount() != 1)
        state.SkipWithError("the canvas has more than one draw call, or has been rebuilt without a change");
}

void MoveOneRow(benchmark::State& state) {
    ListWorld list;
    float x = 0;
    for (auto _ : state) {
        ++x;
        list.RowTransforms[7]->SetLocalPosition({x, 0, 0});
        list.CreateDrawCalls();
    }
}

void ChangeAllTexts(benchmark::State& state) {
    ListWorld list;
    int number = 0;
    for (auto _ : state) {
        ++number;
        const std::string text = "Kill 5 enemies " + std::to_string(number % 10);
        for (RichTextLabel* label : list.Labels) label->SetText(text);
        list.CreateDrawCalls();
    }
}

// The same number of sprites without a canvas. Each sprite is a separate draw call, which is created again in each iteration.
void DrawSprites(benchmark::State& state) {
    TestWorld world;
    Camera& camera = SceneObject::Make("Camera").Add<Camera>();
    const StrongRef<Sprite> sprite = Sprite::Make(PixelTexture::Make(4, 4), {0, 0, 4, 4}, {0.5f, 0.5f}, 100);
    for (int i = 0; i < GraphicCount; ++i) {
        SceneObject& object = SceneObject::Make("Sprite");
        object.GetTransform().SetPosition({0, 0, 10});
        object.Add<SpriteRenderer>().SetSprite(sprite);
    }
    DrawList drawCalls;
    for (auto _ : state) CameraDrawing::AddToDrawList(camera, drawCalls);
}

const Comparison unchanged("a canvas with 400 unchanged graphics", DrawUnchanged, "400 separate sprites", DrawSprites, 0.1);
const Comparison moved("a canvas in which 1 of 200 rows moves", MoveOneRow, "400 separate sprites", DrawSprites);
const Comparison texts("a canvas in which 200 texts change", ChangeAllTexts, "400 separate sprites", DrawSprites);

}  // namespace
