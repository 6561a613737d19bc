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

constexpr std::array<std::string_view, 8> Texts = {
    "120", "1,250", "Level 12", "x12", "99 %", "+35", "Kill 5 enemies with a rifle", "Not enough coins! Try again later.",
};

// Each new text has to be measured, and the label has to create the quads of its letters.
void ChangeLabel(benchmark::State& state) {
    TestWorld world;
    SceneObject& object = SceneObject::Make("Label", {}, true);
    static_cast<RectTransform&>(object.GetTransform()).SetSizeDelta({800, 100});
    auto& label = object.Add<RichTextLabel>();
    std::size_t textIndex = 0;
    for (auto _ : state) {
        label.SetText(Texts[++textIndex % Texts.size()]);
        benchmark::DoNotOptimize(label.PreferredWidth());
        benchmark::DoNotOptimize(label.Shape().QuadCount());
    }
}

// HarfBuzz only: shapes the text, but does not create quads.
void ShapeText(benchmark::State& state) {
    TestWorld world;
    constexpr std::size_t RegularFace = 0;
    hb_font_t* font = Fonts::Instance().Face(RegularFace).Shaper();
    hb_buffer_t* buffer = hb_buffer_create();
    std::size_t textIndex = 0;
    for (auto _ : state) {
        const std::string_view text = Texts[++textIndex % Texts.size()];
        hb_buffer_clear_contents(buffer);
        hb_buffer_add_utf8(buffer, text.data(), static_cast<int>(text.size()), 0, static_cast<int>(text.size()));
        hb_buffer_guess_segment_properties(buffer);
        hb_shape(font, buffer, nullptr, 0);
        benchmark::DoNotOptimize(hb_buffer_get_length(buffer));
    }
    hb_buffer_destroy(buffer);
}

const Comparison label("changing the text of a label", ChangeLabel, "shaping the text with HarfBuzz", ShapeText, 3);

}  // namespace
