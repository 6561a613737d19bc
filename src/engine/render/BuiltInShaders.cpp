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
    vec3 CameraPosition;
    float PixelScale;                   // scales the widths of lines and the sizes of dots; 1 if the viewport is 1280 pixels high
    vec3 CameraRight;
    float FogStart;                     // z coordinate at which the fog begins
    vec3 CameraUp;
    float FogEnd;
    vec3 CameraForward;
    float CameraDepth;                  // dot(CameraForward, CameraPosition)
    vec3 LightDirection;                // towards the light
    float ShadowStrength;               // 0 if there are no shadows
    vec4 LightColor, Ambient, FogColor, FocusFog;
    vec4 _Time;                         // y: seconds
    vec2 ViewportSize, ViewportOrigin;  // in pixels
    mat4 WorldToShadowMap;
};
uniform mat4 LocalToWorld;

float DepthOf(vec3 worldPosition) { return dot(CameraForward, worldPosition) - CameraDepth; }

// Returns 1 inside the dots of a halftone pattern and 0 between the dots, with soft edges. The dots grow with "coverage": at 0 there are
// no dots, at 1 the dots cover the whole surface.
float Halftone(float coverage, vec2 pixel, float cellSize) {
    // Without these checks, the soft edges would leave faint dots on an uncovered surface and small gaps in a fully covered one.
    if (coverage <= 0.) return 0.;
    if (coverage >= 1.) return 1.;

    // Each dot is in the center of a square cell. The grid of cells is rotated by 45 degrees.
    const mat2 rotation = mat2(.70711, -.70711, .70711, .70711);
    vec2 positionInCell = fract(rotation * pixel / cellSize);
    float distanceToCenter = length(positionInCell - .5);

    float dotRadius = .74 * sqrt(coverage);  // the largest dots reach the corners of their cells
    float softness = .6 / cellSize;
    return 1. - smoothstep(dotRadius - softness, dotRadius + softness, distanceToCenter);
}

// The fog gets denser in five steps. Vertex shaders call FogStepsAt() with a z coordinate in the world. Fragment shaders pass the
// interpolated result to Fog(), which rounds it.
const float FogStepCount = 5.;
float FogStepsAt(float worldZ) { return FogStepCount * (worldZ - FogStart) / max(FogEnd - FogStart, .001); }

// Returns the opacity of the fog.
float Fog(float steps) {
    // Slightly more than .5, so that objects exactly between two steps do not flicker.
    const float rounding = .501;
    return clamp(floor(steps + rounding), 0., FogStepCount) * (FogColor.a / FogStepCount);
}

// Covers a colour with the fog, and then with the focus fog. "fog" and "focusFog" are the opacities.
vec3 AddFog(vec3 rgb, float fog, float focusFog) { return mix(mix(rgb, FogColor.rgb, fog), FocusFog.rgb, focusFog); }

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

    vec3 worldPosition = (LocalToWorld * vec4(Position, 1.)).xyz;
    gl_Position = ViewProjection * vec4(worldPosition, 1.);

    // Use the depth of a point that is nearer to the camera by the distance _Pull. The position on the screen does not change.
    vec4 nearerPosition = ViewProjection * vec4(worldPosition - CameraForward * _Pull, 1.);
    float nearerDepth = nearerPosition.z / max(nearerPosition.w, .01);
    gl_Position.z = nearerDepth * gl_Position.w;
}
)";

