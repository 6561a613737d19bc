#include "engine/render/BuiltInShaders.h"

#include <initializer_list>

#include "engine/core/Math.h"
#include "engine/core/Text.h"
#include "engine/render/EffectShaders.h"
#include "engine/render/Shader.h"
#include "engine/render/SpriteShape.h"

namespace Engine {

// The uniform block must match the struct CameraValues in gl/Drawing.cpp.
const std::string ShaderPreamble = R"(precision highp float;
precision highp int;

layout(std140) uniform CameraValues {
    mat4 ViewProjection;
    vec3 Eye;                           // position of the camera
    float PixelScale;                   // scales the widths of lines and the sizes of dots; 1 if the viewport is 1280 pixels high
    vec3 Right;
    float FogStart;                     // z coordinate at which the fog begins
    vec3 Up;
    float FogEnd;
    vec3 Forward;
    float EyeDepth;                     // dot(Forward, Eye)
    vec3 LightDirection;                // towards the light
    float ShadowStrength;               // 0 if there are no shadows
    vec4 LightColor, Ambient, FogColor;
    vec4 _Time;                         // y: seconds
    vec2 ViewportSize, ViewportOrigin;  // in pixels
    mat4 WorldToShadowMap;
};
uniform mat4 LocalToWorld;

float DepthOf(vec3 world) { return dot(Forward, world) - EyeDepth; }

// Returns 1 inside the dots of a halftone pattern and 0 between the dots, with soft edges. The dots grow with "coverage": at 0 there are
// no dots, at 1 the dots cover the whole surface.
float Halftone(float coverage, vec2 pixel, float cellSize) {
    // Each dot is in the center of a square cell. The grid of cells is rotated by 45 degrees.
    const mat2 rotation = mat2(.70711, -.70711, .70711, .70711);
    vec2 positionInCell = fract(rotation * pixel / cellSize);
    float distanceToCenter = length(positionInCell - .5);

    float dotRadius = .74 * sqrt(clamp(coverage, 0., 1.));  // the largest dots reach the corners of their cells
    float softness = .6 / cellSize;
    float dots = 1. - smoothstep(dotRadius - softness, dotRadius + softness, distanceToCenter);

    // The soft edges would leave faint dots on an uncovered surface and small gaps in a fully covered one.
    if (coverage <= 0.) return 0.;
    return coverage >= 1. ? 1. : dots;
}

// Returns the amount of fog at a z coordinate in the world, in steps of one fifth.
float FogAt(float worldZ) {
    const float stepCount = 5.;
    // Slightly more than .5, so that objects exactly between two steps do not flicker.
    const float rounding = .501;
    float fog = clamp((worldZ - FogStart) / max(FogEnd - FogStart, .001), 0., 1.);
    return floor(stepCount * fog + rounding) / stepCount;
}

// Returns a factor for the width of lines. Distant lines are thinner, but never vanish.
float LineScaleAt(float depth) { return clamp(20. / max(depth, .001), .35, 1.3); }
)" + Text::Format("const vec3 InkColor = vec3({0}, {1}, {2});\n", {DefaultInkColor.r, DefaultInkColor.g, DefaultInkColor.b});

const std::string_view QuadVertexShader = R"(
in vec3 Position;
in vec4 Color;
in vec2 TextureCoordinates;
out vec4 color;
out vec2 uv;
uniform vec4 _MainTex_ST;
uniform float _Pull;

void main() {
    color = Color;
    uv = TextureCoordinates * _MainTex_ST.xy + _MainTex_ST.zw;

    vec3 world = (LocalToWorld * vec4(Position, 1.)).xyz;
    gl_Position = ViewProjection * vec4(world, 1.);

    // Move the depth towards the camera by the distance _Pull, without changing the position on the screen.
    vec4 pulledPosition = ViewProjection * vec4(world - Forward * _Pull, 1.);
    float pulledDepth = pulledPosition.z / max(pulledPosition.w, .01);
    gl_Position.z = pulledDepth * gl_Position.w;
}
)";

