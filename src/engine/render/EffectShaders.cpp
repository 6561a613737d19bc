#include "engine/render/EffectShaders.h"

#include <string>

#include "engine/render/BuiltInShaders.h"
#include "engine/render/Shader.h"

namespace Engine {
namespace {

constexpr Vec4 White{1, 1, 1, 1};

// ---- Masks

// A cover that goes where the mask opens. "inside" is the place on the sprite in its own directions, as large as it stands in the world.
constexpr std::string_view MaskVertex = R"(
in vec3 Position;
in vec4 Color;
in vec2 Coordinates;
out vec4 color;
out vec2 at, inside;
void main() {
    color = Color;
    at = Coordinates;
    inside = Position.xy * vec2(length(Place[0].xyz), length(Place[1].xyz));
    gl_Position = ViewProjection * Place * vec4(Position, 1.);
}
)";
constexpr std::string_view MaskFragment = R"(
in vec4 color;
in vec2 at, inside;
out vec4 result;
uniform sampler2D _MainTex;
uniform float _Smoothness;

// The edge lies centred on the border and is at least a pixel wide.
float EdgeOf(float depth) { return max(_Smoothness, max(fwidth(depth), 1e-5)); }
void Open(float depth, float edge) {
    float closed = clamp(.5 - depth / edge, 0., 1.);
    result = texture(_MainTex, at) * vec4(color.rgb * color.a, color.a) * closed;
}
)";
constexpr std::string_view LinearMask = R"(
uniform float _Direction, _Offset;
void main() {
    float depth = _Offset - dot(inside, vec2(cos(radians(_Direction)), sin(radians(_Direction))));
    Open(depth, EdgeOf(depth));
}
)";
constexpr std::string_view CircleMask = R"(
uniform vec4 _Center;
uniform float _Radius;
uniform vec4 Extent;
void main() {
    vec2 middle = (Extent.xy + Extent.zw * _Center.xy) * vec2(length(Place[0].xyz), length(Place[1].xyz));
    float depth = _Radius - distance(inside, middle), edge = EdgeOf(depth);
    Open(depth - max(edge * .5 - _Radius, 0.), edge);  // at radius 0 not even the middle is open
}
)";

// A shadow over the whole view with a rounded hole; all measures are pixels from the view's middle.
constexpr std::string_view HoleFragment = R"(
in vec4 color;
in vec2 at;
out vec4 result;
uniform vec4 _Color;
uniform float _CenterX, _CenterY, _ElongationX, _ElongationY, _Radius, _Thickness, _Focus;
void main() {
    vec2 p = gl_FragCoord.xy - Corner - Pixels * .5 - vec2(_CenterX, _CenterY);
    float d = length(max(abs(p) - vec2(_ElongationX, _ElongationY), 0.)) - _Radius;
    float a = color.a * _Color.a * _Focus * smoothstep(0., max(_Thickness, .001), d);
    result = vec4(color.rgb * _Color.rgb * a, a);
}
)";

// ---- Live colours

// The plain shared looks take their tint from the renderer, whatever "_Color" somebody wrote into them.
constexpr std::string_view PlainColors = R"(
in vec4 color;
in vec2 at;
out vec4 result;
uniform sampler2D _MainTex;
void main() {
    vec4 picture = texture(_MainTex, at);
    Blend(picture.rgb / max(picture.a, .001) * color.rgb, picture.a * color.a);
}
)";
constexpr std::string_view ColorOperations = R"(
in vec4 color;
in vec2 at;
out vec4 result;
uniform sampler2D _MainTex, _MainTex2;
uniform vec4 _Color, _ColorShiny, _TexcoordAtlas;
uniform float _Saturation, _Contrast, _Hue, _BrightnessAdditive, _BrightnessMultiply;
uniform float _Distortion, _LightSize, _Intensity, _OnlyLight, _LightBump;

