#include <string>
#include <vector>

#include "engine/render/EffectShaders.h"
#include "engine/render/Material.h"
#include "engine/render/Shader.h"

namespace Engine {
namespace {

constexpr Vec4 White{1, 1, 1, 1};

// "imageUV" is the position within the whole image, from 0 to 1, while "uv" is the position in the texture, which may be an atlas. On
// canvases, "imageUV" is in TextureCoordinates1, whose z is then 1. For sprites, it is computed from "_TexcoordAtlas", the sprite's
// rectangle in the texture.
constexpr std::string_view ImageVertex = R"(
in vec3 Position;
in vec4 Color;
in vec2 TextureCoordinates;
in vec4 TextureCoordinates1;
out vec4 color;
out vec2 uv, imageUV;
uniform vec4 _MainTex_ST, _TexcoordAtlas;

void main() {
    color = Color;
    uv = TextureCoordinates * _MainTex_ST.xy + _MainTex_ST.zw;
    bool isOnCanvas = TextureCoordinates1.z > .5;
    vec2 spriteUV = (TextureCoordinates - _TexcoordAtlas.xy) / max(_TexcoordAtlas.zw, vec2(1e-5));
    imageUV = isOnCanvas ? TextureCoordinates1.xy : spriteUV;
    gl_Position = ViewProjection * LocalToWorld * vec4(Position, 1.);
}
)";

// Common start of the fragment shaders for ImageVertex.
constexpr std::string_view ImageFragmentStart = R"(
in vec4 color;
in vec2 uv, imageUV;
out vec4 result;
uniform sampler2D _MainTex;
)";

// The colours of the vertices tint the image; "_Color" is ignored.
constexpr std::string_view PlainColorsFragment = R"(
void main() {
    vec4 texel = texture(_MainTex, uv);
    vec3 rgb = texel.rgb / max(texel.a, .001) * color.rgb;
    Blend(rgb, texel.a * color.a);
}
)";

// The keyword MASK needs no code here: canvases clip at their masks.
constexpr std::string_view ColorOperationsFragment = R"(
// These two keywords each enable several operations.
#ifdef BASIC
#define TINT
#define BRIGHTNESS_MULTIPLY
#define BRIGHTNESS_ADDITIVE
#endif
#ifdef ADVANCED
#define SATURATION
#define CONTRAST
#define HUE
#endif

uniform vec4 _Color;
uniform float _Saturation, _Contrast, _Hue, _BrightnessAdditive, _BrightnessMultiply;

// Rotates the colour by an angle in radians around the axis of the greys.
vec3 RotateHue(vec3 rgb, float angle) {
    const vec3 greyAxis = vec3(.57735);
    return rgb * cos(angle) + cross(greyAxis, rgb) * sin(angle) + greyAxis * dot(greyAxis, rgb) * (1. - cos(angle));
}

#ifdef SHINY
uniform sampler2D _MainTex2;
uniform vec4 _ColorShiny;
uniform float _Distortion, _LightSize, _Intensity, _OnlyLight, _LightBump;

// A bar of light crosses the image. Returns how bright its light is at this pixel.
float BarLight() {
    // The bar moves from left to right while _Distortion goes from 1.18 to 0. At both ends, it is outside of the image.
    const float distortionRange = 1.18;
    float barWidth = max(_LightSize, .001);
    float offsetFromCenter = (.5 * distortionRange - _Distortion) / distortionRange;  // from -.5 to .5
    float barCenter = .5 + offsetFromCenter * (1. + barWidth);

    // The texture _MainTex2 is the shape of the bar. barU goes from 0 to 1 within the bar.
    float barU = (imageUV.x - barCenter) / barWidth + .5;
    float isInBar = step(0., barU) * step(barU, 1.);
    float barShape = texture(_MainTex2, vec2(barU, imageUV.y)).r;
    return barShape * isInBar * _Intensity * _ColorShiny.a;
}

void AddShine(inout vec3 rgb, inout float alpha) {
    // Dark ink lines do not shine.
    const float inkBrightness = .12, paintBrightness = .3;
    float brightness = max(max(rgb.r, rgb.g), rgb.b);
    float light = BarLight() * smoothstep(inkBrightness, paintBrightness, brightness);

    // Mix the image with the colour of the light, and brighten it by _LightBump. If _OnlyLight is 1, the image is hidden outside of the bar.
    float opacity = clamp(light, 0., 1.);
    rgb = mix(rgb, _ColorShiny.rgb, opacity) + _LightBump * light;
    alpha *= mix(1., opacity, _OnlyLight);
}
#endif

