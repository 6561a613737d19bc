#include <string>
#include <vector>

#include "engine/render/EffectShaders.h"
#include "engine/render/Shader.h"

namespace Engine {
namespace {

constexpr Vec4 White{1, 1, 1, 1};

// The output "pictureUv" is the position within the whole picture, 0 to 1. Canvases pass it in Coordinates1 and set its z to 1. For sprites
// it is computed from "_TexcoordAtlas", the sprite's rectangle in its texture.
constexpr std::string_view PictureVertex = R"(
in vec3 Position;
in vec4 Color;
in vec2 Coordinates;
in vec4 Coordinates1;
out vec4 color;
out vec2 uv, pictureUv;
uniform vec4 _MainTex_ST, _TexcoordAtlas;
void main() {
    color = Color;
    uv = Coordinates * _MainTex_ST.xy + _MainTex_ST.zw;
    pictureUv = Coordinates1.z > .5 ? Coordinates1.xy : (Coordinates - _TexcoordAtlas.xy) / max(_TexcoordAtlas.zw, vec2(1e-5));
    gl_Position = ViewProjection * Place * vec4(Position, 1.);
}
)";

// Common start of the fragment shaders below.
constexpr std::string_view PictureFragmentStart = R"(
in vec4 color;
in vec2 uv, pictureUv;
out vec4 result;
uniform sampler2D _MainTex;
)";

// These materials are shared, so "_Color" is ignored: only the renderer's colour tints them.
constexpr std::string_view PlainColors = R"(
void main() {
    vec4 picture = texture(_MainTex, uv);
    Blend(picture.rgb / max(picture.a, .001) * color.rgb, picture.a * color.a);
}
)";

// The keyword MASK needs no code here, because canvases clip at their masks themselves.
constexpr std::string_view ColorOperations = R"(
uniform vec4 _Color;
uniform float _Saturation, _Contrast, _Hue, _BrightnessAdditive, _BrightnessMultiply;

vec3 RotateHue(vec3 c, float angle) {
    const vec3 grey = vec3(.57735);
    return c * cos(angle) + cross(grey, c) * sin(angle) + grey * dot(grey, c) * (1. - cos(angle));
}
#ifdef SHINY
uniform sampler2D _MainTex2;
uniform vec4 _ColorShiny;
uniform float _Distortion, _LightSize, _Intensity, _OnlyLight, _LightBump;

