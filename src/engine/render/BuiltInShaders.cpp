#include "engine/render/BuiltInShaders.h"
#include "engine/core/Math.h"
#include "engine/core/Text.h"
#include "engine/render/EffectShaders.h"
#include "engine/render/Shader.h"
#include "engine/render/SpriteShape.h"

namespace Engine {

const std::string ShaderPreamble = R"(precision highp float;
precision highp int;
layout(std140) uniform CameraValues {
    mat4 ViewProjection;
    vec3 Eye; float Stroke;
    vec3 Right; float FogStart;
    vec3 Up; float FogEnd;
    vec3 Forward; float EyeDepth;
    vec3 LightDirection; float ShadowStrength;  // 0: nothing casts one
    vec4 LightColor, Ambient, FogColor, _Time;
    vec2 Pixels, Corner;
    mat4 ShadowView;                            // what the light sees
};
uniform mat4 Place;

float DepthOf(vec3 world) { return dot(Forward, world) - EyeDepth; }

// Dots on a grid turned by 45 degrees, of the size that covers the share t. The edge is softened by 0.6 pixels.
float Ink(float t, vec2 pixel, float cell) {
    float r = length(fract(mat2(.70711, -.70711, .70711, .70711) * pixel / cell) - .5);
    float radius = .74 * sqrt(clamp(t, 0., 1.)), edge = .6 / cell;
    return t <= 0. ? 0. : t >= 1. ? 1. : 1. - smoothstep(radius - edge, radius + edge, r);
}

// In five flat steps, like layers of a stage: by the place in the world, so that nothing changes its colour when the camera moves.
// Things stand at round places, so the steps begin a hair before them: a face right on a step would flicker between both colours.
float Fog(float z) { return floor(5. * clamp((z - FogStart) / max(FogEnd - FogStart, .001), 0., 1.) + .501) / 5.; }

// Lines get thinner with distance, but never vanish.
float NearWidth(float depth) { return clamp(20. / max(depth, .001), .35, 1.3); }
)" + Text::Format("const vec3 InkColor = vec3({0}, {1}, {2});\n", {StyleInk.r, StyleInk.g, StyleInk.b});

// Everything without thickness. "_Pull" draws it as if it were nearer, at the same place on the screen.
const std::string_view FlatVertexText = R"(
in vec3 Position;
in vec4 Color;
in vec2 Coordinates;
out vec4 color;
out vec2 at;
uniform vec4 _MainTex_ST;
uniform float _Pull;
void main() {
    vec3 world = (Place * vec4(Position, 1.)).xyz;
    color = Color;
    at = Coordinates * _MainTex_ST.xy + _MainTex_ST.zw;
    gl_Position = ViewProjection * vec4(world, 1.);
    vec4 pulled = ViewProjection * vec4(world - Forward * _Pull, 1.);
    gl_Position.z = pulled.z / max(pulled.w, .01) * gl_Position.w;
}
)";

namespace {

constexpr Vec4 White{1, 1, 1, 1};

// Every solid thing: pass 0 is the lit surface, pass 1 the ink around it, pass 2 its depth as the light sees it. Bones are three rows of a
// matrix each.
constexpr std::string_view SolidPlace = R"(
in vec3 Position, Normal, Outward;
in vec4 Color;
in vec2 Face;
in vec2 Bone;
#ifdef SKINNED
uniform vec4 Bones[192];
mat3 turn;
vec3 ToWorld(vec3 p) {
    int b = int(Bone.x) * 3;
    vec4 q = vec4(p, 1.);
    turn = transpose(mat3(Bones[b].xyz, Bones[b + 1].xyz, Bones[b + 2].xyz));
    return vec3(dot(Bones[b], q), dot(Bones[b + 1], q), dot(Bones[b + 2], q));
}
#else
mat3 turn;
vec3 ToWorld(vec3 p) {
    turn = mat3(Place);
    return (Place * vec4(p, 1.)).xyz;
}
#endif
// Without a division, so a scale of 0 does no harm; right for mirrored objects too.
vec3 NormalToWorld(vec3 n) {
    mat3 side = mat3(cross(turn[1], turn[2]), cross(turn[2], turn[0]), cross(turn[0], turn[1]));
    return side * n * (dot(turn[0], side[0]) < 0. ? -1. : 1.);
}
)";