void main() {
    vec4 texel = texture(_MainTex, uv);
    vec3 rgb = texel.rgb / max(texel.a, .001);  // the colours in textures are multiplied by their alpha
    float alpha = texel.a * color.a;  // color.rgb is not used; "_Color" contains the tint
#ifdef TINT
    rgb *= _Color.rgb;
#endif
#ifdef SATURATION
    rgb = mix(rgb, vec3(dot(rgb, vec3(.299, .587, .114))), _Saturation);
#endif
#ifdef CONTRAST
    rgb = (rgb - .5) * _Contrast + .5;
#endif
#ifdef HUE
    rgb = RotateHue(rgb, _Hue);
#endif
#ifdef BRIGHTNESS_MULTIPLY
    rgb *= _BrightnessMultiply;
#endif
#ifdef BRIGHTNESS_ADDITIVE
    rgb += _BrightnessAdditive;
#endif
#ifdef SHINY
    AddShine(rgb, alpha);
#endif
    Blend(clamp(rgb, 0., 1.), alpha);
}
)";

// Each BlendMode has its own function Blend(), which writes the result of the fragment shader. Where the image is transparent, Blend()
// writes a colour that leaves the target unchanged: white for multiplying, grey for overlaying.
constexpr std::string_view BlendNormally = "void Blend(vec3 rgb, float alpha) { result = vec4(rgb * alpha, alpha); }\n";
constexpr std::string_view BlendMultiplied = "void Blend(vec3 rgb, float alpha) { result = vec4(mix(vec3(1.), rgb, alpha), 1.); }\n";
constexpr std::string_view BlendOverlaid = "void Blend(vec3 rgb, float alpha) { result = vec4(mix(vec3(.5), rgb, alpha), .5); }\n";

struct BlendMode {
    const char* Name;
    std::string_view BlendFunction;
    BlendFactor SourceFactor, DestinationFactor;
};
constexpr BlendMode BlendModes[] = {
    {"NoAlphaAdditive", BlendNormally, BlendFactor::SourceAlpha, BlendFactor::OneMinusSourceAlpha},
    {"Multiply", BlendMultiplied, BlendFactor::DestinationColor, BlendFactor::Zero},
    {"Overlay", BlendOverlaid, BlendFactor::DestinationColor, BlendFactor::SourceColor},
};

// ---- Blend modes of image editors

// "source" is the colour that is drawn, "backdrop" the colour below it. Where the backdrop is transparent, the source is drawn as it is.
constexpr std::string_view LayerBlendFunctions = R"(
uniform sampler2D Backdrop;

float Luminance(vec3 rgb) { return dot(rgb, vec3(.3, .59, .11)); }
float Lowest(vec3 rgb) { return min(min(rgb.r, rgb.g), rgb.b); }
float Highest(vec3 rgb) { return max(max(rgb.r, rgb.g), rgb.b); }
float Saturation(vec3 rgb) { return Highest(rgb) - Lowest(rgb); }

vec3 WithLuminance(vec3 rgb, float luminance) {
    rgb += luminance - Luminance(rgb);

    // Moves channels that are below 0 or above 1 back into this range, without changing the luminance.
    float grey = Luminance(rgb);
    float lowest = Lowest(rgb), highest = Highest(rgb);
    if (lowest < 0.) rgb = grey + (rgb - grey) * grey / (grey - lowest);
    if (highest > 1.) rgb = grey + (rgb - grey) * (1. - grey) / (highest - grey);
    return rgb;
}
vec3 WithSaturation(vec3 rgb, float saturation) { return (rgb - Lowest(rgb)) / max(Saturation(rgb), 1e-5) * saturation; }