namespace {

constexpr Vec4 White{1, 1, 1, 1};

// The part that the vertex shaders of meshes share: the vertex inputs and the transformation to the world.
constexpr std::string_view MeshVertexStart = R"(
in vec3 Position, Normal;
in vec3 OutlineOffset;  // direction in which the ink outline is offset; its length scales the outline's width
in vec4 Color;
in vec2 FaceUV;         // position on the face; ink lines are drawn near 0 and 1
in vec2 BoneAndTint;    // x: index of the bone; y: which colour of the material tints the vertex, see TintColor()

#ifdef SKINNED
uniform vec4 BoneRows[192];  // the matrices of the bones; each takes three elements, one for each row
vec3 ToWorld(vec3 position) {
    int row = int(BoneAndTint.x) * 3;
    vec4 point = vec4(position, 1.);
    return vec3(dot(BoneRows[row], point), dot(BoneRows[row + 1], point), dot(BoneRows[row + 2], point));
}
mat3 AxesInWorld() {
    int row = int(BoneAndTint.x) * 3;
    return transpose(mat3(BoneRows[row].xyz, BoneRows[row + 1].xyz, BoneRows[row + 2].xyz));
}
#else
vec3 ToWorld(vec3 position) { return (LocalToWorld * vec4(position, 1.)).xyz; }
mat3 AxesInWorld() { return mat3(LocalToWorld); }
#endif

// The cofactor matrix transforms normals like the inverse transpose, but needs no division, so a scale of 0 is harmless. The normals of
// mirrored objects would point inwards, so their sign is changed.
vec3 NormalToWorld(vec3 normal) {
    mat3 axes = AxesInWorld();
    mat3 cofactors = mat3(cross(axes[1], axes[2]), cross(axes[2], axes[0]), cross(axes[0], axes[1]));
    bool isMirrored = dot(axes[0], cofactors[0]) < 0.;
    return cofactors * normal * (isMirrored ? -1. : 1.);
}
)";

// The shader "Comic/Surface". Pass 0 draws the lit surface, pass 1 the ink outline, pass 2 the depth for the shadow map.
// Without shadows and effects, the light is computed for each vertex instead of each pixel, which is faster.
constexpr std::string_view SurfaceStart = R"(
#if defined(SHADOWS) || defined(EFFECTS)
#define LIGHT_PER_PIXEL
#endif
)";
constexpr std::string_view SurfaceVertex = R"(
#if PASS == 0
uniform vec4 _Color, _Clr1, _Clr2, _Clr3, _Clr4;
out vec4 color;
out vec2 faceUV;
flat out vec2 patternOrigin;  // pixel at which the halftone pattern starts
#ifdef LIGHT_PER_PIXEL
out vec3 world, normal;
out float height;  // position along the object's y axis
#else
out float light, depth, worldZ;
#endif

vec4 TintColor(int index) {
    if (index == 1) return _Clr1;
    if (index == 2) return _Clr2;
    if (index == 3) return _Clr3;
    if (index == 4) return _Clr4;
    return _Color;
}

void main() {
    vec3 worldPosition = ToWorld(Position);
    vec3 worldNormal = NormalToWorld(Normal);
    gl_Position = ViewProjection * vec4(worldPosition, 1.);
    color = Color * TintColor(int(BoneAndTint.y));
    faceUV = FaceUV;

    // The halftone pattern starts at the object's origin, so that its dots move with the object instead of swimming over it.
    vec4 origin = ViewProjection * LocalToWorld[3];
    vec2 originInViewport = origin.xy / max(origin.w, .01) * .5 + .5;
    patternOrigin = originInViewport * ViewportSize + ViewportOrigin;

    // Compute the light here, unless the fragment shader computes it for each pixel.
#ifdef LIGHT_PER_PIXEL
    world = worldPosition;
    normal = worldNormal;
    vec3 up = LocalToWorld[1].xyz;
    height = dot(world - LocalToWorld[3].xyz, up) / max(dot(up, up), 1e-6);
#else
    light = dot(worldNormal, LightDirection) * inversesqrt(max(dot(worldNormal, worldNormal), 1e-12));
    depth = DepthOf(worldPosition);
    worldZ = worldPosition.z;
#endif
}

#elif PASS == 1
uniform float _FirstOutlineWidth;
out float worldZ;