// Most of the picture is plain: without shadows and effects it is lit by its corners, which costs half as much.
constexpr std::string_view SurfaceVertex = R"(
uniform vec4 _Color, _Clr1, _Clr2, _Clr3, _Clr4;
#if PASS == 0
#if defined(SHADOWS) || defined(EFFECTS)
out vec3 world, normal;
out float height;
#else
out float light, depth, layer;
#endif
out vec4 color;
out vec2 face;
flat out vec2 anchor;
void main() {
    vec3 place = ToWorld(Position), outside = NormalToWorld(Normal);
#if defined(SHADOWS) || defined(EFFECTS)
    world = place;
    normal = outside;
    height = dot(world - Place[3].xyz, Place[1].xyz) / max(dot(Place[1].xyz, Place[1].xyz), 1e-6);
#else
    light = dot(outside, LightDirection) * inversesqrt(max(dot(outside, outside), 1e-12));
    depth = DepthOf(place);
    layer = place.z;
#endif
    int slot = int(Bone.y);
    color = Color * (slot == 1 ? _Clr1 : slot == 2 ? _Clr2 : slot == 3 ? _Clr3 : slot == 4 ? _Clr4 : _Color);
    face = Face;
    gl_Position = ViewProjection * vec4(place, 1.);
    // The dots travel with their object instead of swimming over it.
    vec4 origin = ViewProjection * Place[3];
    anchor = (origin.xy / max(origin.w, .01) * .5 + .5) * Pixels + Corner;
}
#elif PASS == 2
void main() { gl_Position = ShadowView * vec4(ToWorld(Position), 1.); }
#else
uniform float _FirstOutlineWidth;
out float layer;
void main() {
    vec3 world = ToWorld(Position);
    layer = world.z;
    vec3 n = normalize(NormalToWorld(Outward) + vec3(0., 0., 1e-12));
    world += normalize(world - Eye) * .012;     // a little behind the surface it belongs to
    gl_Position = ViewProjection * vec4(world, 1.);
    vec2 side = vec2(dot(n, Right), dot(n, Up));
    side *= length(Outward) / max(length(side), .12);   // full width at the silhouette, less where the hull faces us
    float brush = 1. - .55 * clamp(dot(n, LightDirection), -1., .6);   // swells on the shade side, as a brush does
    gl_Position.xy += side * _FirstOutlineWidth * Stroke * NearWidth(DepthOf(world)) * brush * 2. / Pixels * gl_Position.w;
}
#endif
)";

constexpr std::string_view SurfaceFragment = R"(
out vec4 result;
#if PASS == 0
in vec4 color;
in vec2 face;
flat in vec2 anchor;
#if defined(SHADOWS) || defined(EFFECTS)
in vec3 world, normal;
in float height;
#else
in float light, depth, layer;
#endif
#ifdef EFFECTS
uniform float _Flash, _Burn, _Reload, _Gloss;
#endif
#ifdef SHADOWS
uniform highp sampler2DShadow ShadowPicture;

// How much of the light something takes: four places beside each other, for an edge that is smooth, and one pixel wide.
float Shadowed(vec3 n) {
    vec3 at = (ShadowView * vec4(world + n * .03, 1.)).xyz * .5 + .5 - vec3(0., 0., .0015);
    vec3 step = vec3(1., -1., 0.) / float(textureSize(ShadowPicture, 0).x);
    float free = texture(ShadowPicture, at + step.xxz) + texture(ShadowPicture, at + step.xyz) + texture(ShadowPicture, at + step.yxz) +
                 texture(ShadowPicture, at + step.yyz);
    float taken = clamp((2. - free) / max(fwidth(free), .01) + .5, 0., 1.) * ShadowStrength;
    return at == clamp(at, 0., 1.) ? taken : 0.;
}