namespace {

constexpr Vec4 White{1, 1, 1, 1};

// The part that the vertex shaders of meshes share: the vertex inputs and the transformation to the world.
constexpr std::string_view MeshVertexStart = R"(
in vec3 Position, Normal;
in vec3 OutlineOffset;  // direction from the surface to the ink outline; its length scales the width of the outline
in vec4 Color;
in vec2 FaceUV;         // position on the face; ink lines are drawn near 0 and 1
// x: index of the bone; y: which colour of the material tints the vertex, see TintColor(); z: 255 times the weight of the next bone;
// w: 255 times the distance by which the outline lies in front of the surface, or 0 if it lies behind the surface
in vec4 BoneAndTint;

#ifdef SKINNED
uniform vec4 BoneRows[192];  // the matrices of the bones; each takes three elements, one for each row
vec4 BoneRow(int row) {
    int index = int(BoneAndTint.x) * 3 + row;
    return mix(BoneRows[index], BoneRows[index + 3], BoneAndTint.z / 255.);
}
vec3 ToWorld(vec3 position) {
    vec4 point = vec4(position, 1.);
    return vec3(dot(BoneRow(0), point), dot(BoneRow(1), point), dot(BoneRow(2), point));
}
mat3 AxesInWorld() { return transpose(mat3(BoneRow(0).xyz, BoneRow(1).xyz, BoneRow(2).xyz)); }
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

// The shader "Comic/Surface". Pass 0 draws the lit surface, pass 1 the ink outline or the halo, pass 2 the depth for the shadow map.
// Without shadows and effects, the light on meshes without bones is computed for each vertex instead of each pixel, which is faster.
constexpr std::string_view SurfaceStart = R"(
#if defined(SHADOWS) || defined(EFFECTS) || defined(SKINNED)
#define LIGHT_PER_PIXEL
#endif
)";
constexpr std::string_view SurfaceVertex = R"(
#if PASS != 2
uniform vec4 _Recedes;  // factors for the opacity of the focus fog; y: on floors, x: on all other surfaces
out float focusFog;
float FocusFogOpacity(vec3 normal) {
    bool isFloor = normal.y > .9 * length(normal);
    return FocusFog.a * (isFloor ? _Recedes.y : _Recedes.x);
}
#endif

#if PASS == 0
uniform vec4 _Color, _Clr1, _Clr2, _Clr3, _Clr4;
out vec4 color;
out vec3 litColor, shadedColor;
out vec2 faceUV;
out float lineWidth, fogSteps;
#ifdef LIGHT_PER_PIXEL
out vec3 surfacePosition, surfaceNormal;  // in the world
out float height;                         // position along the object's y axis
#else
out float lightAmount;  // 1 where the surface faces the light, and -1 where the surface is turned away
#endif

vec4 TintColor(int index) {
    if (index == 1) return _Clr1;
    if (index == 2) return _Clr2;
    if (index == 3) return _Clr3;
    if (index == 4) return _Clr4;
    return _Color;
}

// Returns the factor for a colour in the shade. The lower the colour's alpha, the weaker the shade. The skin of faces has a low alpha, so
// that a face stays clear below the brim of a hat.
vec3 ShadeOn(vec4 color) {
    // The violet ambient light would turn yellow into a muddy brown, so yellow has orange shadows.
    float yellowness = clamp(2. * (min(color.g, 2. * color.r - color.g) - color.b), 0., 1.);  // 0 for red and green
    float brightness = dot(Ambient.rgb, vec3(1. / 3.));
    vec3 yellowShade = vec3(mix(1., brightness, .4), brightness, brightness);
    return mix(vec3(1.), mix(Ambient.rgb, yellowShade, yellowness), color.a);
}

// Returns the position along the object's y axis, in units of the object.
float HeightInObject(vec3 worldPosition) {
    vec3 origin = LocalToWorld[3].xyz, up = LocalToWorld[1].xyz;
    float squaredScale = dot(up, up);
    return dot(worldPosition - origin, up) / max(squaredScale, 1e-6);
}

