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

constexpr int Count = 400;

// A canvas of rows, each an image with a text of 16 letters on it, drawn as far as the graphics device.
struct Rows {
    Rows() : Eye(SceneObject::Make("Eye").Add<Camera>()), Root(SceneObject::Make("Canvas", {}, true).Add<Canvas>()) {
        Root.GetTransform().SetPosition({0, 0, 10});
        for (int i = 0; i < Count / 2; ++i) {
            SceneObject& row = SceneObject::Make("Row", &Root.GetTransform(), true);
            row.Add<Image>();
            Places.push_back(&row.GetTransform());
            Texts.push_back(&SceneObject::Make("Text", &row.GetTransform(), true).Add<RichTextLabel>());
            Texts.back()->SetText("Kill 5 enemies 0");
        }
    }
    void Draw() { CameraDrawing::Collect(Eye, List); }

    TestWorld World;
    Camera& Eye;
    Canvas& Root;
    std::vector<Transform*> Places;
    std::vector<RichTextLabel*> Texts;
    DrawList List;
};

void Unchanged(benchmark::State& state) {
    Rows rows;
    for (auto _ : state) rows.Draw();
    if (rows.Root.Batcher().DrawCalls().size() != 1 || rows.Root.Batcher().RebuildCount() != 1)
        state.SkipWithError("not one call, made once");
}

void OneMoved(benchmark::State& state) {
    Rows rows;
    float place = 0;
    for (auto _ : state) {
        rows.Places[7]->SetLocalPosition({++place, 0, 0});
        rows.Draw();
    }
}

void AllTexts(benchmark::State& state) {
    Rows rows;
    int number = 0;
    for (auto _ : state) {
        const std::string text = "Kill 5 enemies " + std::to_string(++number % 10);
        for (RichTextLabel* label : rows.Texts) label->SetText(text);
        rows.Draw();
    }
}

// The same number of plain pictures, each asked and drawn by itself in every frame.
void OneByOne(benchmark::State& state) {
    TestWorld world;
    Camera& eye = SceneObject::Make("Eye").Add<Camera>();
    const Held<Sprite> picture = Sprite::Make(PixelTexture::Make(4, 4), {0, 0, 4, 4}, {0.5f, 0.5f}, 100);
    for (int i = 0; i < Count; ++i) {
        SceneObject& object = SceneObject::Make("Picture");
        object.GetTransform().SetPosition({0, 0, 10});
        object.Add<SpriteRenderer>().SetSprite(picture);
    }
    DrawList list;
    for (auto _ : state) CameraDrawing::Collect(eye, list);
}

const Comparison unchanged("a canvas of 400 graphics, unchanged", Unchanged, "400 sprites of their own", OneByOne, 0.1);
const Comparison moved("one of the 400 moved", OneMoved, "400 sprites of their own", OneByOne);
const Comparison texts("its 200 texts changed", AllTexts, "400 sprites of their own", OneByOne);

}  // namespace