#endif

void main() {
#if defined(SHADOWS) || defined(EFFECTS)
    vec3 n = normalize(normal);
    float light = dot(n, LightDirection), depth = DepthOf(world), layer = world.z;
#endif
    vec2 pixel = gl_FragCoord.xy - anchor;

    vec3 shade = color.rgb * Ambient.rgb;
    vec3 c = mix(color.rgb * LightColor.rgb, shade, Ink((.42 - light) / .5, pixel, 6.5 * Stroke));
#ifdef SHADOWS
    c = mix(c, shade, Shadowed(n));
#endif
    c = mix(c, shade * mix(vec3(1.), Ambient.rgb, .6), 1. - smoothstep(-.56, -.52, light));
#ifdef EFFECTS
    vec3 halfway = normalize(LightDirection + normalize(Eye - world));
    c = mix(c, mix(color.rgb, vec3(1.), .75), _Gloss * smoothstep(.955, .965, dot(n, halfway)));
#endif

    vec2 border = min(face, 1. - face) / max(fwidth(face), vec2(1e-5));
    float crease = 1.25 * Stroke * NearWidth(depth);
    c = mix(InkColor, c, smoothstep(crease - .6, crease + .6, min(border.x, border.y)));

#ifdef EFFECTS
    c = mix(mix(InkColor * .5, c, sqrt(_Burn)), vec3(1.), _Flash);  // soot, below which one still knows who he is
    c = mix(c, vec3(1., .97, .75), Ink(1. - abs(height - _Reload) / .55, pixel, 6.5 * Stroke));
#endif
    result = vec4(mix(c, FogColor.rgb, Fog(layer)), 1.);
}
#elif PASS == 2
void main() { result = vec4(1.); }  // only the depth counts
#else
in float layer;
void main() { result = vec4(mix(InkColor, FogColor.rgb, Fog(layer) * .8), 1.); }
#endif
)";

constexpr std::string_view AfterimageVertex = R"(
out vec3 world, normal;
void main() {
    world = ToWorld(Position);
    normal = NormalToWorld(Normal);
    gl_Position = ViewProjection * vec4(world, 1.);
}
)";
constexpr std::string_view AfterimageFragment = R"(
in vec3 world, normal;
out vec4 result;
uniform vec4 _Color;
uniform float _Start;
void main() {
    float age = clamp((_Time.y - _Start) / .6, 0., 1.);
    float rim = 1. - abs(dot(normalize(normal), normalize(Eye - world)));
    if (Ink((1. - age) * (.3 + .9 * rim), gl_FragCoord.xy, 7. * Stroke) < .5) discard;
    result = vec4(_Color.rgb, 1.);
}
)";

constexpr std::string_view FlatFragment = R"(
in vec4 color;
in vec2 at;
out vec4 result;
uniform sampler2D _MainTex;
uniform vec4 _Color;
void main() {
    vec4 tint = color * _Color;
    result = texture(_MainTex, at) * vec4(tint.rgb * tint.a, tint.a);
}
)";

// Across a ribbon: white core, coloured sleeve, ink at the edge.
constexpr std::string_view LineFragment = R"(
in vec4 color;
in vec2 at;
out vec4 result;
uniform vec4 _Color;
void main() {
    vec4 tint = color * _Color;
    float d = abs(at.y) / max(at.x, 1e-5), w = max(fwidth(d), 1e-4);
    vec3 c = mix(vec3(1.), tint.rgb, smoothstep(.34 - w, .34 + w, d));
    c = mix(c, InkColor, smoothstep(.74 - w, .74 + w, d));
    float a = tint.a * (1. - smoothstep(1. - w, 1., d));
    result = vec4(c * a, a);
}
)";

// A disc with a solid middle and a rim of dots.
constexpr std::string_view BlobFragment = R"(
in vec4 color;
in vec2 at;
out vec4 result;
uniform vec4 _Color;
void main() {
    vec4 tint = color * _Color;
    float a = tint.a * Ink((1. - length(at * 2. - 1.)) / .45, gl_FragCoord.xy, 6. * Stroke);
    result = vec4(tint.rgb * a, a);
}
)";

