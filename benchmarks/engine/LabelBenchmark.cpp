#include <hb.h>

#include <array>

#include "benchmarks/support/Comparison.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Fonts.h"
#include "engine/text/Label.h"
#include "tests/support/TestWorld.h"

using namespace Engine;

namespace {

constexpr std::array<std::string_view, 8> texts = {
    "120", "1,250", "Level 12", "x12", "99 %", "+35", "Kill 5 enemies with a rifle", "Not enough coins! Try again later.",
};

// A text that changes is measured and drawn anew.
void ChangeLabel(benchmark::State& state) {
    TestWorld world;
    SceneObject& object = SceneObject::Make("Label", {}, true);
    static_cast<RectTransform&>(object.GetTransform()).SetSizeDelta({800, 100});
    auto& label = object.Add<RichTextLabel>();
    std::size_t next = 0;
    for (auto _ : state) {
        label.SetText(texts[++next % texts.size()]);
        benchmark::DoNotOptimize(label.PreferredWidth());
        benchmark::DoNotOptimize(label.Shape().QuadCount());
    }
}

void ShapeOnly(benchmark::State& state) {
    TestWorld world;
    hb_font_t* font = Fonts::Instance().Face(false).Shaper();
    hb_buffer_t* buffer = hb_buffer_create();
    std::size_t next = 0;
    for (auto _ : state) {
        const std::string_view text = texts[++next % texts.size()];
        hb_buffer_clear_contents(buffer);
        hb_buffer_add_utf8(buffer, text.data(), static_cast<int>(text.size()), 0, static_cast<int>(text.size()));
        hb_buffer_guess_segment_properties(buffer);
        hb_shape(font, buffer, nullptr, 0);
        benchmark::DoNotOptimize(hb_buffer_get_length(buffer));
    }
    hb_buffer_destroy(buffer);
}

const Comparison label("a label's new text, measured and drawn", ChangeLabel, "the bare shaping of the text", ShapeOnly, 3);

}  // namespace