void main() {
    vec3 worldPosition = ToWorld(Position);
    vec3 worldNormal = NormalToWorld(Normal);
    gl_Position = ViewProjection * vec4(worldPosition, 1.);
    color = Color * TintColor(int(BoneAndTint.y));
    litColor = color.rgb * LightColor.rgb;
    shadedColor = color.rgb * ShadeOn(color);
    faceUV = FaceUV;
    lineWidth = 1.25 * PixelScale * LineScaleAt(DepthOf(worldPosition));
    fogSteps = FogStepsAt(worldPosition.z);
    focusFog = FocusFogOpacity(worldNormal);

    // Compute the light here, unless the fragment shader computes it for each pixel.
#ifdef LIGHT_PER_PIXEL
    surfacePosition = worldPosition;
    surfaceNormal = worldNormal;
    height = HeightInObject(worldPosition);
#else
    lightAmount = dot(worldNormal, LightDirection) * inversesqrt(max(dot(worldNormal, worldNormal), 1e-12));
#endif
}

#elif PASS == 1
uniform float _FirstOutlineWidth;
uniform float HaloWidth;  // width of the white line around the ink outline, in pixels if PixelScale is 1; 0: draws the outline itself
uniform vec3 HaloRim;     // colour of the halo's rim, a wide line around the white one
out vec3 lineColor;
out float fogSteps;

bool IsRim() { return gl_InstanceID > 0; }

vec3 LineColor() {
    if (IsRim()) return HaloRim;
    return HaloWidth > 0. ? vec3(1.) : InkColor;
}

// Returns the direction on the screen in which the outline is offset. Its length is the relative width of the outline.
vec2 OutlineDirection(vec3 outward) {
    vec2 direction = vec2(dot(outward, CameraRight), dot(outward, CameraUp));

    // Where the surface faces almost directly towards the camera or away from it, the direction is short. The outline gets thinner there.
    const float fullWidthLength = .12;
    return direction * (length(OutlineOffset) / max(length(direction), fullWidthLength));
}

// Returns how far the halo lies behind the surface. The halo lies in a plane behind the whole figure, so that it only shows around the
// silhouette, even if the figure consists of several meshes. Where the figure reaches back to this plane, like the tips of a scarf, the
// halo moves back, too.
float HaloDistance(vec3 worldPosition) {
    const float distanceBehindOrigin = .6, minimumDistance = .25;  // ink outlines rarely lie more than .2 behind the surface
    float objectScale = max(length(LocalToWorld[1].xyz), 1.);
    float surfaceDistance = dot(worldPosition - LocalToWorld[3].xyz, CameraForward) / objectScale;
    float haloDistance = max(distanceBehindOrigin - surfaceDistance, minimumDistance);
    return (haloDistance + (IsRim() ? .3 : 0.)) * objectScale;
}

// Returns how far the ink outline lies behind the surface, which it would otherwise cover. The result is negative if the outline lies in
// front of the surface, see MeshShape::IsJoined.
float DistanceBehindSurface(vec3 outward) {
    float distanceInFront = BoneAndTint.w / 255.;
    if (distanceInFront > 0.) return -distanceInFront;

    // Move the outer border of the outline farther back than the inner one. Where a shape is sunk into another one, such as a nose into a
    // face, the outline then gets thinner and ends. Otherwise, its outer border would stick out alone, like a scratch beside the shape.
    float backFacing = dot(outward, CameraForward);  // 0 at the outer border of a round shape, negative at sharp edges towards the camera
#ifdef SKINNED
    // At the sharp edges of belts and cuffs, the body hides most of the outline, and the rest would look like scratches. So move the
    // outline farther back, into the body.
    if (backFacing < 0.) return mix(.05, .2, -backFacing);
#endif
    return mix(.05, .02, clamp(backFacing, 0., 1.));
}

// Projects a point to the screen, but with the depth of a point that is farther from the camera by "depthOffset" (nearer if negative).
vec4 ProjectWithDepthOffset(vec3 worldPosition, float depthOffset) {
    vec4 position = ViewProjection * vec4(worldPosition, 1.);
    vec4 fartherPosition = ViewProjection * vec4(worldPosition + CameraForward * depthOffset, 1.);
    float fartherDepth = fartherPosition.z / max(fartherPosition.w, .01);
    return vec4(position.xy, fartherDepth * position.w, position.w);
}