// These functions blend a single channel.
float ColorBurn(float backdrop, float source) {
    if (backdrop >= 1.) return 1.;
    return source <= 0. ? 0. : 1. - min(1., (1. - backdrop) / source);
}
float ColorDodge(float backdrop, float source) {
    if (backdrop <= 0.) return 0.;
    return source >= 1. ? 1. : min(1., backdrop / (1. - source));
}
float HardLight(float backdrop, float source) {
    return source <= .5 ? 2. * backdrop * source : 1. - 2. * (1. - backdrop) * (1. - source);
}
float Overlay(float backdrop, float source) { return HardLight(source, backdrop); }
float SoftLight(float backdrop, float source) {
    if (source <= .5) return backdrop - (1. - 2. * source) * backdrop * (1. - backdrop);
    float lightened = backdrop <= .25 ? ((16. * backdrop - 12.) * backdrop + 4.) * backdrop : sqrt(backdrop);
    return backdrop + (2. * source - 1.) * (lightened - backdrop);
}
float VividLight(float backdrop, float source) {
    return source <= .5 ? ColorBurn(backdrop, 2. * source) : ColorDodge(backdrop, 2. * source - 1.);
}
float PinLight(float backdrop, float source) { return source <= .5 ? min(backdrop, 2. * source) : max(backdrop, 2. * source - 1.); }
float Divide(float backdrop, float source) { return source <= 0. ? 1. : min(1., backdrop / source); }
#define BLEND_CHANNELS(blend) vec3(blend(backdrop.r, source.r), blend(backdrop.g, source.g), blend(backdrop.b, source.b))

vec3 BlendLayers(vec3 backdrop, vec3 source) {
#if defined(BLENDMODES_MODE_DARKEN)
    return min(backdrop, source);
#elif defined(BLENDMODES_MODE_MULTIPLY)
    return backdrop * source;
#elif defined(BLENDMODES_MODE_COLORBURN)
    return BLEND_CHANNELS(ColorBurn);
#elif defined(BLENDMODES_MODE_LINEARBURN)
    return max(backdrop + source - 1., 0.);
#elif defined(BLENDMODES_MODE_DARKERCOLOR)
    return Luminance(source) < Luminance(backdrop) ? source : backdrop;
#elif defined(BLENDMODES_MODE_LIGHTEN)
    return max(backdrop, source);
#elif defined(BLENDMODES_MODE_SCREEN)
    return backdrop + source - backdrop * source;
#elif defined(BLENDMODES_MODE_COLORDODGE)
    return BLEND_CHANNELS(ColorDodge);
#elif defined(BLENDMODES_MODE_LINEARDODGE)
    return min(backdrop + source, 1.);
#elif defined(BLENDMODES_MODE_LIGHTERCOLOR)
    return Luminance(source) > Luminance(backdrop) ? source : backdrop;
#elif defined(BLENDMODES_MODE_OVERLAY)
    return BLEND_CHANNELS(Overlay);
#elif defined(BLENDMODES_MODE_SOFTLIGHT)
    return BLEND_CHANNELS(SoftLight);
#elif defined(BLENDMODES_MODE_HARDLIGHT)
    return BLEND_CHANNELS(HardLight);
#elif defined(BLENDMODES_MODE_VIVIDLIGHT)
    return BLEND_CHANNELS(VividLight);
#elif defined(BLENDMODES_MODE_LINEARLIGHT)
    return clamp(backdrop + 2. * source - 1., 0., 1.);
#elif defined(BLENDMODES_MODE_PINLIGHT)
    return BLEND_CHANNELS(PinLight);
#elif defined(BLENDMODES_MODE_HARDMIX)
    return step(1., backdrop + source);
#elif defined(BLENDMODES_MODE_DIFFERENCE)
    return abs(backdrop - source);
#elif defined(BLENDMODES_MODE_EXCLUSION)
    return backdrop + source - 2. * backdrop * source;
#elif defined(BLENDMODES_MODE_SUBTRACT)
    return max(backdrop - source, 0.);
#elif defined(BLENDMODES_MODE_DIVIDE)
    return BLEND_CHANNELS(Divide);
#elif defined(BLENDMODES_MODE_HUE)
    return WithLuminance(WithSaturation(source, Saturation(backdrop)), Luminance(backdrop));
#elif defined(BLENDMODES_MODE_SATURATION)
    return WithLuminance(WithSaturation(backdrop, Saturation(source)), Luminance(backdrop));
#elif defined(BLENDMODES_MODE_COLOR)
    return WithLuminance(source, Luminance(backdrop));
#elif defined(BLENDMODES_MODE_LUMINOSITY)
    return WithLuminance(backdrop, Luminance(source));
#else
    return source;
#endif
}

