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
    vec3 LightDirection; float ShadowStrength;  // 0: no shadows
    vec4 LightColor, Ambient, FogColor, _Time;
    vec2 Pixels, Corner;                        // size and lower left corner of the drawn area
    mat4 ShadowView;                            // from the world to the shadow map
};
uniform mat4 Place;  // from the object to the world

float DepthOf(vec3 world) { return dot(Forward, world) - EyeDepth; }

// Half tone: returns 1 within the dots of a grid that is rotated by 45 degrees, else 0. The dots cover the fraction t of the surface.
// Their edges are softened by 0.6 pixels.
float Ink(float t, vec2 pixel, float cell) {
    float r = length(fract(mat2(.70711, -.70711, .70711, .70711) * pixel / cell) - .5);
    float radius = .74 * sqrt(clamp(t, 0., 1.)), edge = .6 / cell;
    return t <= 0. ? 0. : t >= 1. ? 1. : 1. - smoothstep(radius - edge, radius + edge, r);
}

// Fog has five flat steps, like the layers of a stage set. It depends on the z in the world, not on the distance to the camera, so that
// nothing changes colour when the camera moves. Most objects stand at round coordinates, and a face exactly on a step would flicker between
// both colours; .501 instead of .5 moves the steps slightly away from them.
float Fog(float z) { return floor(5. * clamp((z - FogStart) / max(FogEnd - FogStart, .001), 0., 1.) + .501) / 5.; }

// Factor for the width of lines: they get thinner with distance, but never vanish.
float WidthAtDepth(float depth) { return clamp(20. / max(depth, .001), .35, 1.3); }
)" + Text::Format("const vec3 InkColor = vec3({0}, {1}, {2});\n", {DefaultInkColor.r, DefaultInkColor.g, DefaultInkColor.b});

// "_Pull" moves the depth of a shape towards the camera, in world units, without changing its position on the screen.
const std::string_view QuadVertexShader = R"(
in vec3 Position;
in vec4 Color;
in vec2 Coordinates;
out vec4 color;
out vec2 uv;
uniform vec4 _MainTex_ST;
uniform float _Pull;
void main() {
    vec3 world = (Place * vec4(Position, 1.)).xyz;
    color = Color;
    uv = Coordinates * _MainTex_ST.xy + _MainTex_ST.zw;
    gl_Position = ViewProjection * vec4(world, 1.);
    vec4 pulled = ViewProjection * vec4(world - Forward * _Pull, 1.);
    gl_Position.z = pulled.z / max(pulled.w, .01) * gl_Position.w;
}
)";

namespace {

constexpr Vec4 White{1, 1, 1, 1};

// Common start of the vertex shaders of meshes: their inputs and the transformation to the world. Each bone takes three elements of Bones,
// the first three rows of its matrix.
constexpr std::string_view MeshVertexStart = R"(
in vec3 Position, Normal, Outward;
in vec4 Color;
in vec2 Face;
in vec2 Bone;
#ifdef SKINNED
uniform vec4 Bones[192];
mat3 axes;  // the object's or bone's axes in the world; set by ToWorld()
vec3 ToWorld(vec3 p) {
    int b = int(Bone.x) * 3;
    vec4 q = vec4(p, 1.);
    axes = transpose(mat3(Bones[b].xyz, Bones[b + 1].xyz, Bones[b + 2].xyz));
    return vec3(dot(Bones[b], q), dot(Bones[b + 1], q), dot(Bones[b + 2], q));
}
#else
mat3 axes;  // the object's or bone's axes in the world; set by ToWorld()
vec3 ToWorld(vec3 p) {
    axes = mat3(Place);
    return (Place * vec4(p, 1.)).xyz;
}
#endif
// The cofactor matrix transforms normals like the inverse transpose, but without a division, so that a scale of 0 is harmless. The sign
// flips the normals of mirrored objects, which would point inwards otherwise.
vec3 NormalToWorld(vec3 n) {
    mat3 cofactors = mat3(cross(axes[1], axes[2]), cross(axes[2], axes[0]), cross(axes[0], axes[1]));
    return cofactors * n * (dot(axes[0], cofactors[0]) < 0. ? -1. : 1.);
}
)";

