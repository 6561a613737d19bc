#include "engine/render/EffectShaders.h"

#include <string>

#include "engine/render/BuiltInShaders.h"
#include "engine/render/Shader.h"

namespace Engine {
namespace {

constexpr Vec4 White{1, 1, 1, 1};

// ---- Masks: sprites that are transparent inside an opening

// "spritePosition" is the position along the sprite's own axes, in world units.
constexpr std::string_view MaskVertex = R"(
in vec3 Position;
in vec4 Color;
in vec2 TextureCoordinates;
out vec4 color;
out vec2 uv, spritePosition;

void main() {
    color = Color;
    uv = TextureCoordinates;
    vec2 spriteScale = vec2(length(LocalToWorld[0].xyz), length(LocalToWorld[1].xyz));
    spritePosition = Position.xy * spriteScale;
    gl_Position = ViewProjection * LocalToWorld * vec4(Position, 1.);
}
)";

// Common start of the fragment shaders of masks. "distanceInside" is the distance from the border of the opening, positive inside the
// opening. The soft edge is centered on the border and at least one pixel wide.
constexpr std::string_view MaskFragmentStart = R"(
in vec4 color;
in vec2 uv, spritePosition;
out vec4 result;
uniform sampler2D _MainTex;
uniform float _Smoothness;

float EdgeWidth(float distanceInside) {
    float pixelWidth = max(fwidth(distanceInside), 1e-5);
    return max(_Smoothness, pixelWidth);
}
void DrawOutsideOpening(float distanceInside, float edgeWidth) {
    float visibility = clamp(.5 - distanceInside / edgeWidth, 0., 1.);
    result = texture(_MainTex, uv) * vec4(color.rgb * color.a, color.a) * visibility;
}
)";

// The border of the opening is a straight line. "_Direction" is the direction that leads out of the opening, as an angle
// in degrees.
constexpr std::string_view LinearMask = R"(
uniform float _Direction, _Offset;

void main() {
    float angle = radians(_Direction);
    vec2 direction = vec2(cos(angle), sin(angle));
    float distanceInside = _Offset - dot(spritePosition, direction);
    DrawOutsideOpening(distanceInside, EdgeWidth(distanceInside));
}
)";

// The opening is a circle. "_Center" is relative to the center of the sprite, as a fraction of its size.
constexpr std::string_view CircleMask = R"(
uniform vec4 _Center;
uniform float _Radius;
uniform vec4 LocalBounds;

void main() {
    // The scale of the sprite moves the circle, but does not distort it.
    vec2 boundsCenter = LocalBounds.xy, boundsSize = LocalBounds.zw;
    vec2 spriteScale = vec2(length(LocalToWorld[0].xyz), length(LocalToWorld[1].xyz));
    vec2 center = (boundsCenter + boundsSize * _Center.xy) * spriteScale;
    float distanceInside = _Radius - distance(spritePosition, center);

    // The soft edge extends beyond the radius. Without this reduction, an opening with the radius 0 would not be fully closed.
    float edgeWidth = EdgeWidth(distanceInside);
    float radiusReduction = max(edgeWidth * .5 - _Radius, 0.);
    DrawOutsideOpening(distanceInside - radiusReduction, edgeWidth);
}
)";

// ---- Spotlight

// Draws an image with a rounded hole. The hole's position and lengths are in pixels; its position is relative to the center of the view.
// "_Focus" scales the opacity. "_RimWidth" is the width of an ink line around the hole.
constexpr std::string_view HoleFragment = R"(
in vec4 color;
in vec2 uv;
out vec4 result;
uniform sampler2D _MainTex;
uniform vec4 _Color;
uniform float _CenterX, _CenterY, _ElongationX, _ElongationY, _Radius, _Thickness, _Focus, _RimWidth;

void main() {
    vec2 pixel = gl_FragCoord.xy - ViewportOrigin;
    vec2 fromHoleCenter = pixel - ViewportSize * .5 - vec2(_CenterX, _CenterY);
    vec2 outsideRectangle = max(abs(fromHoleCenter) - vec2(_ElongationX, _ElongationY), 0.);
    float distanceToHole = length(outsideRectangle) - _Radius;

    vec4 tint = color * _Color;
    vec4 surface = texture(_MainTex, uv) * vec4(tint.rgb * tint.a, tint.a);
    float rim = clamp(_RimWidth - distanceToHole, 0., 1.);
    surface.rgb = mix(surface.rgb, InkColor * surface.a, rim);
    result = surface * _Focus * smoothstep(0., max(_Thickness, .001), distanceToHole);
}
)";

}  // namespace

void AddEffectShaders() {
    const auto addMask = [](const char* name, std::string_view fragment) {
        Shader::Add(name, {.Vertex = std::string(MaskVertex), .Fragment = std::string(MaskFragmentStart).append(fragment)});
    };
    addMask("Comics/LinearMask", LinearMask);
    addMask("Comics/CircleMask", CircleMask);
    Shader::Add("Comic/Hole", {.Vertex = std::string(QuadVertexShader),
                               .Fragment = std::string(HoleFragment),
                               .Defaults = {{"_Color", White}, {"_MainTex_ST", Vec4(1, 1, 0, 0)}}});
}

}  // namespace Engine