void main() {
    lineColor = LineColor();
    vec3 worldPosition = ToWorld(Position);
    fogSteps = FogStepsAt(worldPosition.z);
    vec3 outward = normalize(NormalToWorld(OutlineOffset) + vec3(0., 0., 1e-12));  // 1e-12 prevents a division by 0
    focusFog = FocusFogOpacity(outward);

    // Enlarged objects, such as the figures in windows, need longer distances.
    float objectScale = max(length(AxesInWorld()[1]), 1.);
    float depthOffset = HaloWidth > 0. ? HaloDistance(worldPosition) : DistanceBehindSurface(outward) * objectScale;
    gl_Position = ProjectWithDepthOffset(worldPosition, depthOffset);

    // Like a brush stroke, the outline is slightly wider on the shaded side. Distant outlines are thinner.
    float brushScale = 1.05 - .15 * dot(outward, LightDirection);
    float distanceScale = LineScaleAt(DepthOf(worldPosition));
    float outlineWidth = _FirstOutlineWidth * distanceScale * brushScale;
    float rimWidth = IsRim() ? 8. : 0.;
    float totalWidth = outlineWidth + HaloWidth + rimWidth;
    vec2 pixelOffset = OutlineDirection(outward) * totalWidth * PixelScale;
    gl_Position.xy += pixelOffset * 2. / ViewportSize * gl_Position.w;  // converts pixels to clip space
}

#else  // PASS == 2
void main() { gl_Position = WorldToShadowMap * vec4(ToWorld(Position), 1.); }
#endif
)";

constexpr std::string_view SurfaceFragment = R"(
out vec4 result;
#if PASS != 2
in float fogSteps, focusFog;
#endif
#if PASS == 0
in vec4 color;
in vec3 litColor, shadedColor;
in vec2 faceUV;
in float lineWidth;
#ifdef LIGHT_PER_PIXEL
in vec3 surfacePosition, surfaceNormal;
in float height;
#else
in float lightAmount;
#endif

#ifdef SHADOWS
uniform highp sampler2DShadow ShadowMap;

// Takes four samples around a position in the shadow map. Each sample is between 1 (lit) and 0 (something is nearer to the light).
float SumLitSamples(vec3 mapPosition) {
    float texel = 1. / float(textureSize(ShadowMap, 0).x);
    vec3 right = vec3(texel, 0., 0.), up = vec3(0., texel, 0.);
    return texture(ShadowMap, mapPosition + right + up) + texture(ShadowMap, mapPosition + right - up) +
           texture(ShadowMap, mapPosition - right + up) + texture(ShadowMap, mapPosition - right - up);
}

// Converts the result of SumLitSamples() to a shadow with an edge that is one pixel wide: 1 in the shadow and 0 in the light.
float SharpenShadow(float litSamples) {
    const float litSamplesAtEdge = 2.;  // half of the samples
    float changePerPixel = max(fwidth(litSamples), .01);
    float pixelsInsideShadow = (litSamplesAtEdge - litSamples) / changePerPixel;
    return clamp(pixelsInsideShadow + .5, 0., 1.);
}

// Returns how much of the light is blocked. There are no shadows outside of the shadow map.
float ShadowAt(vec3 unitNormal) {
    const float normalOffset = .03, depthBias = .0015;  // without these, surfaces would cast shadows on themselves
    vec4 clipPosition = WorldToShadowMap * vec4(surfacePosition + unitNormal * normalOffset, 1.);
    vec3 mapPosition = clipPosition.xyz * .5 + .5 - vec3(0., 0., depthBias);  // texture coordinates and depth, from 0 to 1
    bool isInMap = mapPosition == clamp(mapPosition, 0., 1.);
    float shadow = SharpenShadow(SumLitSamples(mapPosition));
    return isInMap ? shadow * ShadowStrength : 0.;
}
#endif

