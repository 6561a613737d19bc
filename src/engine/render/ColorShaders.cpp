#include <string>
#include <vector>

#include "engine/render/EffectShaders.h"
#include "engine/render/Shader.h"

namespace Engine {
namespace {

constexpr Vec4 White{1, 1, 1, 1};

// Hands on "spot": where on its whole picture a point lies, 0..1. Canvases tell it; of a sprite "_TexcoordAtlas" is its part of the
// texture.
constexpr std::string_view SpotVertex = R"(
in vec3 Position;
in vec4 Color;
in vec2 Coordinates;
in vec4 Coordinates1;
out vec4 color;
out vec2 at, spot;
uniform vec4 _MainTex_ST, _TexcoordAtlas;
void main() {
    color = Color;
    at = Coordinates * _MainTex_ST.xy + _MainTex_ST.zw;
    spot = Coordinates1.z > .5 ? Coordinates1.xy : (Coordinates - _TexcoordAtlas.xy) / max(_TexcoordAtlas.zw, vec2(1e-5));
    gl_Position = ViewProjection * Place * vec4(Position, 1.);
}
)";

// What each fragment text below begins with.
constexpr std::string_view SpotFragment = R"(
in vec4 color;
in vec2 at, spot;
out vec4 result;
uniform sampler2D _MainTex;
)";

// The plain shared looks take their tint from the renderer, whatever "_Color" somebody wrote into them.
constexpr std::string_view PlainColors = R"(
void main() {
    vec4 picture = texture(_MainTex, at);
    Blend(picture.rgb / max(picture.a, .001) * color.rgb, picture.a * color.a);
}
)";

// What lies under a mask of the canvas is cut off before it comes here, with and without the switch for it.
constexpr std::string_view ColorOperations = R"(
uniform vec4 _Color;
uniform float _Saturation, _Contrast, _Hue, _BrightnessAdditive, _BrightnessMultiply;

vec3 TurnHue(vec3 c, float angle) {
    const vec3 grey = vec3(.57735);
    return c * cos(angle) + cross(grey, c) * sin(angle) + grey * dot(grey, c) * (1. - cos(angle));
}
#ifdef SHINY
uniform sampler2D _MainTex2;
uniform vec4 _ColorShiny;
uniform float _Distortion, _LightSize, _Intensity, _OnlyLight, _LightBump;

// A bar of light wanders from beyond the left edge, at 1.18, to beyond the right one, at 0. The texture is its shape. Ink stays ink.
void Shine(inout vec3 c, inout float a) {
    float size = max(_LightSize, .001), middle = .5 + (.59 - _Distortion) / 1.18 * (1. + size);
    float across = (spot.x - middle) / size + .5;
    float light = texture(_MainTex2, vec2(across, spot.y)).r * step(0., across) * step(across, 1.) * _Intensity * _ColorShiny.a;
    light *= smoothstep(.12, .3, max(max(c.r, c.g), c.b));
    c = mix(c, _ColorShiny.rgb, clamp(light, 0., 1.)) + _LightBump * light;
    a *= mix(1., clamp(light, 0., 1.), _OnlyLight);
}
#endif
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
    Shine(c, a);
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

// ---- Layer styles: b is the picture behind, s what is drawn over it. Where nothing is behind, s stands as it is.

constexpr std::string_view LayerBlend = R"(
uniform sampler2D Behind;
float Light(vec3 c) { return dot(c, vec3(.3, .59, .11)); }
float Spread(vec3 c) { return max(max(c.r, c.g), c.b) - min(min(c.r, c.g), c.b); }
vec3 WithLight(vec3 c, float light) {
    c += light - Light(c);
    float l = Light(c), low = min(min(c.r, c.g), c.b), high = max(max(c.r, c.g), c.b);
    if (low < 0.) c = l + (c - l) * l / (l - low);
    if (high > 1.) c = l + (c - l) * (1. - l) / (high - l);
    return c;
}
vec3 WithSpread(vec3 c, float spread) {
    float low = min(min(c.r, c.g), c.b);
    return (c - low) / max(Spread(c), 1e-5) * spread;
}
float Burn(float b, float s) { return b >= 1. ? 1. : s <= 0. ? 0. : 1. - min(1., (1. - b) / s); }
float Dodge(float b, float s) { return b <= 0. ? 0. : s >= 1. ? 1. : min(1., b / (1. - s)); }
float Hard(float b, float s) { return s <= .5 ? 2. * b * s : 1. - 2. * (1. - b) * (1. - s); }
float Soft(float b, float s) {
    float d = b <= .25 ? ((16. * b - 12.) * b + 4.) * b : sqrt(b);
    return s <= .5 ? b - (1. - 2. * s) * b * (1. - b) : b + (2. * s - 1.) * (d - b);
}
#define EACH(f) vec3(f(b.r, s.r), f(b.g, s.g), f(b.b, s.b))
float Vivid(float b, float s) { return s <= .5 ? Burn(b, 2. * s) : Dodge(b, 2. * s - 1.); }
float Pin(float b, float s) { return s <= .5 ? min(b, 2. * s) : max(b, 2. * s - 1.); }
float Share(float b, float s) { return s <= 0. ? 1. : min(1., b / s); }

