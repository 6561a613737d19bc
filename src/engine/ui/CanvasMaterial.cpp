#include "engine/ui/CanvasMaterial.h"

#include "engine/core/ProcessState.h"
#include "engine/render/Material.h"
#include "engine/render/Shader.h"
#include "engine/render/Texture.h"

namespace Engine {
namespace {

const std::string Vertex = R"(
in vec3 Position; in vec2 Coordinates; in vec4 Color; in vec4 Outline; in vec4 Kind;
out vec2 uv; out vec4 faceColor; out vec4 outlineColor; out vec3 kind;
void main() {
    uv = Coordinates;
    faceColor = Color;
    outlineColor = Outline;
    kind = Kind.xyz;
    gl_Position = ViewProjection * Place * vec4(Position, 1.0);
})";

// Draws textures, plain colours and glyphs. Both textures are sampled for every pixel: in a branch that neighbouring pixels do not take,
// the derivatives that select the mipmap would be undefined.
const ShaderSource Source{.Vertex = Vertex,
                          .Fragment = "const float reach = " + std::to_string(GlyphDistanceRange) +
                                      ".0, pageSize = " + std::to_string(GlyphAtlasSize) + ".0;" + R"(
uniform sampler2D _MainTex; uniform sampler2D _Glyphs;
in vec2 uv; in vec4 faceColor; in vec4 outlineColor; in vec3 kind;
out vec4 result;
vec4 premultiplied(vec4 color) { return vec4(color.rgb * color.a, color.a); }
void main() {
    float isGlyph = kind.x, isBlock = kind.y, outlineWidth = kind.z;
    vec4 sprite = mix(texture(_MainTex, uv), vec4(1.0), isBlock) * premultiplied(faceColor);

    vec2 texel = uv * pageSize;
    // The change of the signed distance over one screen pixel.
    float pixel = max(length(vec2(length(dFdx(texel)), length(dFdy(texel)))) * 0.35 / reach, 0.0001);
    float distance = texture(_Glyphs, texel / vec2(textureSize(_Glyphs, 0))).r - 128.0 / 255.0;  // 0 at the glyph's edge, more inside
    float width = min(outlineWidth * 0.5, 0.498 - pixel * 0.5);  // leaves half a pixel of the distances to the soft edge
    float overlap = outlineWidth > 0.0 && faceColor.a == 0.0 ? 1.0 : 0.0;  // an outline drawn alone extends a pixel under the later face
    float faceCoverage = clamp(distance / pixel + 0.5 - overlap, 0.0, 1.0);
    float outlineCoverage = clamp((distance + width) / pixel + 0.5, 0.0, 1.0) * step(0.001, outlineWidth);
    vec4 glyph = mix(premultiplied(outlineColor) * outlineCoverage, premultiplied(faceColor), faceCoverage);
    result = mix(sprite, glyph, isGlyph);
})"};

const std::string PlainVertex = R"(
in vec3 Position; in vec2 Coordinates; in vec4 Color;
out vec2 uv; out vec4 premultipliedColor;
void main() {
    uv = Coordinates;
    premultipliedColor = vec4(Color.rgb * Color.a, Color.a);
    gl_Position = ViewProjection * Place * vec4(Position, 1.0);
})";
const ShaderSource PictureSource{.Vertex = PlainVertex, .Fragment = R"(
uniform sampler2D _MainTex;
in vec2 uv; in vec4 premultipliedColor;
out vec4 result;
void main() { result = texture(_MainTex, uv) * premultipliedColor; })"};
const ShaderSource BlockSource{.Vertex = PlainVertex, .Fragment = R"(
in vec4 premultipliedColor;
out vec4 result;
void main() { result = premultipliedColor; })"};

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
Ref<Material> TextureUiMaterial() { return GetOrMake(Shared().Picture, "UI/Picture", PictureSource); }
Ref<Material> SolidColorUiMaterial() { return GetOrMake(Shared().Block, "UI/Block", BlockSource); }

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

void SetGlyphAtlas(Ref<Texture> page, void (*refresh)()) {
    DefaultUiMaterial()->Set(Shader::Property("_Glyphs"), page);
    Shared().Refresh = refresh;
}

void UpdateGlyphAtlas() {
    if (void (*refresh)() = Shared().Refresh) refresh();
}

}  // namespace Engine