constexpr std::string_view MissingVertex = R"(
in vec3 Position;
void main() { gl_Position = ViewProjection * Place * vec4(Position, 1.); }
)";
constexpr std::string_view MissingFragment = R"(
out vec4 result;
void main() { result = vec4(mix(vec3(1., 0., .8), vec3(.1), Ink(.4, gl_FragCoord.xy, 12. * Stroke)), 1.); }
)";

constexpr std::string_view ScreenVertex = R"(
out vec2 at;
void main() {
    at = vec2(gl_VertexID & 1, gl_VertexID >> 1) * 2.;
    gl_Position = vec4(at * 2. - 1., .999999, 1.);
}
)";

// Fixed to the screen: three colours that dissolve into each other, and a sun with its rays.
constexpr std::string_view SkyFragment = R"(
in vec2 at;
out vec4 result;
uniform vec4 _Top, _Middle, _Low, _Sun;
uniform vec4 _SunPlace;             // x, y: fractions of the view; z: radius in view heights
uniform float _Horizon;
void main() {
    vec2 pixel = at * Pixels;
    vec3 c = mix(_Top.rgb, _Middle.rgb, Ink((.93 - at.y) / .42, pixel, 15. * Stroke));
    c = mix(c, _Low.rgb, Ink((_Horizon + .3 - at.y) / .34, pixel + vec2(0., 7.), 11. * Stroke));

    vec2 d = (pixel - _SunPlace.xy * Pixels) / Pixels.y;
    float r = length(d), radius = _SunPlace.z, edge = 1.5 / Pixels.y;
    float ray = smoothstep(-.05, .05, sin(11. * atan(d.y, d.x) + .4) - .15);
    c = mix(c, _Sun.rgb, .22 * ray * (1. - smoothstep(.1, .95, r)));
    c = mix(c, _Sun.rgb, .85 * Ink((1.75 * radius - r) / (.9 * radius), pixel, 9. * Stroke));
    c = mix(c, mix(_Sun.rgb, vec3(1.), .55), 1. - smoothstep(radius - edge, radius + edge, r));
    result = vec4(c, 1.);
}
)";

constexpr std::string_view CopyFragment = R"(
in vec2 at;
out vec4 result;
uniform sampler2D _MainTex;
void main() { result = texture(_MainTex, at); }
)";

// Softens the steps of edges: mixes along an edge what lies beside a pixel, but nothing that the pixels around it don't have.
constexpr std::string_view SoftenFragment = R"(
in vec2 at;
out vec4 result;
uniform sampler2D SoftPicture;
float Light(vec3 color) { return dot(color, vec3(.3, .59, .11)); }
void main() {
    ivec2 size = textureSize(SoftPicture, 0), pixel = ivec2(gl_FragCoord.xy), last = size - 1;
    ivec2 low = max(pixel - 1, ivec2(0)), high = min(pixel + 1, last);
    vec3 here = texelFetch(SoftPicture, pixel, 0).rgb;
    float a = Light(texelFetch(SoftPicture, low, 0).rgb), b = Light(texelFetch(SoftPicture, ivec2(high.x, low.y), 0).rgb);
    float c = Light(texelFetch(SoftPicture, ivec2(low.x, high.y), 0).rgb), d = Light(texelFetch(SoftPicture, high, 0).rgb);
    float middle = Light(here), lowest = min(middle, min(min(a, b), min(c, d))), highest = max(middle, max(max(a, b), max(c, d)));

    vec2 along = vec2(a + b - c - d, b + d - a - c);
    along *= min(4. / (length(along) + 1e-4), 1. / (min(abs(along.x), abs(along.y)) + .03)) / vec2(size);
    vec3 sum = here;
    int taps = highest - lowest < .06 ? 0 : 2;
    for (int i = 0; i < taps; ++i) sum += texture(SoftPicture, at + along * (float(i) - .5) * .6).rgb;
    result = vec4(sum / float(taps + 1), 1.);
}
)";