vec3 Layered(vec3 b, vec3 s) {
#if defined(BLENDMODES_MODE_DARKEN)
    return min(b, s);
#elif defined(BLENDMODES_MODE_MULTIPLY)
    return b * s;
#elif defined(BLENDMODES_MODE_COLORBURN)
    return EACH(Burn);
#elif defined(BLENDMODES_MODE_LINEARBURN)
    return max(b + s - 1., 0.);
#elif defined(BLENDMODES_MODE_DARKERCOLOR)
    return Light(s) < Light(b) ? s : b;
#elif defined(BLENDMODES_MODE_LIGHTEN)
    return max(b, s);
#elif defined(BLENDMODES_MODE_SCREEN)
    return b + s - b * s;
#elif defined(BLENDMODES_MODE_COLORDODGE)
    return EACH(Dodge);
#elif defined(BLENDMODES_MODE_LINEARDODGE)
    return min(b + s, 1.);
#elif defined(BLENDMODES_MODE_LIGHTERCOLOR)
    return Light(s) > Light(b) ? s : b;
#elif defined(BLENDMODES_MODE_OVERLAY)
    return vec3(Hard(s.r, b.r), Hard(s.g, b.g), Hard(s.b, b.b));
#elif defined(BLENDMODES_MODE_SOFTLIGHT)
    return EACH(Soft);
#elif defined(BLENDMODES_MODE_HARDLIGHT)
    return EACH(Hard);
#elif defined(BLENDMODES_MODE_VIVIDLIGHT)
    return EACH(Vivid);
#elif defined(BLENDMODES_MODE_LINEARLIGHT)
    return clamp(b + 2. * s - 1., 0., 1.);
#elif defined(BLENDMODES_MODE_PINLIGHT)
    return EACH(Pin);
#elif defined(BLENDMODES_MODE_HARDMIX)
    return step(1., b + s);
#elif defined(BLENDMODES_MODE_DIFFERENCE)
    return abs(b - s);
#elif defined(BLENDMODES_MODE_EXCLUSION)
    return b + s - 2. * b * s;
#elif defined(BLENDMODES_MODE_SUBTRACT)
    return max(b - s, 0.);
#elif defined(BLENDMODES_MODE_DIVIDE)
    return EACH(Share);
#elif defined(BLENDMODES_MODE_HUE)
    return WithLight(WithSpread(s, Spread(b)), Light(b));
#elif defined(BLENDMODES_MODE_SATURATION)
    return WithLight(WithSpread(b, Spread(s)), Light(b));
#elif defined(BLENDMODES_MODE_COLOR)
    return WithLight(s, Light(b));
#elif defined(BLENDMODES_MODE_LUMINOSITY)
    return WithLight(b, Light(s));
#else
    return s;
#endif
}
void Blend(vec3 c, float a) {
    vec4 behind = texelFetch(Behind, ivec2(gl_FragCoord.xy), 0);
    vec3 b = clamp(behind.rgb / max(behind.a, .001), 0., 1.);
    result = vec4(mix(c, Layered(b, c), behind.a) * a, a);
}
)";
constexpr const char* LayerStyles[] = {"DARKEN",      "MULTIPLY",    "COLORBURN",    "LINEARBURN", "DARKERCOLOR", "LIGHTEN",   "SCREEN",
                                       "COLORDODGE",  "LINEARDODGE", "LIGHTERCOLOR", "OVERLAY",    "SOFTLIGHT",   "HARDLIGHT", "VIVIDLIGHT",
                                       "LINEARLIGHT", "PINLIGHT",    "HARDMIX",      "DIFFERENCE", "EXCLUSION",   "SUBTRACT",  "DIVIDE",
                                       "HUE",         "SATURATION",  "COLOR",        "LUMINOSITY"};

// ---- Small effects

constexpr std::string_view ScrollingMask = R"(
uniform sampler2D _MainTex2;
uniform float _OffestX, _OffestY;
void main() {
    float mask = texture(_MainTex2, fract(spot + vec2(_OffestX, _OffestY))).r;
    result = texture(_MainTex, at) * vec4(color.rgb * color.a, color.a) * mask;
}
)";
// Shown is what lies above a line through the picture that turns around its middle, in degrees; "_ClipY" moves the line outward.
constexpr std::string_view TurningCut = R"(
uniform float _ClipY, _Rotation;
void main() {
    float turn = radians(_Rotation), above = dot(spot - .5, vec2(-sin(turn), cos(turn))) - _ClipY;
    float shown = clamp(above / max(fwidth(above), 1e-5) + .5, 0., 1.);
    result = texture(_MainTex, at) * vec4(color.rgb * color.a, color.a) * shown;
}
)";