void main() {
    vec3 world = ToWorld(Position);
    worldZ = world.z;
    vec3 outward = normalize(NormalToWorld(OutlineOffset) + vec3(0., 0., 1e-12));  // 1e-12 prevents a division by 0

    // Draw the outline slightly behind its surface, so that it does not cover the surface.
    const float distanceBehindSurface = .012;
    world += normalize(world - Eye) * distanceBehindSurface;
    gl_Position = ViewProjection * vec4(world, 1.);

    // The outline has its full width at the silhouette, and is thinner where the surface faces the camera.
    vec2 offset = vec2(dot(outward, Right), dot(outward, Up));
    offset *= length(OutlineOffset) / max(length(offset), .12);

    // Like a brush stroke, the outline is wider on the shaded side.
    float brushWidth = 1. - .55 * clamp(dot(outward, LightDirection), -1., .6);
    vec2 pixels = offset * _FirstOutlineWidth * PixelScale * LineScaleAt(DepthOf(world)) * brushWidth;
    gl_Position.xy += pixels * 2. / ViewportSize * gl_Position.w;
}

#else  // PASS == 2
void main() { gl_Position = WorldToShadowMap * vec4(ToWorld(Position), 1.); }
#endif
)";

constexpr std::string_view SurfaceFragment = R"(
out vec4 result;
#if PASS == 0
in vec4 color;
in vec2 faceUV;
flat in vec2 patternOrigin;
#ifdef LIGHT_PER_PIXEL
in vec3 world, normal;
in float height;
#else
in float light, depth, worldZ;
#endif

#ifdef SHADOWS
uniform highp sampler2DShadow ShadowMap;

// Returns how much of the light is blocked. There are no shadows outside of the shadow map.
float ShadowAt(vec3 unitNormal) {
    const float normalOffset = .03, depthBias = .0015;  // without these, surfaces would cast shadows on themselves
    vec4 mapPosition = WorldToShadowMap * vec4(world + unitNormal * normalOffset, 1.);
    vec3 uvDepth = mapPosition.xyz * .5 + .5 - vec3(0., 0., depthBias);

    // Each of the four samples is between 1 (lit) and 0 (something is nearer to the light).
    float texel = 1. / float(textureSize(ShadowMap, 0).x);
    float litSamples = texture(ShadowMap, uvDepth + vec3(texel, texel, 0.)) + texture(ShadowMap, uvDepth + vec3(texel, -texel, 0.)) +
                       texture(ShadowMap, uvDepth + vec3(-texel, texel, 0.)) + texture(ShadowMap, uvDepth + vec3(-texel, -texel, 0.));

    // Two of four samples are lit at the edge of a shadow. The transition around this value is sharpened to the width of one pixel.
    float shadow = clamp((2. - litSamples) / max(fwidth(litSamples), .01) + .5, 0., 1.);
    bool isInMap = uvDepth == clamp(uvDepth, 0., 1.);
    return isInMap ? shadow * ShadowStrength : 0.;
}
#endif

// Returns 0 on the ink lines at the borders of the face and 1 elsewhere, with soft edges.
float BesideInkLines(float pixelDepth) {
    vec2 pixelsToBorder = min(faceUV, 1. - faceUV) / max(fwidth(faceUV), vec2(1e-5));
    float lineWidth = 1.25 * PixelScale * LineScaleAt(pixelDepth);
    return smoothstep(lineWidth - .6, lineWidth + .6, min(pixelsToBorder.x, pixelsToBorder.y));
}

#ifdef EFFECTS
uniform float _Flash, _Burn, _Reload, _Gloss;

vec3 AddGloss(vec3 rgb, vec3 unitNormal) {
    vec3 halfway = normalize(LightDirection + normalize(Eye - world));
    float highlight = smoothstep(.955, .965, dot(unitNormal, halfway));
    vec3 highlightColor = mix(color.rgb, vec3(1.), .75);
    return mix(rgb, highlightColor, _Gloss * highlight);
}

// "_Burn" is 1 without soot and 0 with full soot, "_Flash" turns the surface white, "_Reload" is the height of a band of bright dots.
vec3 AddEffects(vec3 rgb, vec2 pixel) {
    vec3 soot = InkColor * .5;
    rgb = mix(soot, rgb, sqrt(_Burn));
    rgb = mix(rgb, vec3(1.), _Flash);
    float band = 1. - abs(height - _Reload) / .55;
    return mix(rgb, vec3(1., .97, .75), Halftone(band, pixel, 6.5 * PixelScale));
}
#endif