// "Comic/Surface": pass 0 draws the lit surface, pass 1 the ink outline, pass 2 the depth for the shadow map. Most surfaces have neither
// shadows nor effects; their light is computed for each vertex instead of each pixel, which costs half as much.
constexpr std::string_view SurfaceVertex = R"(
uniform vec4 _Color, _Clr1, _Clr2, _Clr3, _Clr4;
#if PASS == 0
#if defined(SHADOWS) || defined(EFFECTS)
out vec3 world, normal;
out float height;
#else
out float light, depth, worldZ;
#endif
out vec4 color;
out vec2 face;
flat out vec2 anchor;
void main() {
    vec3 worldPosition = ToWorld(Position), worldNormal = NormalToWorld(Normal);
#if defined(SHADOWS) || defined(EFFECTS)
    world = worldPosition;
    normal = worldNormal;
    height = dot(world - Place[3].xyz, Place[1].xyz) / max(dot(Place[1].xyz, Place[1].xyz), 1e-6);
#else
    light = dot(worldNormal, LightDirection) * inversesqrt(max(dot(worldNormal, worldNormal), 1e-12));
    depth = DepthOf(worldPosition);
    worldZ = worldPosition.z;
#endif
    int slot = int(Bone.y);
    color = Color * (slot == 1 ? _Clr1 : slot == 2 ? _Clr2 : slot == 3 ? _Clr3 : slot == 4 ? _Clr4 : _Color);
    face = Face;
    gl_Position = ViewProjection * vec4(worldPosition, 1.);
    // The half-tone dots start at the object's origin, so that they move with the object instead of swimming over it.
    vec4 origin = ViewProjection * Place[3];
    anchor = (origin.xy / max(origin.w, .01) * .5 + .5) * Pixels + Corner;
}
#elif PASS == 2
void main() { gl_Position = ShadowView * vec4(ToWorld(Position), 1.); }
#else
uniform float _FirstOutlineWidth;
out float worldZ;
void main() {
    vec3 world = ToWorld(Position);
    worldZ = world.z;
    vec3 n = normalize(NormalToWorld(Outward) + vec3(0., 0., 1e-12));
    world += normalize(world - Eye) * .012;     // slightly behind the surface that the outline belongs to
    gl_Position = ViewProjection * vec4(world, 1.);
    vec2 offset = vec2(dot(n, Right), dot(n, Up));
    offset *= length(Outward) / max(length(offset), .12);  // full width at the silhouette, less where the surface faces the camera
    float brush = 1. - .55 * clamp(dot(n, LightDirection), -1., .6);   // wider on the shaded side, like a brush stroke
    gl_Position.xy += offset * _FirstOutlineWidth * Stroke * WidthAtDepth(DepthOf(world)) * brush * 2. / Pixels * gl_Position.w;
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
in float light, depth, worldZ;
#endif
#ifdef EFFECTS
uniform float _Flash, _Burn, _Reload, _Gloss;
#endif
#ifdef SHADOWS
uniform highp sampler2DShadow ShadowPicture;

// Returns how much of the light is blocked. The sum of four neighbouring samples of the shadow map is sharpened to a smooth edge that is
// one pixel wide. Outside of the shadow map there is no shadow.
float ShadowAt(vec3 n) {
    vec3 uvDepth = (ShadowView * vec4(world + n * .03, 1.)).xyz * .5 + .5 - vec3(0., 0., .0015);
    vec3 step = vec3(1., -1., 0.) / float(textureSize(ShadowPicture, 0).x);
    float lit = texture(ShadowPicture, uvDepth + step.xxz) + texture(ShadowPicture, uvDepth + step.xyz) +
                texture(ShadowPicture, uvDepth + step.yxz) + texture(ShadowPicture, uvDepth + step.yyz);
    float shadow = clamp((2. - lit) / max(fwidth(lit), .01) + .5, 0., 1.) * ShadowStrength;
    return uvDepth == clamp(uvDepth, 0., 1.) ? shadow : 0.;
}

#endif

void main() {
#if defined(SHADOWS) || defined(EFFECTS)
    vec3 n = normalize(normal);
    float light = dot(n, LightDirection), depth = DepthOf(world), worldZ = world.z;
#endif
    vec2 pixel = gl_FragCoord.xy - anchor;

    vec3 shade = color.rgb * Ambient.rgb;
    vec3 c = mix(color.rgb * LightColor.rgb, shade, Ink((.42 - light) / .5, pixel, 6.5 * Stroke));
#ifdef SHADOWS
    c = mix(c, shade, ShadowAt(n));
#endif
    c = mix(c, shade * mix(vec3(1.), Ambient.rgb, .6), 1. - smoothstep(-.56, -.52, light));
#ifdef EFFECTS
    vec3 halfway = normalize(LightDirection + normalize(Eye - world));
    c = mix(c, mix(color.rgb, vec3(1.), .75), _Gloss * smoothstep(.955, .965, dot(n, halfway)));
#endif

    // Ink lines at the borders of faces.
    vec2 border = min(face, 1. - face) / max(fwidth(face), vec2(1e-5));
    float lineWidth = 1.25 * Stroke * WidthAtDepth(depth);
    c = mix(InkColor, c, smoothstep(lineWidth - .6, lineWidth + .6, min(border.x, border.y)));

#ifdef EFFECTS
    c = mix(mix(InkColor * .5, c, sqrt(_Burn)), vec3(1.), _Flash);  // soot darkens characters, but they stay recognisable
    c = mix(c, vec3(1., .97, .75), Ink(1. - abs(height - _Reload) / .55, pixel, 6.5 * Stroke));
#endif
    result = vec4(mix(c, FogColor.rgb, Fog(worldZ)), 1.);
}
#elif PASS == 2
void main() { result = vec4(1.); }  // only the depth is used
#else
in float worldZ;
void main() { result = vec4(mix(InkColor, FogColor.rgb, Fog(worldZ) * .8), 1.); }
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
in vec2 uv;
out vec4 result;
uniform sampler2D _MainTex;
uniform vec4 _Color;
void main() {
    vec4 tint = color * _Color;
    result = texture(_MainTex, uv) * vec4(tint.rgb * tint.a, tint.a);
}
)";