// The text of Blend goes in front of main, behind the declarations.
std::string WithBlend(std::string_view fragment, std::string_view blend) {
    std::string text(fragment);
    return text.insert(text.rfind("void main()"), blend);
}

// A picture that is painted in: the map says in which order, dark first.
constexpr std::string_view Painting = R"(
uniform sampler2D _BlendMap;
uniform float _BlendParam, _BlendRadius;
void main() {
    vec4 picture = texture(_MainTex, at);
    float soft = max(_BlendRadius, .001), turn = texture(_BlendMap, spot).r * (1. - soft);
    float wet = clamp((_BlendParam - turn) / soft, 0., 1.);
    result = picture * vec4(color.rgb * color.a, color.a) * wet;
}
)";

// A finished picture. Each corner may say how the surface shines, how rough it is and how much lighter its middle tones are.
constexpr std::string_view ColorizedVertex = R"(
in vec3 Position;
in vec4 Color;
in vec2 Coordinates;
in vec4 Coordinates2, Coordinates3;
out vec4 color;
out vec3 surface;
out vec2 at;
uniform vec4 _MainTex_ST;
void main() {
    color = Color;
    at = Coordinates * _MainTex_ST.xy + _MainTex_ST.zw;
    surface = vec3(Coordinates2.xy, Coordinates3.y);
    gl_Position = ViewProjection * Place * vec4(Position, 1.);
}
)";
constexpr std::string_view ColorizedFragment = R"(
in vec4 color;
in vec3 surface;
in vec2 at;
out vec4 result;
uniform sampler2D _MainTex;
void main() {
    vec4 picture = texture(_MainTex, at);
    vec3 c = picture.rgb / max(picture.a, .001) * color.rgb;
    c = mix(c, pow(c, vec3(1. - .6 * surface.z)), smoothstep(.12, .3, max(max(c.r, c.g), c.b)));  // ink stays ink
    float bright = dot(c, vec3(.299, .587, .114)), start = mix(.7, .35, surface.y);
    c = mix(c, vec3(1.), surface.x * smoothstep(start, start + .3, bright));
    float a = picture.a * color.a;
    result = vec4(c * a, a);
}
)";

ShaderSource Source(std::string_view fragment, float sourceFactor, float targetFactor) {
    return {.Vertex = std::string(SpotVertex),
            .Fragment = std::string(SpotFragment).append(fragment),
            .Defaults = {{"_MainTex_ST", Vec4(1, 1, 0, 0)},
                         {"_TexcoordAtlas", Vec4(0, 0, 1, 1)},
                         {"MySrcMode", Vec4(sourceFactor)},
                         {"MyDstMode", Vec4(targetFactor)}}};
}
void AddColorDefaults(ShaderSource& source) {
    source.Defaults.insert(source.Defaults.end(),
                           {{"_Color", White}, {"_ColorShiny", White}, {"_Contrast", Vec4(1)}, {"_BrightnessMultiply", Vec4(1)}});
}

void AddBlendKind(const BlendKind& kind) {
    Shader::Add(std::string("DynamicMaterial/Shared/") + kind.Name, Source(WithBlend(PlainColors, kind.Text), kind.Source, kind.Target));

    ShaderSource source = Source(WithBlend(ColorOperations, kind.Text), kind.Source, kind.Target);
    AddColorDefaults(source);
    source.Keywords = {"TINT", "BRIGHTNESS_ADDITIVE", "BRIGHTNESS_MULTIPLY", "SATURATION", "CONTRAST", "HUE"};
    Shader::Add(std::string("DynamicMaterial/ColorOperation/") + kind.Name, source);
    source.Keywords.insert(source.Keywords.end(), {"BASIC", "ADVANCED", "SHINY", "MASK"});
    Shader::Add(std::string("DynamicMaterial/ColorOperation/MaskShiny/") + kind.Name, source);
}

}  // namespace

void AddColorShaders() {
    for (const BlendKind& kind : BlendKinds) AddBlendKind(kind);

    ShaderSource layers = Source(WithBlend(ColorOperations, LayerBlend), 5, 10);
    AddColorDefaults(layers);
    layers.Keywords = {"BASIC", "ADVANCED"};
    for (const char* style : LayerStyles) layers.Keywords.push_back(std::string("BLENDMODES_MODE_") + style);
    Shader::Add("DynamicMaterial/PhotoshopBlendModes", layers);

    Shader::Add("Paint/Reveal", Source(Painting, 5, 10));
    ShaderSource colorized = Source({}, 5, 10);
    colorized.Vertex = ColorizedVertex;
    colorized.Fragment = ColorizedFragment;
    Shader::Add("Paint/Colorized", colorized);
    Shader::Add("qv/AlphaMaskRepeat", Source(ScrollingMask, 5, 10));
    Shader::Add("qv/anim/ClipRotation", Source(TurningCut, 5, 10));
}

}  // namespace Engine