void main() {
#ifdef LIGHT_PER_PIXEL  // otherwise, the vertex shader has computed these values
    vec3 unitNormal = normalize(normal);
    float light = dot(unitNormal, LightDirection);
    float depth = DepthOf(world);
    float worldZ = world.z;
#endif
    vec2 pixel = gl_FragCoord.xy - patternOrigin;

    // The transition from the lit to the shaded side consists of halftone dots. Parts that are turned away from the light are even darker.
    float shadedCoverage = (.42 - light) / .5;
    vec3 litColor = color.rgb * LightColor.rgb;
    vec3 shadedColor = color.rgb * Ambient.rgb;
    vec3 darkestColor = shadedColor * mix(vec3(1.), Ambient.rgb, .6);
    vec3 rgb = mix(litColor, shadedColor, Halftone(shadedCoverage, pixel, 6.5 * PixelScale));
#ifdef SHADOWS
    rgb = mix(rgb, shadedColor, ShadowAt(unitNormal));
#endif
    rgb = mix(rgb, darkestColor, 1. - smoothstep(-.56, -.52, light));

    // Effects and ink lines cover the light and the shadows. The fog covers everything.
#ifdef EFFECTS
    rgb = AddGloss(rgb, unitNormal);
#endif
    rgb = mix(InkColor, rgb, BesideInkLines(depth));
#ifdef EFFECTS
    rgb = AddEffects(rgb, pixel);
#endif
    result = vec4(mix(rgb, FogColor.rgb, FogAt(worldZ)), 1.);
}

#elif PASS == 1
in float worldZ;
void main() { result = vec4(mix(InkColor, FogColor.rgb, FogAt(worldZ) * .8), 1.); }

#else  // PASS == 2
void main() { result = vec4(1.); }  // only the depth is used
#endif
)";

// The shader "Comic/Afterimage" draws a silhouette that fades out in halftone dots. "_Start" is the time at which it appeared.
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
    const float duration = .6;  // seconds
    float age = clamp((_Time.y - _Start) / duration, 0., 1.);
    float rim = 1. - abs(dot(normalize(normal), normalize(Eye - world)));  // 0 where the surface faces the camera, 1 at the silhouette
    float coverage = (1. - age) * (.3 + .9 * rim);
    if (Halftone(coverage, gl_FragCoord.xy, 7. * PixelScale) < .5) discard;
    result = vec4(_Color.rgb, 1.);
}
)";

constexpr std::string_view SpriteFragment = R"(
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

// The shader "Comic/Line", which draws ribbons.
constexpr std::string_view LineFragment = R"(
in vec4 color;
in vec2 uv;
out vec4 result;
uniform vec4 _Color;

void main() {
    // uv.y is the distance from the center line, and uv.x is half the width of the ribbon.
    float distanceToCenter = abs(uv.y) / max(uv.x, 1e-5);
    float pixel = max(fwidth(distanceToCenter), 1e-4);

    // From the center line outwards, the ribbon is white, then has the tint, then a line of ink.
    const float whiteEnd = .34, tintEnd = .74;  // fractions of half the width
    vec4 tint = color * _Color;
    vec3 rgb = mix(vec3(1.), tint.rgb, smoothstep(whiteEnd - pixel, whiteEnd + pixel, distanceToCenter));
    rgb = mix(rgb, InkColor, smoothstep(tintEnd - pixel, tintEnd + pixel, distanceToCenter));
    float alpha = tint.a * (1. - smoothstep(1. - pixel, 1., distanceToCenter));
    result = vec4(rgb * alpha, alpha);
}
)";

// A disc with a solid center, which breaks up into halftone dots towards the rim.
constexpr std::string_view BlobFragment = R"(
in vec4 color;
in vec2 uv;
out vec4 result;
uniform vec4 _Color;

void main() {
    vec4 tint = color * _Color;
    float distanceToCenter = length(uv * 2. - 1.);
    float alpha = tint.a * Halftone((1. - distanceToCenter) / .45, gl_FragCoord.xy, 6. * PixelScale);
    result = vec4(tint.rgb * alpha, alpha);
}
)";

constexpr std::string_view MissingVertex = R"(
in vec3 Position;
void main() { gl_Position = ViewProjection * LocalToWorld * vec4(Position, 1.); }
)";
constexpr std::string_view MissingFragment = R"(
out vec4 result;
void main() {
    const vec3 pink = vec3(1., 0., .8), darkGrey = vec3(.1);
    result = vec4(mix(pink, darkGrey, Halftone(.4, gl_FragCoord.xy, 12. * PixelScale)), 1.);
}
)";