vec3 TurnHue(vec3 c, float angle) {
    const vec3 grey = vec3(.57735);
    return c * cos(angle) + cross(grey, c) * sin(angle) + grey * dot(grey, c) * (1. - cos(angle));
}
void main() {
    vec4 picture = texture(_MainTex, at);
    vec3 c = picture.rgb / max(picture.a, .001);
    float a = picture.a * color.a;      // the renderer's colour stands in "_Color" too; a canvas adds its fading to the alpha
#if defined(TINT) || defined(BASIC)
    c *= _Color.rgb;
#endif
#if defined(SATURATION) || defined(ADVANCED)
    c = mix(c, vec3(dot(c, vec3(.299, .587, .114))), _Saturation);
#endif
#if defined(CONTRAST) || defined(ADVANCED)
    c = (c - .5) * _Contrast + .5;
#endif
#if defined(HUE) || defined(ADVANCED)
    c = TurnHue(c, _Hue);
#endif
#if defined(BRIGHTNESS_MULTIPLY) || defined(BASIC)
    c *= _BrightnessMultiply;
#endif
#if defined(BRIGHTNESS_ADDITIVE) || defined(BASIC)
    c += _BrightnessAdditive;
#endif
#ifdef SHINY
    // A bar of light wanders from left to right; the texture is its shape.
    vec2 place = (at - _TexcoordAtlas.xy) / max(_TexcoordAtlas.zw, vec2(1e-5));
    float across = (place.x - (1.09 - _Distortion)) / max(_LightSize, .001) + .5;
    float light = texture(_MainTex2, vec2(across, place.y)).a * step(0., across) * step(across, 1.) * _Intensity * _ColorShiny.a;
    c = mix(c, _ColorShiny.rgb, clamp(light, 0., 1.)) + _LightBump * light;
    a *= mix(1., clamp(light, 0., 1.), _OnlyLight);
#endif
    Blend(clamp(c, 0., 1.), a);
}
)";

// How a colour becomes what the blend factors need. Where nothing is drawn, multiplying needs white and overlaying grey.
constexpr std::string_view BlendNormally = "void Blend(vec3 c, float a) { result = vec4(c * a, a); }\n";
constexpr std::string_view BlendMultiplied = "void Blend(vec3 c, float a) { result = vec4(mix(vec3(1.), c, a), 1.); }\n";
constexpr std::string_view BlendOverlaid = "void Blend(vec3 c, float a) { result = vec4(mix(vec3(.5), c, a), .5); }\n";

struct BlendKind {
    const char* Name;
    std::string_view Text;
    float Source, Target;
};
constexpr BlendKind BlendKinds[] = {
    {"NoAlphaAdditive", BlendNormally, 5, 10}, {"Multiply", BlendMultiplied, 2, 0}, {"Overlay", BlendOverlaid, 2, 3}};

// The text of Blend goes in front of main, behind the declarations.
std::string WithBlend(std::string_view fragment, std::string_view blend) {
    std::string text(fragment);
    return text.insert(text.find("void main()"), blend);
}

}  // namespace

void AddEffectShaders() {
    const auto addMask = [](const char* name, std::string_view fragment) {
        Shader::Add(name, {.Vertex = std::string(MaskVertex), .Fragment = std::string(MaskFragment).append(fragment)});
    };
    addMask("Comics/LinearMask", LinearMask);
    addMask("Comics/CircleMask", CircleMask);
    Shader::Add("Comic/Hole", {.Vertex = std::string(FlatVertexText),
                               .Fragment = std::string(HoleFragment),
                               .Defaults = {{"_Color", White}, {"_MainTex_ST", Vec4(1, 1, 0, 0)}}});

    const std::vector<std::string> single = {"TINT", "BRIGHTNESS_ADDITIVE", "BRIGHTNESS_MULTIPLY", "SATURATION", "CONTRAST", "HUE"};
    std::vector<std::string> all = single;
    all.insert(all.end(), {"BASIC", "ADVANCED", "SHINY", "MASK"});
    for (const BlendKind& kind : BlendKinds) {
        ShaderSource source{.Vertex = std::string(FlatVertexText), .Fragment = WithBlend(PlainColors, kind.Text)};
        source.Defaults = {{"_MainTex_ST", Vec4(1, 1, 0, 0)}, {"MySrcMode", Vec4(kind.Source)}, {"MyDstMode", Vec4(kind.Target)}};
        Shader::Add(std::string("DynamicMaterial/Shared/") + kind.Name, source);

        source.Fragment = WithBlend(ColorOperations, kind.Text);
        source.Defaults.insert(source.Defaults.end(), {{"_Color", White},
                                                       {"_ColorShiny", White},
                                                       {"_Contrast", Vec4(1)},
                                                       {"_BrightnessMultiply", Vec4(1)},
                                                       {"_TexcoordAtlas", Vec4(0, 0, 1, 1)}});
        source.Keywords = single;
        Shader::Add(std::string("DynamicMaterial/ColorOperation/") + kind.Name, source);
        source.Keywords = all;
        Shader::Add(std::string("DynamicMaterial/ColorOperation/MaskShiny/") + kind.Name, source);
        // The layer styles would need the picture behind: they draw normally, with all colour operations.
        if (kind.Text == BlendNormally) Shader::Add("DynamicMaterial/PhotoshopBlendModes", source);
    }
}

}  // namespace Engine