// Across a ribbon, from the center to the edge: white, the tint, ink. uv.y is the distance from the center line, uv.x half the width.
constexpr std::string_view LineFragment = R"(
in vec4 color;
in vec2 uv;
out vec4 result;
uniform vec4 _Color;
void main() {
    vec4 tint = color * _Color;
    float d = abs(uv.y) / max(uv.x, 1e-5), w = max(fwidth(d), 1e-4);
    vec3 c = mix(vec3(1.), tint.rgb, smoothstep(.34 - w, .34 + w, d));
    c = mix(c, InkColor, smoothstep(.74 - w, .74 + w, d));
    float a = tint.a * (1. - smoothstep(1. - w, 1., d));
    result = vec4(c * a, a);
}
)";

// A disc with a solid middle and a rim of dots.
constexpr std::string_view BlobFragment = R"(
in vec4 color;
in vec2 uv;
out vec4 result;
uniform vec4 _Color;
void main() {
    vec4 tint = color * _Color;
    float a = tint.a * Ink((1. - length(uv * 2. - 1.)) / .45, gl_FragCoord.xy, 6. * Stroke);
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

// One triangle that covers the whole screen, at the far end of the depth range.
constexpr std::string_view ScreenVertex = R"(
out vec2 uv;
void main() {
    uv = vec2(gl_VertexID & 1, gl_VertexID >> 1) * 2.;
    gl_Position = vec4(uv * 2. - 1., .999999, 1.);
}
)";

// The sky does not move with the camera. It has three colours that dissolve into each other in half-tone dots, and a sun with rays.
constexpr std::string_view SkyFragment = R"(
in vec2 uv;
out vec4 result;
uniform vec4 _Top, _Middle, _Low, _Sun;
uniform vec4 _SunPlace;             // x, y: fractions of the view; z: radius in view heights
uniform float _Horizon;
void main() {
    vec2 pixel = uv * Pixels;
    vec3 c = mix(_Top.rgb, _Middle.rgb, Ink((.93 - uv.y) / .42, pixel, 15. * Stroke));
    c = mix(c, _Low.rgb, Ink((_Horizon + .3 - uv.y) / .34, pixel + vec2(0., 7.), 11. * Stroke));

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
in vec2 uv;
out vec4 result;
uniform sampler2D _MainTex;
void main() { result = texture(_MainTex, uv); }
)";