// A bar of light crosses the picture while _Distortion goes from 1.18, beyond the left edge, to 0, beyond the right edge. _MainTex2 is the
// shape of the bar. Dark ink lines do not shine.
void Shine(inout vec3 c, inout float a) {
    float size = max(_LightSize, .001), center = .5 + (.59 - _Distortion) / 1.18 * (1. + size);
    float across = (pictureUv.x - center) / size + .5;
    float light = texture(_MainTex2, vec2(across, pictureUv.y)).r * step(0., across) * step(across, 1.) * _Intensity * _ColorShiny.a;
    light *= smoothstep(.12, .3, max(max(c.r, c.g), c.b));
    c = mix(c, _ColorShiny.rgb, clamp(light, 0., 1.)) + _LightBump * light;
    a *= mix(1., clamp(light, 0., 1.), _OnlyLight);
}
#endif
void main() {
    vec4 picture = texture(_MainTex, uv);
    vec3 c = picture.rgb / max(picture.a, .001);
    float a = picture.a * color.a;  // color.rgb is not used, because "_Color" holds it too; color.a includes the fading of canvases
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
    c = RotateHue(c, _Hue);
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

// Blend() writes a colour in the form that the blend factors need. Where the picture is transparent, multiplying needs white and overlaying
// needs grey, which leave the target as it is.
constexpr std::string_view BlendNormally = "void Blend(vec3 c, float a) { result = vec4(c * a, a); }\n";
constexpr std::string_view BlendMultiplied = "void Blend(vec3 c, float a) { result = vec4(mix(vec3(1.), c, a), 1.); }\n";
constexpr std::string_view BlendOverlaid = "void Blend(vec3 c, float a) { result = vec4(mix(vec3(.5), c, a), .5); }\n";

struct BlendKind {
    const char* Name;
    std::string_view Text;
    float Source, Target;  // blend factors, see Material
};
constexpr BlendKind BlendKinds[] = {
    {"NoAlphaAdditive", BlendNormally, 5, 10}, {"Multiply", BlendMultiplied, 2, 0}, {"Overlay", BlendOverlaid, 2, 3}};

// ---- Blend modes of image editors: b is the colour behind, s the colour drawn over it. Where nothing is behind, s stays as it is.

constexpr std::string_view LayerBlendText = R"(
uniform sampler2D Behind;
float Luminance(vec3 c) { return dot(c, vec3(.3, .59, .11)); }
float Saturation(vec3 c) { return max(max(c.r, c.g), c.b) - min(min(c.r, c.g), c.b); }
vec3 WithLuminance(vec3 c, float luminance) {
    c += luminance - Luminance(c);
    float l = Luminance(c), low = min(min(c.r, c.g), c.b), high = max(max(c.r, c.g), c.b);
    if (low < 0.) c = l + (c - l) * l / (l - low);
    if (high > 1.) c = l + (c - l) * (1. - l) / (high - l);
    return c;
}
vec3 WithSaturation(vec3 c, float saturation) {
    float low = min(min(c.r, c.g), c.b);
    return (c - low) / max(Saturation(c), 1e-5) * saturation;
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
float Divide(float b, float s) { return s <= 0. ? 1. : min(1., b / s); }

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
    return Luminance(s) < Luminance(b) ? s : b;
#elif defined(BLENDMODES_MODE_LIGHTEN)
    return max(b, s);
#elif defined(BLENDMODES_MODE_SCREEN)
    return b + s - b * s;
#elif defined(BLENDMODES_MODE_COLORDODGE)
    return EACH(Dodge);
#elif defined(BLENDMODES_MODE_LINEARDODGE)
    return min(b + s, 1.);
#elif defined(BLENDMODES_MODE_LIGHTERCOLOR)
    return Luminance(s) > Luminance(b) ? s : b;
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
    return EACH(Divide);
#elif defined(BLENDMODES_MODE_HUE)
    return WithLuminance(WithSaturation(s, Saturation(b)), Luminance(b));
#elif defined(BLENDMODES_MODE_SATURATION)
    return WithLuminance(WithSaturation(b, Saturation(s)), Luminance(b));
#elif defined(BLENDMODES_MODE_COLOR)
    return WithLuminance(s, Luminance(b));
#elif defined(BLENDMODES_MODE_LUMINOSITY)
    return WithLuminance(b, Luminance(s));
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
constexpr const char* LayerBlendModes[] = {
    "DARKEN",       "MULTIPLY", "COLORBURN", "LINEARBURN", "DARKERCOLOR", "LIGHTEN",     "SCREEN",    "COLORDODGE", "LINEARDODGE",
    "LIGHTERCOLOR", "OVERLAY",  "SOFTLIGHT", "HARDLIGHT",  "VIVIDLIGHT",  "LINEARLIGHT", "PINLIGHT",  "HARDMIX",    "DIFFERENCE",
    "EXCLUSION",    "SUBTRACT", "DIVIDE",    "HUE",        "SATURATION",  "COLOR",       "LUMINOSITY"};

// ---- Small effects

constexpr std::string_view ScrollingMask = R"(
uniform sampler2D _MainTex2;
uniform float _OffestX, _OffestY;
void main() {
    float mask = texture(_MainTex2, fract(pictureUv + vec2(_OffestX, _OffestY))).r;
    result = texture(_MainTex, uv) * vec4(color.rgb * color.a, color.a) * mask;
}
)";
// Shows what lies above a line through the center of the picture. "_Rotation" is the angle in degrees; "_ClipY" moves the line outwards.
constexpr std::string_view RotatedClip = R"(
uniform float _ClipY, _Rotation;
void main() {
    float angle = radians(_Rotation), above = dot(pictureUv - .5, vec2(-sin(angle), cos(angle))) - _ClipY;
    float shown = clamp(above / max(fwidth(above), 1e-5) + .5, 0., 1.);
    result = texture(_MainTex, uv) * vec4(color.rgb * color.a, color.a) * shown;
}
)";

// Inserts the text of Blend() before main().
std::string WithBlend(std::string_view fragment, std::string_view blend) {
    std::string text(fragment);
    return text.insert(text.rfind("void main()"), blend);
}