// Draws one triangle that covers the whole viewport, at the far end of the depth range. Its corners have the coordinates (0, 0), (2, 0)
// and (0, 2), so "uv" is between 0 and 1 in the viewport.
constexpr std::string_view FullScreenVertex = R"(
out vec2 uv;
void main() {
    uv = vec2(gl_VertexID & 1, gl_VertexID >> 1) * 2.;
    gl_Position = vec4(uv * 2. - 1., .999999, 1.);
}
)";

// A sky with a sun and its rays. The three colours of the sky blend into each other through halftone dots.
constexpr std::string_view SkyFragment = R"(
in vec2 uv;
out vec4 result;
uniform vec4 _Top, _Middle, _Low, _Sun;
uniform vec4 _SunPlace;  // x, y: center, as fractions of the viewport; z: radius, as a fraction of the viewport's height
uniform float _Horizon;

void main() {
    // Three colours from top to bottom, which blend into each other through halftone dots.
    vec2 pixel = uv * ViewportSize;
    vec3 rgb = mix(_Top.rgb, _Middle.rgb, Halftone((.93 - uv.y) / .42, pixel, 15. * PixelScale));
    rgb = mix(rgb, _Low.rgb, Halftone((_Horizon + .3 - uv.y) / .34, pixel + vec2(0., 7.), 11. * PixelScale));

    // Distances from the sun are fractions of the viewport's height.
    vec2 fromSun = (pixel - _SunPlace.xy * ViewportSize) / ViewportSize.y;
    float distanceToSun = length(fromSun);
    float sunRadius = _SunPlace.z;

    // Rays, which fade out with the distance.
    const float rayCount = 11.;
    float isInRay = smoothstep(-.05, .05, sin(rayCount * atan(fromSun.y, fromSun.x) + .4) - .15);
    rgb = mix(rgb, _Sun.rgb, .22 * isInRay * (1. - smoothstep(.1, .95, distanceToSun)));

    // A halo of halftone dots.
    float halo = (1.75 * sunRadius - distanceToSun) / (.9 * sunRadius);
    rgb = mix(rgb, _Sun.rgb, .85 * Halftone(halo, pixel, 9. * PixelScale));

    // The sun itself.
    float softness = 1.5 / ViewportSize.y;
    vec3 discColor = mix(_Sun.rgb, vec3(1.), .55);
    rgb = mix(rgb, discColor, 1. - smoothstep(sunRadius - softness, sunRadius + softness, distanceToSun));
    result = vec4(rgb, 1.);
}
)";

constexpr std::string_view CopyFragment = R"(
in vec2 uv;
out vec4 result;
uniform sampler2D _MainTex;
void main() { result = texture(_MainTex, uv); }
)";

// Anti-aliasing of a finished picture. Pixels at edges are blended with two samples along the edge.
constexpr std::string_view AntiAliasingFragment = R"(
in vec2 uv;
out vec4 result;
uniform sampler2D SourceTexture;

float Luminance(vec3 rgb) { return dot(rgb, vec3(.3, .59, .11)); }
float LuminanceAt(int x, int y) { return Luminance(texelFetch(SourceTexture, ivec2(x, y), 0).rgb); }

void main() {
    // Find the range of luminance among the pixel and its diagonal neighbours.
    ivec2 size = textureSize(SourceTexture, 0);
    ivec2 pixel = ivec2(gl_FragCoord.xy);
    ivec2 lowerLeft = max(pixel - 1, ivec2(0));
    ivec2 upperRight = min(pixel + 1, size - 1);
    float bottomLeft = LuminanceAt(lowerLeft.x, lowerLeft.y);
    float bottomRight = LuminanceAt(upperRight.x, lowerLeft.y);
    float topLeft = LuminanceAt(lowerLeft.x, upperRight.y);
    float topRight = LuminanceAt(upperRight.x, upperRight.y);
    vec3 rgb = texelFetch(SourceTexture, pixel, 0).rgb;
    float center = Luminance(rgb);
    float lowest = min(center, min(min(bottomLeft, bottomRight), min(topLeft, topRight)));
    float highest = max(center, max(max(bottomLeft, bottomRight), max(topLeft, topRight)));

    // The edge is perpendicular to the gradient of the luminance. Along nearly horizontal or vertical edges, the samples
    // are farther apart: up to 1.2 pixels from the center.
    vec2 alongEdge = vec2(bottomLeft + bottomRight - topLeft - topRight, bottomRight + topRight - bottomLeft - topLeft);
    float shorterSide = min(abs(alongEdge.x), abs(alongEdge.y));
    alongEdge *= min(4. / (length(alongEdge) + 1e-4), 1. / (shorterSide + .03)) / vec2(size);

    // If the contrast is high enough, blend the pixel with two samples along the edge.
    const float minimumContrast = .06;
    int sampleCount = highest - lowest < minimumContrast ? 0 : 2;
    for (int i = 0; i < sampleCount; ++i) rgb += texture(SourceTexture, uv + alongEdge * (float(i) - .5) * .6).rgb;
    result = vec4(rgb / float(sampleCount + 1), 1.);
}
)";