// Antialiasing of the finished picture: pixels whose luminance differs from their diagonal neighbours are blended along the edge.
constexpr std::string_view SoftenFragment = R"(
in vec2 uv;
out vec4 result;
uniform sampler2D SoftPicture;
float Luminance(vec3 color) { return dot(color, vec3(.3, .59, .11)); }
void main() {
    ivec2 size = textureSize(SoftPicture, 0), pixel = ivec2(gl_FragCoord.xy), last = size - 1;
    ivec2 low = max(pixel - 1, ivec2(0)), high = min(pixel + 1, last);
    vec3 here = texelFetch(SoftPicture, pixel, 0).rgb;
    float a = Luminance(texelFetch(SoftPicture, low, 0).rgb), b = Luminance(texelFetch(SoftPicture, ivec2(high.x, low.y), 0).rgb);
    float c = Luminance(texelFetch(SoftPicture, ivec2(low.x, high.y), 0).rgb), d = Luminance(texelFetch(SoftPicture, high, 0).rgb);
    float center = Luminance(here), lowest = min(center, min(min(a, b), min(c, d))), highest = max(center, max(max(a, b), max(c, d)));

    vec2 along = vec2(a + b - c - d, b + d - a - c);
    along *= min(4. / (length(along) + 1e-4), 1. / (min(abs(along.x), abs(along.y)) + .03)) / vec2(size);
    vec3 sum = here;
    int taps = highest - lowest < .06 ? 0 : 2;
    for (int i = 0; i < taps; ++i) sum += texture(SoftPicture, uv + along * (float(i) - .5) * .6).rgb;
    result = vec4(sum / float(taps + 1), 1.);
}
)";

// Pass 0 halves the size of the picture. Passes 1, 3 and 5 blur horizontally, passes 2, 4 and 6 vertically; later passes use more samples.
constexpr std::string_view BlurFragment = R"(
in vec2 uv;
out vec4 result;
uniform sampler2D _MainTex;
uniform float _Radius;
void main() {
    vec2 texel = 1. / vec2(textureSize(_MainTex, 0));
#if PASS == 0
    result = .25 * (texture(_MainTex, uv + texel * vec2(-.5, -.5)) + texture(_MainTex, uv + texel * vec2(.5, -.5)) +
                    texture(_MainTex, uv + texel * vec2(-.5, .5)) + texture(_MainTex, uv + texel * vec2(.5, .5)));
#else
    const int samples = PASS < 3 ? 2 : PASS < 5 ? 4 : 6;
    vec2 step = _Radius * texel * (PASS % 2 == 1 ? vec2(1., 0.) : vec2(0., 1.));
    vec4 sum = vec4(0.);
    float weights = 0.;
    for (int k = -samples; k <= samples; ++k) {
        float x = float(k) / float(samples + 1), w = (1. - x * x) * (1. - x * x);
        sum += w * texture(_MainTex, uv + float(k) * step);
        weights += w;
    }
    result = sum / weights;
#endif
}
)";

std::string Join(std::string_view a, std::string_view b) { return std::string(a).append(b); }

}  // namespace

void AddBuiltInShaders() {
    Shader::Add("Comic/Surface", {.Vertex = Join(MeshVertexStart, SurfaceVertex),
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
                                  .HasOutlineAndShadowPass = true});
    Shader::Add("Comic/Afterimage", {.Vertex = Join(MeshVertexStart, AfterimageVertex),
                                     .Fragment = std::string(AfterimageFragment),
                                     .Defaults = {{"_Color", White}},
                                     .IsOpaque = true});

    const std::vector<std::pair<std::string, Vec4>> flat = {{"_Color", White}, {"_MainTex_ST", Vec4(1, 1, 0, 0)}};
    const auto addFlat = [&](const char* name, std::string_view fragment) {
        Shader::Add(name, {.Vertex = std::string(QuadVertexShader), .Fragment = std::string(fragment), .Defaults = flat});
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

Ref<Shader> MissingShader() { return Shader::Find("Comic/Missing"); }

}  // namespace Engine