// The picture appears as if somebody painted it. "_BlendMap" gives the order: dark areas come first.
constexpr std::string_view PaintingReveal = R"(
uniform sampler2D _BlendMap;
uniform float _BlendParam, _BlendRadius;
void main() {
    vec4 picture = texture(_MainTex, uv);
    float fade = max(_BlendRadius, .001), start = texture(_BlendMap, pictureUv).r * (1. - fade);
    float shown = clamp((_BlendParam - start) / fade, 0., 1.);
    result = picture * vec4(color.rgb * color.a, color.a) * shown;
}
)";

// A finished painting. "surface" holds, for each vertex, the gloss, the roughness and how much the middle tones are brightened.
constexpr std::string_view ColorizedVertex = R"(
in vec3 Position;
in vec4 Color;
in vec2 Coordinates;
in vec4 Coordinates2, Coordinates3;
out vec4 color;
out vec3 surface;
out vec2 uv;
uniform vec4 _MainTex_ST;
void main() {
    color = Color;
    uv = Coordinates * _MainTex_ST.xy + _MainTex_ST.zw;
    surface = vec3(Coordinates2.xy, Coordinates3.y);
    gl_Position = ViewProjection * Place * vec4(Position, 1.);
}
)";
constexpr std::string_view ColorizedFragment = R"(
in vec4 color;
in vec3 surface;
in vec2 uv;
out vec4 result;
uniform sampler2D _MainTex;
void main() {
    vec4 picture = texture(_MainTex, uv);
    vec3 c = picture.rgb / max(picture.a, .001) * color.rgb;
    c = mix(c, pow(c, vec3(1. - .6 * surface.z)), smoothstep(.12, .3, max(max(c.r, c.g), c.b)));  // dark ink lines are not brightened
    float bright = dot(c, vec3(.299, .587, .114)), start = mix(.7, .35, surface.y);
    c = mix(c, vec3(1.), surface.x * smoothstep(start, start + .3, bright));
    float a = picture.a * color.a;
    result = vec4(c * a, a);
}
)";

// The default blend factors draw normally.
ShaderSource MakeSource(std::string_view fragment, float sourceFactor = 5, float targetFactor = 10) {
    return {.Vertex = std::string(PictureVertex),
            .Fragment = std::string(PictureFragmentStart).append(fragment),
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
    Shader::Add(std::string("DynamicMaterial/Shared/") + kind.Name,
                MakeSource(WithBlend(PlainColors, kind.Text), kind.Source, kind.Target));

    ShaderSource source = MakeSource(WithBlend(ColorOperations, kind.Text), kind.Source, kind.Target);
    AddColorDefaults(source);
    source.Keywords = {"TINT", "BRIGHTNESS_ADDITIVE", "BRIGHTNESS_MULTIPLY", "SATURATION", "CONTRAST", "HUE"};
    Shader::Add(std::string("DynamicMaterial/ColorOperation/") + kind.Name, source);
    source.Keywords.insert(source.Keywords.end(), {"BASIC", "ADVANCED", "SHINY", "MASK"});
    Shader::Add(std::string("DynamicMaterial/ColorOperation/MaskShiny/") + kind.Name, source);
}

}  // namespace

void AddColorShaders() {
    for (const BlendKind& kind : BlendKinds) AddBlendKind(kind);

    ShaderSource layers = MakeSource(WithBlend(ColorOperations, LayerBlendText));
    AddColorDefaults(layers);
    layers.Keywords = {"BASIC", "ADVANCED"};
    for (const char* style : LayerBlendModes) layers.Keywords.push_back(std::string("BLENDMODES_MODE_") + style);
    Shader::Add("DynamicMaterial/PhotoshopBlendModes", layers);

    Shader::Add("Paint/Reveal", MakeSource(PaintingReveal));
    ShaderSource colorized = MakeSource({});
    colorized.Vertex = ColorizedVertex;
    colorized.Fragment = ColorizedFragment;
    Shader::Add("Paint/Colorized", colorized);
    Shader::Add("qv/AlphaMaskRepeat", MakeSource(ScrollingMask));
    Shader::Add("qv/anim/ClipRotation", MakeSource(RotatedClip));
}

}  // namespace Engine