void Blend(vec3 rgb, float alpha) {
    vec4 texel = texelFetch(Backdrop, ivec2(gl_FragCoord.xy), 0);
    vec3 backdrop = clamp(texel.rgb / max(texel.a, .001), 0., 1.);
    vec3 blended = mix(rgb, BlendLayers(backdrop, rgb), texel.a);
    result = vec4(blended * alpha, alpha);
}
)";
constexpr const char* LayerBlendModes[] = {
    "DARKEN",       "MULTIPLY", "COLORBURN", "LINEARBURN", "DARKERCOLOR", "LIGHTEN",     "SCREEN",    "COLORDODGE", "LINEARDODGE",
    "LIGHTERCOLOR", "OVERLAY",  "SOFTLIGHT", "HARDLIGHT",  "VIVIDLIGHT",  "LINEARLIGHT", "PINLIGHT",  "HARDMIX",    "DIFFERENCE",
    "EXCLUSION",    "SUBTRACT", "DIVIDE",    "HUE",        "SATURATION",  "COLOR",       "LUMINOSITY"};

// ---- Masks

// "_OffestX" and "_OffestY" scroll a repeated mask across the image. The code that sets them uses the same misspelt names.
constexpr std::string_view ScrollingMask = R"(
uniform sampler2D _MainTex2;
uniform float _OffestX, _OffestY;

void main() {
    vec2 maskUV = fract(imageUV + vec2(_OffestX, _OffestY));
    float mask = texture(_MainTex2, maskUV).r;
    result = texture(_MainTex, uv) * vec4(color.rgb * color.a, color.a) * mask;
}
)";

// Draws only the part of the image above a line. "_Rotation" is the angle of the line in degrees, "_ClipY" its distance from the center of
// the image, as a fraction of the image's size.
constexpr std::string_view RotatedClip = R"(
uniform float _ClipY, _Rotation;

void main() {
    float angle = radians(_Rotation);
    vec2 up = vec2(-sin(angle), cos(angle));
    float heightAboveLine = dot(imageUV - .5, up) - _ClipY;
    float visibility = clamp(heightAboveLine / max(fwidth(heightAboveLine), 1e-5) + .5, 0., 1.);
    result = texture(_MainTex, uv) * vec4(color.rgb * color.a, color.a) * visibility;
}
)";

// ---- Paintings

// The image appears as if somebody painted it, while "_BlendParam" goes from 0 to 1. The texture "_BlendMap" defines the order: dark areas
// appear first. "_BlendRadius" is the part of the time that each area takes.
constexpr std::string_view PaintingReveal = R"(
uniform sampler2D _BlendMap;
uniform float _BlendParam, _BlendRadius;

void main() {
    float fadeDuration = max(_BlendRadius, .001);
    float fadeStart = texture(_BlendMap, imageUV).r * (1. - fadeDuration);
    float visibility = clamp((_BlendParam - fadeStart) / fadeDuration, 0., 1.);
    result = texture(_MainTex, uv) * vec4(color.rgb * color.a, color.a) * visibility;
}
)";

// A finished painting. Each vertex has a gloss, a roughness and a value by which the middle tones are brightened.
constexpr std::string_view ColorizedVertex = R"(
in vec3 Position;
in vec4 Color;
in vec2 TextureCoordinates;
in vec4 TextureCoordinates2, TextureCoordinates3;
out vec4 color;
out float gloss, roughness, brightening;
out vec2 uv;
uniform vec4 _MainTex_ST;

void main() {
    color = Color;
    uv = TextureCoordinates * _MainTex_ST.xy + _MainTex_ST.zw;
    gloss = TextureCoordinates2.x;
    roughness = TextureCoordinates2.y;
    brightening = TextureCoordinates3.y;
    gl_Position = ViewProjection * LocalToWorld * vec4(Position, 1.);
}
)";
constexpr std::string_view ColorizedFragment = R"(
in vec4 color;
in float gloss, roughness, brightening;
in vec2 uv;
out vec4 result;
uniform sampler2D _MainTex;

// Brightens the middle tones, but not the dark ink lines.
vec3 Brighten(vec3 rgb) {
    const float strength = .6, inkBrightness = .12, paintBrightness = .3;
    float highestChannel = max(max(rgb.r, rgb.g), rgb.b);
    vec3 brightened = pow(rgb, vec3(1. - strength * brightening));
    return mix(rgb, brightened, smoothstep(inkBrightness, paintBrightness, highestChannel));
}

// Lets bright areas shine. On rough paintings, darker areas shine, too.
vec3 AddGloss(vec3 rgb) {
    const float transition = .3;
    float shineStart = mix(.7, .35, roughness);
    float luminance = dot(rgb, vec3(.299, .587, .114));
    return mix(rgb, vec3(1.), gloss * smoothstep(shineStart, shineStart + transition, luminance));
}