// Pass 0 halves the size of the picture. Passes 1, 3 and 5 blur horizontally, passes 2, 4 and 6 vertically.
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
    // Each pair of a horizontal and a vertical pass uses more samples than the pair before.
    const int blurIndex = (PASS + 1) / 2;  // from 1 to 3
    const int samplesPerSide = 2 * blurIndex;
    vec2 direction = PASS % 2 == 1 ? vec2(1., 0.) : vec2(0., 1.);
    vec2 sampleOffset = _Radius * texel * direction;

    // Weighted average of the samples. The weight is highest in the center.
    vec4 sum = vec4(0.);
    float weightSum = 0.;
    for (int i = -samplesPerSide; i <= samplesPerSide; ++i) {
        float distanceRatio = float(i) / float(samplesPerSide + 1);
        float weight = (1. - distanceRatio * distanceRatio) * (1. - distanceRatio * distanceRatio);
        sum += weight * texture(_MainTex, uv + float(i) * sampleOffset);
        weightSum += weight;
    }
    result = sum / weightSum;
#endif
}
)";

std::string Join(std::initializer_list<std::string_view> parts) {
    std::string text;
    for (const std::string_view part : parts) text += part;
    return text;
}

void AddMeshShaders() {
    Shader::Add("Comic/Surface", {.Vertex = Join({SurfaceStart, MeshVertexStart, SurfaceVertex}),
                                  .Fragment = Join({SurfaceStart, SurfaceFragment}),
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
    Shader::Add("Comic/Afterimage", {.Vertex = Join({MeshVertexStart, AfterimageVertex}),
                                     .Fragment = std::string(AfterimageFragment),
                                     .Defaults = {{"_Color", White}},
                                     .IsOpaque = true});
}

void AddQuadShaders() {
    const std::vector<std::pair<std::string, Vec4>> quadDefaults = {{"_Color", White}, {"_MainTex_ST", Vec4(1, 1, 0, 0)}};
    const auto addQuadShader = [&](const char* name, std::string_view fragment) {
        Shader::Add(name, {.Vertex = std::string(QuadVertexShader), .Fragment = std::string(fragment), .Defaults = quadDefaults});
    };
    addQuadShader("Sprites/Default", SpriteFragment);
    addQuadShader("Comic/Line", LineFragment);
    addQuadShader("Comic/Blob", BlobFragment);
    Shader::Add("Comic/Missing", {.Vertex = std::string(MissingVertex), .Fragment = std::string(MissingFragment)});
}

void AddFullScreenShaders() {
    const auto addFullScreenShader = [](const char* name, std::string_view fragment, std::vector<std::pair<std::string, Vec4>> defaults) {
        Shader::Add(name, {.Vertex = std::string(FullScreenVertex), .Fragment = std::string(fragment), .Defaults = std::move(defaults)});
    };
    addFullScreenShader("Comic/Sky", SkyFragment, {});
    addFullScreenShader("Screen/Copy", CopyFragment, {});
    addFullScreenShader("Screen/Soften", AntiAliasingFragment, {});
    addFullScreenShader("Screen/Blur", BlurFragment, {{"_Radius", Vec4(1, 0, 0, 0)}});
}

}  // namespace

void AddBuiltInShaders() {
    AddMeshShaders();
    AddQuadShaders();
    AddFullScreenShaders();
    AddEffectShaders();
    AddColorShaders();
}

Ref<Shader> MissingShader() { return Shader::Find("Comic/Missing"); }

}  // namespace Engine
