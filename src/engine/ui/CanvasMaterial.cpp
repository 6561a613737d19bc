#include "engine/ui/CanvasMaterial.h"

#include "engine/core/ProcessState.h"
#include "engine/render/Material.h"
#include "engine/render/Shader.h"
#include "engine/render/Texture.h"

namespace Engine {
namespace {

const std::string Vertex = R"(
in vec3 Position; in vec2 Coordinates; in vec4 Color; in vec4 Outline; in vec4 Kind;
out vec2 at; out vec4 face; out vec4 edge; out vec3 kind;
void main() {
    at = Coordinates;
    face = Color;
    edge = Outline;
    kind = Kind.xyz;
    gl_Position = ViewProjection * Place * vec4(Position, 1.0);
})";

// Draws textures, plain colours and glyphs. Both textures are sampled for every pixel: in a branch that neighbouring pixels do not take,
// the derivatives that select the mipmap would be undefined.
const ShaderSource Source{
    .Vertex = Vertex,
    .Fragment = "const float reach = " + std::to_string(GlyphReach) + ".0, page = " + std::to_string(GlyphPageSize) + ".0;" + R"(
uniform sampler2D _MainTex; uniform sampler2D _Glyphs;
in vec2 at; in vec4 face; in vec4 edge; in vec3 kind;
out vec4 result;
vec4 premultiplied(vec4 color) { return vec4(color.rgb * color.a, color.a); }
void main() {
    vec4 sprite = mix(texture(_MainTex, at), vec4(1.0), kind.y) * premultiplied(face);
    vec2 texel = at * page;
    float pixel = max(length(vec2(length(dFdx(texel)), length(dFdy(texel)))) * 0.35 / reach, 0.0001);  // half a reach is 0.5
    float distance = texture(_Glyphs, texel / vec2(textureSize(_Glyphs, 0))).r - 128.0 / 255.0;
    float width = min(kind.z * 0.5, 0.498 - pixel * 0.5);  // its soft edge ends where the distances do
    float below = kind.z > 0.0 && face.a == 0.0 ? 1.0 : 0.0;  // an outline alone reaches below the face that is drawn over it
    float inFace = clamp(distance / pixel + 0.5 - below, 0.0, 1.0);
    float inEdge = clamp((distance + width) / pixel + 0.5, 0.0, 1.0) * step(0.001, kind.z);
    vec4 glyph = mix(premultiplied(edge) * inEdge, premultiplied(face), inFace);
    result = mix(sprite, glyph, kind.x);
})"};

const std::string PlainVertex = R"(
in vec3 Position; in vec2 Coordinates; in vec4 Color;
out vec2 at; out vec4 face;
void main() {
    at = Coordinates;
    face = vec4(Color.rgb * Color.a, Color.a);
    gl_Position = ViewProjection * Place * vec4(Position, 1.0);
})";
const ShaderSource PictureSource{.Vertex = PlainVertex, .Fragment = R"(
uniform sampler2D _MainTex;
in vec2 at; in vec4 face;
out vec4 result;
void main() { result = texture(_MainTex, at) * face; })"};
const ShaderSource BlockSource{.Vertex = PlainVertex, .Fragment = R"(
in vec4 face;
out vec4 result;
void main() { result = face; })"};

struct UiMaterials {
    Held<Material> Default, Picture, Block;
    Held<PixelTexture> White;
    void (*Refresh)() = nullptr;
};
UiMaterials& Shared() {
    static constinit ProcessState<UiMaterials> materials;
    return *materials;
}

Ref<Material> GetOrMake(Held<Material>& material, const char* name, const ShaderSource& source) {
    if (!material) material = Material::Make(Shader::Add(name, source));
    return material;
}

}  // namespace

Ref<Material> DefaultUiMaterial() { return GetOrMake(Shared().Default, "UI/Default", Source); }
Ref<Material> PictureUiMaterial() { return GetOrMake(Shared().Picture, "UI/Picture", PictureSource); }
Ref<Material> BlockUiMaterial() { return GetOrMake(Shared().Block, "UI/Block", BlockSource); }

Ref<Texture> WhiteTexture() {
    UiMaterials& materials = Shared();
    if (!materials.White) {
        materials.White = PixelTexture::Make(1, 1);
        const Color white(1, 1, 1);
        materials.White->SetPixels({&white, 1});
        materials.White->Apply();
    }
    return materials.White;
}

void SetGlyphPage(Ref<Texture> page, void (*refresh)()) {
    DefaultUiMaterial()->Set(Shader::Property("_Glyphs"), page);
    Shared().Refresh = refresh;
}

void RefreshGlyphPage() {
    if (void (*refresh)() = Shared().Refresh) refresh();
}

}  // namespace Engine