void main() {
    vec4 texel = texture(_MainTex, uv);
    vec3 rgb = texel.rgb / max(texel.a, .001) * color.rgb;  // the colours in textures are multiplied by their alpha

    rgb = Brighten(rgb);
    rgb = AddGloss(rgb);
    float alpha = texel.a * color.a;
    result = vec4(rgb * alpha, alpha);
}
)";

// Inserts the function Blend() before main(), which calls Blend().
std::string WithBlendFunction(std::string_view fragment, std::string_view blendFunction) {
    std::string text(fragment);
    return text.insert(text.rfind("void main()"), blendFunction);
}

ShaderSource MakeImageShader(std::string_view fragment, BlendFactor sourceFactor = BlendFactor::SourceAlpha,
                             BlendFactor destinationFactor = BlendFactor::OneMinusSourceAlpha) {
    return {.Vertex = std::string(ImageVertex),
            .Fragment = std::string(ImageFragmentStart).append(fragment),
            .Defaults = {{"_MainTex_ST", Vec4(1, 1, 0, 0)},
                         {"_TexcoordAtlas", Vec4(0, 0, 1, 1)},
                         {"MySrcMode", Vec4(static_cast<float>(sourceFactor))},
                         {"MyDstMode", Vec4(static_cast<float>(destinationFactor))}}};
}
void AddColorDefaults(ShaderSource& source) {
    source.Defaults.insert(source.Defaults.end(),
                           {{"_Color", White}, {"_ColorShiny", White}, {"_Contrast", Vec4(1)}, {"_BrightnessMultiply", Vec4(1)}});
}

void AddShadersFor(const BlendMode& mode) {
    // Shaders that tint the image, without other effects.
    const std::string plainFragment = WithBlendFunction(PlainColorsFragment, mode.BlendFunction);
    Shader::Add(std::string("DynamicMaterial/Shared/") + mode.Name,
                MakeImageShader(plainFragment, mode.SourceFactor, mode.DestinationFactor));

    // Images whose colours can be changed. Each operation has a keyword.
    const std::string colorFragment = WithBlendFunction(ColorOperationsFragment, mode.BlendFunction);
    ShaderSource colorShader = MakeImageShader(colorFragment, mode.SourceFactor, mode.DestinationFactor);
    AddColorDefaults(colorShader);
    colorShader.Keywords = {"TINT", "BRIGHTNESS_ADDITIVE", "BRIGHTNESS_MULTIPLY", "SATURATION", "CONTRAST", "HUE"};
    Shader::Add(std::string("DynamicMaterial/ColorOperation/") + mode.Name, colorShader);

    // The same shader with additional keywords.
    ShaderSource shinyShader = colorShader;
    shinyShader.Keywords.insert(shinyShader.Keywords.end(), {"BASIC", "ADVANCED", "SHINY", "MASK"});
    Shader::Add(std::string("DynamicMaterial/ColorOperation/MaskShiny/") + mode.Name, shinyShader);
}

}  // namespace

// This shader has the blend modes of image editors, which are chosen with keywords.
static void AddLayerShader() {
    ShaderSource layerShader = MakeImageShader(WithBlendFunction(ColorOperationsFragment, LayerBlendFunctions));
    AddColorDefaults(layerShader);
    layerShader.Keywords = {"BASIC", "ADVANCED"};
    for (const char* modeName : LayerBlendModes) layerShader.Keywords.push_back(std::string("BLENDMODES_MODE_") + modeName);
    Shader::Add("DynamicMaterial/PhotoshopBlendModes", layerShader);
}

// Adds the shaders for paintings: while they are painted, and when they are finished.
static void AddPaintingShaders() {
    Shader::Add("Paint/Reveal", MakeImageShader(PaintingReveal));
    ShaderSource colorizedShader = MakeImageShader({});
    colorizedShader.Vertex = ColorizedVertex;
    colorizedShader.Fragment = ColorizedFragment;
    Shader::Add("Paint/Colorized", colorizedShader);
}

void AddColorShaders() {
    for (const BlendMode& mode : BlendModes) AddShadersFor(mode);

    AddLayerShader();
    AddPaintingShaders();

    // Shaders that hide a part of the image.
    Shader::Add("qv/AlphaMaskRepeat", MakeImageShader(ScrollingMask));
    Shader::Add("qv/anim/ClipRotation", MakeImageShader(RotatedClip));
}

}  // namespace Engine
