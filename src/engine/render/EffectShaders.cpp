#include "engine/render/EffectShaders.h"

#include <string>

#include "engine/render/BuiltInShaders.h"
#include "engine/render/Shader.h"

namespace Engine {
namespace {

constexpr Vec4 White{1, 1, 1, 1};

// ---- Masks

// A sprite that is transparent where the mask is open. "spritePosition" is the position along the sprite's own axes, in world units.
constexpr std::string_view MaskVertex = R"(
in vec3 Position;
in vec4 Color;
in vec2 Coordinates;
out vec4 color;
out vec2 uv, spritePosition;
void main() {
    color = Color;
    uv = Coordinates;
    spritePosition = Position.xy * vec2(length(Place[0].xyz), length(Place[1].xyz));
    gl_Position = ViewProjection * Place * vec4(Position, 1.);
}
)";
constexpr std::string_view MaskFragment = R"(
in vec4 color;
in vec2 uv, spritePosition;
out vec4 result;
uniform sampler2D _MainTex;
uniform float _Smoothness;

// "depth" is the distance from the border of the opening, positive inside. The edge is centred on the border and at least a pixel wide.
float EdgeWidth(float depth) { return max(_Smoothness, max(fwidth(depth), 1e-5)); }
void DrawClosedPart(float depth, float edge) {
    float closed = clamp(.5 - depth / edge, 0., 1.);
    result = texture(_MainTex, uv) * vec4(color.rgb * color.a, color.a) * closed;
}
)";
constexpr std::string_view LinearMask = R"(
uniform float _Direction, _Offset;
void main() {
    float depth = _Offset - dot(spritePosition, vec2(cos(radians(_Direction)), sin(radians(_Direction))));
    DrawClosedPart(depth, EdgeWidth(depth));
}
)";
constexpr std::string_view CircleMask = R"(
uniform vec4 _Center;
uniform float _Radius;
uniform vec4 Extent;
void main() {
    vec2 center = (Extent.xy + Extent.zw * _Center.xy) * vec2(length(Place[0].xyz), length(Place[1].xyz));
    float depth = _Radius - distance(spritePosition, center), edge = EdgeWidth(depth);
    DrawClosedPart(depth - max(edge * .5 - _Radius, 0.), edge);  // at radius 0 not even the center is open
}
)";

// Darkens the whole view except for a rounded hole. All values are in pixels; the position is relative to the center of the view.
constexpr std::string_view HoleFragment = R"(
in vec4 color;
in vec2 uv;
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

}  // namespace

void AddEffectShaders() {
    const auto addMask = [](const char* name, std::string_view fragment) {
        Shader::Add(name, {.Vertex = std::string(MaskVertex), .Fragment = std::string(MaskFragment).append(fragment)});
    };
    addMask("Comics/LinearMask", LinearMask);
    addMask("Comics/CircleMask", CircleMask);
    Shader::Add("Comic/Hole", {.Vertex = std::string(QuadVertexShader),
                               .Fragment = std::string(HoleFragment),
                               .Defaults = {{"_Color", White}, {"_MainTex_ST", Vec4(1, 1, 0, 0)}}});
}

}  // namespace Engine