// Returns 0 on the ink lines at the borders of the face and 1 elsewhere, with soft edges.
float InkLineMask() {
    vec2 pixelsToBorder = min(faceUV, 1. - faceUV) / max(fwidth(faceUV), vec2(1e-5));
    return smoothstep(-.6, .6, min(pixelsToBorder.x, pixelsToBorder.y) - lineWidth);
}

#ifdef EFFECTS
uniform float _Flash, _Burn, _Reload, _Gloss;

vec3 AddGloss(vec3 rgb, vec3 unitNormal) {
    vec3 halfway = normalize(LightDirection + normalize(CameraPosition - surfacePosition));
    float highlight = smoothstep(.955, .965, dot(unitNormal, halfway));
    vec3 highlightColor = mix(color.rgb, vec3(1.), .75);
    return mix(rgb, highlightColor, _Gloss * highlight);
}

// "_Burn" is 1 without soot and 0 with full soot. "_Flash" turns the surface almost white at 1. "_Reload" is the position of a band of
// light on the object's y axis. Like the shade, soot is weaker on colours with a low alpha.
vec3 AddEffects(vec3 rgb) {
    vec3 soot = InkColor * .5;
    rgb = mix(soot, rgb, mix(1., sqrt(_Burn), color.a));

    // The flash leaves dark colours dark, so that ink lines and eyes stay visible.
    float brightness = max(max(rgb.r, rgb.g), rgb.b);
    rgb = mix(rgb, vec3(1.), _Flash * .75 * smoothstep(.1, .4, brightness));

    // The band has a bright core. The glow around the core is weak, so that the colours of the surface stay visible.
    const vec3 bandColor = vec3(1., .97, .75);
    float distanceToBand = abs(height - _Reload);
    float core = 1. - smoothstep(.06, .08, distanceToBand), glow = 1. - smoothstep(.24, .26, distanceToBand);
    return mix(rgb, bandColor, .35 * glow + .45 * core);
}
#endif

// Returns the lit or the shaded colour. "shadow" is 1 in full shadow.
vec3 ApplyLight(float lightAmount, float shadow) {
    // The surface is in the shade where lightAmount is below .17. The border is one pixel wide.
    float flatShade = clamp((.17 - lightAmount) / max(fwidth(lightAmount), .001) + .5, 0., 1.);
    return mix(litColor, shadedColor, max(flatShade, shadow));
}

void main() {
#ifdef LIGHT_PER_PIXEL  // otherwise, the vertex shader has computed lightAmount
    vec3 unitNormal = normalize(surfaceNormal);
    float lightAmount = dot(unitNormal, LightDirection);
#endif
    // Meshes with bones receive no shadows, because the shadow map is too coarse for the shadows that a character casts on itself.
#if defined(SHADOWS) && !defined(SKINNED)
    float shadow = ShadowAt(unitNormal);
#else
    const float shadow = 0.;
#endif
    vec3 rgb = ApplyLight(lightAmount, shadow);

    // Effects and ink lines cover the light and the shadows. The fog covers everything.
#ifdef EFFECTS
    rgb = AddGloss(rgb, unitNormal);
#endif
    rgb = mix(InkColor, rgb, InkLineMask());
#ifdef EFFECTS
    rgb = AddEffects(rgb);
#endif
    result = vec4(AddFog(rgb, Fog(fogSteps), focusFog), 1.);
}

#elif PASS == 1
in vec3 lineColor;
void main() {
    result = vec4(AddFog(lineColor, Fog(fogSteps) * .8, focusFog), 1.);
}

#else  // PASS == 2
void main() { result = vec4(1.); }  // only the depth is used
#endif
)";