// Pass 0 halves the picture; passes 1 and 2, 3 and 4, 5 and 6 blur it across and down, each pair with more taps.
constexpr std::string_view BlurFragment = R"(
in vec2 at;
out vec4 result;
uniform sampler2D _MainTex;
uniform float _Radius;
void main() {
    vec2 texel = 1. / vec2(textureSize(_MainTex, 0));
#if PASS == 0
    result = .25 * (texture(_MainTex, at + texel * vec2(-.5, -.5)) + texture(_MainTex, at + texel * vec2(.5, -.5)) +
                    texture(_MainTex, at + texel * vec2(-.5, .5)) + texture(_MainTex, at + texel * vec2(.5, .5)));
#else
    const int reach = PASS < 3 ? 2 : PASS < 5 ? 4 : 6;
    vec2 step = _Radius * texel * (PASS % 2 == 1 ? vec2(1., 0.) : vec2(0., 1.));
    vec4 sum = vec4(0.);
    float weights = 0.;
    for (int k = -reach; k <= reach; ++k) {
        float x = float(k) / float(reach + 1), w = (1. - x * x) * (1. - x * x);
        sum += w * texture(_MainTex, at + float(k) * step);
        weights += w;
    }
    result = sum / weights;
#endif
}
)";

std::string Join(std::string_view a, std::string_view b) { return std::string(a).append(b); }

}  // namespace

void AddBuiltInShaders() {
    Shader::Add("Comic/Surface", {.Vertex = Join(SolidPlace, SurfaceVertex),
                                  .Fragment = std::string(SurfaceFragment),
                                  .Defaults = {{"_Color", White},
                                               {"_Clr1", White},
                                               {"_Clr2", White},
                                               {"_Clr3", White},
                                               {"_Clr4", White},
                                               {"_FirstOutlineWidth", Vec4(3.2f, 0, 0, 0)},
                                               {"_Burn", Vec4(1, 0, 0, 0)},
                                               {"_Reload", Vec4(-100, 0, 0, 0)}},
                                  .Effects = {"_Flash", "_Burn", "_Reload", "_Gloss"},
                                  .IsOpaque = true,
                                  .HasInk = true});
    Shader::Add("Comic/Afterimage", {.Vertex = Join(SolidPlace, AfterimageVertex),
                                     .Fragment = std::string(AfterimageFragment),
                                     .Defaults = {{"_Color", White}},
                                     .IsOpaque = true});

    const std::vector<std::pair<std::string, Vec4>> flat = {{"_Color", White}, {"_MainTex_ST", Vec4(1, 1, 0, 0)}};
    const auto addFlat = [&](const char* name, std::string_view fragment) {
        Shader::Add(name, {.Vertex = std::string(FlatVertexText), .Fragment = std::string(fragment), .Defaults = flat});
    };
    addFlat("Sprites/Default", FlatFragment);
    addFlat("Comic/Line", LineFragment);
    addFlat("Comic/Blob", BlobFragment);

    Shader::Add("Comic/Missing", {.Vertex = std::string(MissingVertex), .Fragment = std::string(MissingFragment)});
    Shader::Add("Comic/Sky", {.Vertex = std::string(ScreenVertex), .Fragment = std::string(SkyFragment)});
    Shader::Add("Screen/Copy", {.Vertex = std::string(ScreenVertex), .Fragment = std::string(CopyFragment)});
    Shader::Add("Screen/Soften", {.Vertex = std::string(ScreenVertex), .Fragment = std::string(SoftenFragment)});
    Shader::Add("Screen/Blur",
                {.Vertex = std::string(ScreenVertex), .Fragment = std::string(BlurFragment), .Defaults = {{"_Radius", Vec4(1, 0, 0, 0)}}});
    AddEffectShaders();
    AddColorShaders();
}

Ref<Shader> StandInShader() { return Shader::Find("Comic/Missing"); }

}  // namespace Engine