// The shader "Comic/Afterimage" draws a silhouette that fades out in halftone dots. "_Start" is the time at which it appeared.
constexpr std::string_view AfterimageVertex = R"(
out vec3 worldPosition, worldNormal;
void main() {
    worldPosition = ToWorld(Position);
    worldNormal = NormalToWorld(Normal);
    // Move the silhouette away from the camera, so that it does not cover the hero. Its position on the screen does not change.
    const float extraDepth = 1.2;  // in world units
    vec3 deeperPosition = worldPosition + normalize(worldPosition - CameraPosition) * extraDepth;
    gl_Position = ViewProjection * vec4(deeperPosition, 1.);
}
)";
constexpr std::string_view AfterimageFragment = R"(
in vec3 worldPosition, worldNormal;
out vec4 result;
uniform vec4 _Color;
uniform float _Start;

void main() {
    const float duration = .6;  // seconds
    float age = clamp((_Time.y - _Start) / duration, 0., 1.);
    vec3 toCamera = normalize(CameraPosition - worldPosition);
    float rim = 1. - abs(dot(normalize(worldNormal), toCamera));  // 0 where the surface faces the camera, 1 at the silhouette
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

// Returns 0 below the edge and 1 above it. The transition begins at "softness" below the edge and ends at "softness" above it.
float SoftStep(float edge, float softness, float value) { return smoothstep(edge - softness, edge + softness, value); }

void main() {
    float halfWidth = uv.x, offsetFromCenterLine = uv.y;  // in world units
    float distanceRatio = abs(offsetFromCenterLine) / max(halfWidth, 1e-5);  // 0 at the center line, 1 at the border
    float pixelWidth = max(fwidth(distanceRatio), 1e-4);

    // From the center line outwards, the ribbon is white, then has the tint, then a line of ink.
    const float whiteEnd = .16, tintEnd = .74;
    vec4 tint = color * _Color;
    vec3 rgb = mix(vec3(1.), tint.rgb, SoftStep(whiteEnd, pixelWidth, distanceRatio));
    rgb = mix(rgb, InkColor, SoftStep(tintEnd, pixelWidth, distanceRatio));
    float alpha = tint.a * (1. - smoothstep(1. - pixelWidth, 1., distanceRatio));
    result = vec4(rgb * alpha, alpha);
}
)";

// A disc with a sharp rim.
constexpr std::string_view BlobFragment = R"(
in vec4 color;
in vec2 uv;
out vec4 result;
uniform vec4 _Color;

void main() {
    vec4 tint = color * _Color;
    float distanceToCenter = length(uv * 2. - 1.);
    const float radius = .82;
    float alpha = tint.a * clamp((radius - distanceToCenter) / fwidth(distanceToCenter) + .5, 0., 1.);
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

// Returns the coverage for Halftone(): 0 at the height "top", then increasing downwards until it is 1 at the end of the transition. Both
// arguments are fractions of the viewport's height.
float CoverageBelow(float top, float transitionHeight) { return (top - uv.y) / transitionHeight; }

// All dots of the sky are on the same grid. Different grids would cause moire patterns where they overlap.
float SkyDots(float coverage, vec2 pixel) { return Halftone(coverage, pixel, 14. * PixelScale); }

// Returns the colour of the sky without the sun. It has three colours, which blend into each other through halftone dots.
vec3 GradientAt(vec2 pixel) {
    float middleCoverage = CoverageBelow(.93, .3);
    float lowCoverage = CoverageBelow(_Horizon + .23, .27);
    vec3 rgb = mix(_Top.rgb, _Middle.rgb, SkyDots(middleCoverage, pixel));
    return mix(rgb, _Low.rgb, SkyDots(lowCoverage, pixel));
}

// Adds the rays of the sun, which fade out with the distance. High in the sky, they have the colour _Middle, because _Sun would look grey
// there.
vec3 AddRays(vec3 rgb, vec2 fromSun) {
    const float rayCount = 11., opacity = .3;
    vec3 rayColor = mix(_Sun.rgb, _Middle.rgb, smoothstep(.6, .9, uv.y));
    float angle = atan(fromSun.y, fromSun.x);
    float rayMask = smoothstep(-.05, .05, sin(rayCount * angle + .4) - .15);
    float fade = 1. - smoothstep(.1, .95, length(fromSun));
    return mix(rgb, rayColor, opacity * rayMask * fade);
}

// Adds a halo of halftone dots around the sun.
vec3 AddHalo(vec3 rgb, float distanceToSun, float sunRadius, vec2 pixel) {
    const float opacity = .85;
    float coverage = (1.75 * sunRadius - distanceToSun) / (.9 * sunRadius);
    return mix(rgb, _Sun.rgb, opacity * SkyDots(coverage, pixel));
}

vec3 AddSunDisc(vec3 rgb, float distanceToSun, float sunRadius) {
    float softness = 1.5 / ViewportSize.y;
    vec3 discColor = mix(_Sun.rgb, vec3(1.), .55);
    return mix(rgb, discColor, 1. - smoothstep(sunRadius - softness, sunRadius + softness, distanceToSun));
}

void main() {
    // Distances from the sun are fractions of the viewport's height.
    vec2 pixel = uv * ViewportSize;
    vec2 sunCenter = _SunPlace.xy * ViewportSize;
    vec2 fromSun = (pixel - sunCenter) / ViewportSize.y;
    float distanceToSun = length(fromSun), sunRadius = _SunPlace.z;

    vec3 rgb = GradientAt(pixel);
    rgb = AddRays(rgb, fromSun);
    rgb = AddHalo(rgb, distanceToSun, sunRadius, pixel);
    rgb = AddSunDisc(rgb, distanceToSun, sunRadius);

    // The focus fog darkens the sky and tints it. A warm colour is added to the tint, so that the sunset keeps its glow.
    rgb *= mix(vec3(1.), vec3(.62, .5, .42) + FocusFog.rgb, FocusFog.a);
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

// The luminance of the four pixels that touch a pixel diagonally.
struct Neighbours {
    float BottomLeft, BottomRight, TopLeft, TopRight;
};
Neighbours ReadNeighbours(ivec2 pixel, ivec2 pictureSize) {
    ivec2 lowerLeft = max(pixel - 1, ivec2(0));
    ivec2 upperRight = min(pixel + 1, pictureSize - 1);
    return Neighbours(LuminanceAt(lowerLeft.x, lowerLeft.y), LuminanceAt(upperRight.x, lowerLeft.y),
                      LuminanceAt(lowerLeft.x, upperRight.y), LuminanceAt(upperRight.x, upperRight.y));
}

// Returns the difference between the highest and the lowest luminance.
float Contrast(Neighbours n, float center) {
    float lowest = min(center, min(min(n.BottomLeft, n.BottomRight), min(n.TopLeft, n.TopRight)));
    float highest = max(center, max(max(n.BottomLeft, n.BottomRight), max(n.TopLeft, n.TopRight)));
    return highest - lowest;
}

// An edge is perpendicular to the gradient of the luminance.
vec2 EdgeDirection(Neighbours n) {
    float downwards = n.BottomLeft + n.BottomRight - n.TopLeft - n.TopRight;
    float rightwards = n.BottomRight + n.TopRight - n.BottomLeft - n.TopLeft;
    return vec2(downwards, rightwards);
}

// Returns the offset from a pixel to a sample along the edge, as a fraction of the picture's size. Along nearly horizontal or vertical
// edges, the sample is up to 1.2 pixels away. Along diagonal edges, it is nearer.
vec2 SampleOffset(vec2 edgeDirection, vec2 pictureSize) {
    const float maximumLength = 4., distanceRatio = .3;  // 4 * .3 = 1.2 pixels
    float shorterSide = min(abs(edgeDirection.x), abs(edgeDirection.y));  // 0 if the edge is horizontal or vertical
    float scale = min(maximumLength / (length(edgeDirection) + 1e-4), 1. / (shorterSide + .03));
    return edgeDirection * (scale / pictureSize) * distanceRatio;
}

void main() {
    ivec2 size = textureSize(SourceTexture, 0);
    ivec2 pixel = ivec2(gl_FragCoord.xy);
    vec3 rgb = texelFetch(SourceTexture, pixel, 0).rgb;
    Neighbours neighbours = ReadNeighbours(pixel, size);

    // Without enough contrast, there is no edge.
    const float minimumContrast = .06;
    if (Contrast(neighbours, Luminance(rgb)) < minimumContrast) {
        result = vec4(rgb, 1.);
        return;
    }

    // Blend the pixel with two samples along the edge.
    vec2 sampleOffset = SampleOffset(EdgeDirection(neighbours), vec2(size));
    rgb += texture(SourceTexture, uv - sampleOffset).rgb;
    rgb += texture(SourceTexture, uv + sampleOffset).rgb;
    result = vec4(rgb / 3., 1.);
}
)";

// Pass 0 halves the size of the picture. Passes 1, 3 and 5 blur horizontally, passes 2, 4 and 6 vertically.
constexpr std::string_view BlurFragment = R"(
in vec2 uv;
out vec4 result;
uniform sampler2D _MainTex;
uniform float _Radius;

#if PASS == 0
void main() {
    // Each new pixel is the average of four pixels.
    vec2 texel = 1. / vec2(textureSize(_MainTex, 0));
    result = .25 * (texture(_MainTex, uv + texel * vec2(-.5, -.5)) + texture(_MainTex, uv + texel * vec2(.5, -.5)) +
                    texture(_MainTex, uv + texel * vec2(-.5, .5)) + texture(_MainTex, uv + texel * vec2(.5, .5)));
}

#else
void main() {
    // Each pair of a horizontal and a vertical pass uses more samples than the pair before.
    const int pairIndex = (PASS + 1) / 2;  // from 1 to 3
    const int samplesPerSide = 2 * pairIndex;
    vec2 direction = PASS % 2 == 1 ? vec2(1., 0.) : vec2(0., 1.);
    vec2 texel = 1. / vec2(textureSize(_MainTex, 0));
    vec2 sampleOffset = _Radius * texel * direction;

    // Weighted average of the samples. The weight is highest in the center.
    vec4 sum = vec4(0.);
    float weightSum = 0.;
    for (int i = -samplesPerSide; i <= samplesPerSide; ++i) {
        float distanceRatio = float(i) / float(samplesPerSide + 1);
        float falloff = 1. - distanceRatio * distanceRatio;
        float weight = falloff * falloff;
        sum += weight * texture(_MainTex, uv + float(i) * sampleOffset);
        weightSum += weight;
    }
    result = sum / weightSum;
}
#endif
)";

std::string Join(std::initializer_list<std::string_view> parts) {
    std::string text;
    for (const std::string_view part : parts) text += part;
    return text;
}

void AddMeshShaders() {
    constexpr Vec4 outlineWidth{3.2f, 0, 0, 0};
    constexpr Vec4 noSoot{1, 0, 0, 0};
    constexpr Vec4 reloadBandBelowObject{-100, 0, 0, 0};
    Shader::Add("Comic/Surface", {.Vertex = Join({SurfaceStart, MeshVertexStart, SurfaceVertex}),
                                  .Fragment = Join({SurfaceStart, SurfaceFragment}),
                                  .Defaults = {{"_Color", White},
                                               {"_Clr1", White},
                                               {"_Clr2", White},
                                               {"_Clr3", White},
                                               {"_Clr4", White},
                                               {"_FirstOutlineWidth", outlineWidth},
                                               {"_Burn", noSoot},
                                               {"_Reload", reloadBandBelowObject}},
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
