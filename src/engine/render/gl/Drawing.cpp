#include <algorithm>
#include <array>
#include <bit>
#include <cstring>
#include <deque>

#include "engine/core/Math.h"
#include "engine/render/Light.h"
#include "engine/render/Material.h"
#include "engine/render/Mesh.h"
#include "engine/render/Shader.h"
#include "engine/render/Texture.h"
#include "engine/render/gl/DeviceDrawing.h"
#include "engine/render/gl/DeviceTextures.h"
#include "engine/render/gl/Program.h"

namespace Engine {

namespace {

struct GlMesh {
    GLuint Array = 0, Vertices = 0, Indices = 0;
    GLenum IndexType = GL_UNSIGNED_SHORT;
    std::vector<std::pair<GLsizei, std::size_t>> Parts;  // number of indices and offset of the first in bytes
};
struct GlShape {
    GLuint Array = 0, Vertices = 0, Indices = 0;
    GLuint LayoutProgram = 0;      // name of the program for which the vertex inputs are set up
    bool FitsAllPrograms = false;  // all inputs have the same locations in every program
};

struct MeshVertex {
    Vec3 Position;
    std::uint32_t Normal, Outward;  // 10 bits for each axis
    Rgba8 Color;
    Vec2 Coordinates;
    std::array<std::uint16_t, 2> Face;
    std::uint8_t Bone, Slot, Unused[2];
};
static_assert(sizeof(MeshVertex) == 40);

struct CameraValues {  // must match the uniform block of this name in ShaderPreamble
    Mat4 ViewProjection;
    Vec3 Eye;
    float Stroke;
    Vec3 Right;
    float FogStart;
    Vec3 Up;
    float FogEnd;
    Vec3 Forward;
    float EyeDepth;
    Vec3 LightDirection;
    float ShadowStrength;
    Vec4 LightColor, Ambient, FogColor, Time;
    Vec2 Pixels, Corner;
    Mat4 ShadowView;
};
static_assert(sizeof(CameraValues) == 2 * 64 + 5 * 16 + 4 * 16 + 16);

struct Drawing {
    Gl::Table<GlMesh> Meshes;
    Gl::Table<GlShape> Shapes;
    std::deque<Gl::Program> Programs;
    GLuint CameraBuffer = 0;
    GLuint EmptyArray = 0;                                    // a vertex array without inputs, for full-screen triangles
    GLuint QuadArray = 0, QuadVertices = 0, QuadIndices = 0;  // all quads of the current camera
    int QuadIndexCount = 0;
    std::vector<QuadVertex> Corners;
    std::vector<Vec4> BoneRows;
    GLuint ShadowFramebuffer = 0, ShadowMap = 0;
    DrawCounts Counts;
};
Drawing state;

constexpr GLsizei ShadowMapSize = 1024;
constexpr float ShadowExtent = 7;  // half the size of the area with shadows, in world units

constexpr int MainPass = 0, OutlinePass = 1, ShadowPass = 2;  // the last two only in shaders with HasOutlineAndShadowPass
constexpr int SwitchBit = 29, PassBit = 26;                   // in Shader::Program::Variant; the lower bits are for keywords
constexpr std::size_t MaximumBoneCount = 64;
const int SourceFactor = Shader::Property("MySrcMode"), TargetFactor = Shader::Property("MyDstMode");

std::uint32_t PackDirection(Vec3 direction) {
    std::uint32_t packed = 0;
    for (int i = 0; i < 3; ++i) {
        const int value = static_cast<int>(std::lround(Math::Clamp(direction[i], -1.0f, 1.0f) * 511));
        packed |= (static_cast<std::uint32_t>(value) & 0x3FF) << (10 * i);
    }
    return packed;
}

void SetInput(GLuint input, GLint count, GLenum type, bool isFraction, GLsizei stride, std::size_t offset) {
    glEnableVertexAttribArray(input);
    glVertexAttribPointer(input, count, type, isFraction, stride, reinterpret_cast<const void*>(offset));
}

void Upload(GLenum target, const void* data, std::size_t size, GLenum use) {
    glBufferData(target, static_cast<GLsizeiptr>(size), data, use);
}

// These two convert blend factors from content. Colours are already multiplied with their alpha.
GLenum SourceFactorOf(int factor) {
    switch (factor) {
        case 0:
            return GL_ZERO;
        case 2:
            return GL_DST_COLOR;
        default:
            return GL_ONE;  // also for 5, which means source alpha
    }
}
GLenum TargetFactorOf(int factor) {
    switch (factor) {
        case 0:
            return GL_ZERO;
        case 1:
            return GL_ONE;
        case 2:
            return GL_DST_COLOR;
        case 3:
            return GL_SRC_COLOR;
        case 5:
            return GL_SRC_ALPHA;
        default:
            return GL_ONE_MINUS_SRC_ALPHA;
    }
}

void SetBlending(const Material& material) {
    const Shader& shader = *material.Shader();
    const auto factor = [&](int property, int defaultFactor) {
        if (const PropertyValues::Entry* entry = material.Values().Find(property)) return static_cast<int>(entry->Value.x);
        return shader.Declares(property) ? static_cast<int>(shader.Default(property).x) : defaultFactor;
    };
    glBlendFunc(SourceFactorOf(factor(SourceFactor, 5)), TargetFactorOf(factor(TargetFactor, 10)));
}

bool IsMirrored(const Mat4* toWorld) { return toWorld && glm::determinant(glm::mat3(*toWorld)) < 0; }

void CountDraw(GLsizei indexCount) {
    ++state.Counts.Draws;
    state.Counts.Triangles += indexCount / 3;
}

}  // namespace

// ---- Vertices and indices of meshes and shapes

class DeviceMeshes {
public:
    static const GlMesh& Use(const Mesh& mesh) {
        GlMesh* glMesh = state.Meshes.Find(mesh._deviceId);
        if (glMesh && !mesh._isChanged) return *glMesh;
        if (!glMesh) {
            GlMesh newMesh;
            glGenVertexArrays(1, &newMesh.Array);
            glGenBuffers(1, &newMesh.Vertices);
            glGenBuffers(1, &newMesh.Indices);
            mesh._deviceId = state.Meshes.Add(std::move(newMesh));
            glMesh = state.Meshes.Find(mesh._deviceId);
        }
        mesh._isChanged = false;
        Fill(*glMesh, mesh);
        return *glMesh;
    }
    static void Forget(const Mesh& mesh) {
        const std::uint32_t id = std::exchange(mesh._deviceId, 0);
        const GlMesh* glMesh = state.Meshes.Find(id);
        if (!glMesh) return;
        glDeleteVertexArrays(1, &glMesh->Array);
        glDeleteBuffers(1, &glMesh->Vertices);
        glDeleteBuffers(1, &glMesh->Indices);
        state.Meshes.Remove(id);
    }

private:
    static void Fill(GlMesh& glMesh, const Mesh& mesh) {
        std::vector<MeshVertex> vertices(mesh._positions.size());
        for (std::size_t i = 0; i < vertices.size(); ++i) {
            MeshVertex& vertex = vertices[i];
            const Vec3 normal = ItemOr(mesh._normals, i, Vec3(0, 0, -1));
            const Vec4 outward = ItemOr(mesh._tangents, i, Vec4(normal, 0));
            const Vec2 face = ItemOr(mesh._textureCoordinates[1], i, Vec2(0.5f));
            vertex.Position = mesh._positions[i];
            vertex.Normal = PackDirection(normal);
            vertex.Outward = PackDirection(outward);
            vertex.Color = ItemOr(mesh._colors, i, Rgba8(Color(1, 1, 1, 1)));
            vertex.Coordinates = ItemOr(mesh._textureCoordinates[0], i, Vec2(0));
            for (int axis = 0; axis < 2; ++axis)
                vertex.Face[static_cast<std::size_t>(axis)] = static_cast<std::uint16_t>(std::lround(Math::Clamp01(face[axis]) * 65535));
            vertex.Bone =
                static_cast<std::uint8_t>(Math::Clamp(ItemOr(mesh._boneIndices, i, 0), 0, static_cast<int>(MaximumBoneCount) - 1));
            vertex.Slot = static_cast<std::uint8_t>(Math::Clamp(outward.w, 0.0f, 4.0f));
        }
        const GLenum use = mesh._isDynamic ? GL_DYNAMIC_DRAW : GL_STATIC_DRAW;
        glBindVertexArray(glMesh.Array);
        glBindBuffer(GL_ARRAY_BUFFER, glMesh.Vertices);
        Upload(GL_ARRAY_BUFFER, vertices.data(), vertices.size() * sizeof(MeshVertex), use);
        constexpr GLsizei stride = sizeof(MeshVertex);
        SetInput(Gl::InputPosition, 3, GL_FLOAT, false, stride, offsetof(MeshVertex, Position));
        SetInput(Gl::InputNormal, 4, GL_INT_2_10_10_10_REV, true, stride, offsetof(MeshVertex, Normal));
        SetInput(Gl::InputOutward, 4, GL_INT_2_10_10_10_REV, true, stride, offsetof(MeshVertex, Outward));
        SetInput(Gl::InputColor, 4, GL_UNSIGNED_BYTE, true, stride, offsetof(MeshVertex, Color));
        SetInput(Gl::InputUV, 2, GL_FLOAT, false, stride, offsetof(MeshVertex, Coordinates));
        SetInput(Gl::InputFace, 2, GL_UNSIGNED_SHORT, true, stride, offsetof(MeshVertex, Face));
        SetInput(Gl::InputBone, 2, GL_UNSIGNED_BYTE, false, stride, offsetof(MeshVertex, Bone));

        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, glMesh.Indices);
        glMesh.Parts.clear();
        if (vertices.size() <= 65536) {
            glMesh.IndexType = GL_UNSIGNED_SHORT;
            FillIndices<std::uint16_t>(glMesh, mesh, use);
        } else {
            glMesh.IndexType = GL_UNSIGNED_INT;
            FillIndices<std::uint32_t>(glMesh, mesh, use);
        }
    }
    template <class Index> static void FillIndices(GlMesh& glMesh, const Mesh& mesh, GLenum use) {
        std::vector<Index> indices;
        for (const std::vector<int>& part : mesh._triangles) {
            glMesh.Parts.emplace_back(static_cast<GLsizei>(part.size()), indices.size() * sizeof(Index));
            for (const int index : part) indices.push_back(static_cast<Index>(index));
        }
        Upload(GL_ELEMENT_ARRAY_BUFFER, indices.data(), indices.size() * sizeof(Index), use);
    }
};

class DeviceShapes {
public:
    static void Use(const ShapeBuffer& shape, const Gl::Program& program) {
        GlShape* glShape = state.Shapes.Find(shape._deviceId);
        if (!glShape) {
            GlShape newShape;
            glGenVertexArrays(1, &newShape.Array);
            glGenBuffers(1, &newShape.Vertices);
            glGenBuffers(1, &newShape.Indices);
            shape._deviceId = state.Shapes.Add(newShape);
            glShape = state.Shapes.Find(shape._deviceId);
            shape._isChanged = true;
        }
        glBindVertexArray(glShape->Array);
        if (shape._isChanged) {
            glBindBuffer(GL_ARRAY_BUFFER, glShape->Vertices);
            Upload(GL_ARRAY_BUFFER, shape._vertices.data(), shape._vertices.size(), GL_DYNAMIC_DRAW);
            glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, glShape->Indices);
            Upload(GL_ELEMENT_ARRAY_BUFFER, shape._indices.data(), shape._indices.size() * 2, GL_DYNAMIC_DRAW);
            glShape->LayoutProgram = 0;
            glShape->FitsAllPrograms = false;
            shape._isChanged = false;
        }
        if (!glShape->FitsAllPrograms && glShape->LayoutProgram != program.Name()) SetLayout(*glShape, shape, program);
    }
    static void Forget(const ShapeBuffer& shape) {
        const std::uint32_t id = std::exchange(shape._deviceId, 0);
        const GlShape* glShape = state.Shapes.Find(id);
        if (!glShape) return;
        glDeleteVertexArrays(1, &glShape->Array);
        glDeleteBuffers(1, &glShape->Vertices);
        glDeleteBuffers(1, &glShape->Indices);
        state.Shapes.Remove(id);
    }

private:
    static void SetLayout(GlShape& glShape, const ShapeBuffer& shape, const Gl::Program& program) {
        constexpr GLuint inputCount = 16;
        for (GLuint input = 0; input < inputCount; ++input) glDisableVertexAttribArray(input);
        std::size_t stride = 0, offset = 0;
        for (const ShapeBuffer::Field& field : shape._layout) stride += static_cast<std::size_t>(field.Count) * (field.IsByte ? 1 : 4);
        glBindBuffer(GL_ARRAY_BUFFER, glShape.Vertices);
        glShape.FitsAllPrograms = true;
        for (const ShapeBuffer::Field& field : shape._layout) {
            const GLint commonInput = Gl::Program::CommonInputOf(field.Property);
            const GLint input = commonInput >= 0 ? commonInput : program.InputOf(field.Property);
            glShape.FitsAllPrograms &= commonInput >= 0;
            if (input >= 0)
                SetInput(static_cast<GLuint>(input), field.Count, field.IsByte ? GL_UNSIGNED_BYTE : GL_FLOAT, field.IsByte,
                         static_cast<GLsizei>(stride), offset);
            offset += static_cast<std::size_t>(field.Count) * (field.IsByte ? 1 : 4);
        }
        glShape.LayoutProgram = program.Name();
    }
};

void DeviceDrawing::FreeBuffers(const Mesh& mesh) { DeviceMeshes::Forget(mesh); }
void DeviceDrawing::FreeBuffers(const ShapeBuffer& shape) { DeviceShapes::Forget(shape); }

// ---- Programs

Gl::Program& DeviceDrawing::ProgramFor(const Shader& shader, std::uint32_t keywordBits, int pass, std::uint32_t switches) {
    if (shader._deviceGeneration != Gl::DeviceGeneration()) {
        shader._deviceGeneration = Gl::DeviceGeneration();
        shader._programs.clear();
    }
    const std::uint32_t variant = keywordBits | static_cast<std::uint32_t>(pass) << PassBit | switches << SwitchBit;
    for (const Shader::Program& program : shader._programs)
        if (program.Variant == variant) return state.Programs[static_cast<std::size_t>(program.Index)];
    shader._programs.push_back({variant, static_cast<int>(state.Programs.size())});
    return state.Programs.emplace_back(shader, keywordBits, pass, switches);
}

void DeviceDrawing::WarmUp(const Shader& shader, std::uint32_t keywordBits) {
    if (!Gl::DeviceGeneration()) return;
    ProgramFor(shader, keywordBits, MainPass);
    if (!shader.Source().IsOpaque) return;
    ProgramFor(shader, keywordBits, MainPass, Gl::Skinned);
    if (!shader.Source().HasOutlineAndShadowPass) return;
    for (const std::uint32_t skinned : {0u, Gl::Skinned}) {
        ProgramFor(shader, keywordBits, MainPass, skinned | Gl::Effects);
        ProgramFor(shader, keywordBits, OutlinePass, skinned);
        if (CurrentRenderSettings().Shadows == ShadowQuality::Disable) continue;
        ProgramFor(shader, keywordBits, MainPass, skinned | Gl::Shadows);
        ProgramFor(shader, keywordBits, MainPass, skinned | Gl::Shadows | Gl::Effects);
        ProgramFor(shader, keywordBits, ShadowPass, skinned);
    }
}

// ---- Drawing

namespace {

// Moves in whole pixels of the shadow map, so that the edges of shadows do not flicker while the camera moves.
Mat4 ShadowViewOf(const CameraSettings& picture) {
    const Vec3 forward = -picture.LightDirection;
    const Vec3 reference = std::abs(forward.y) > 0.99f ? Vec3(0, 0, 1) : Vec3(0, 1, 0);
    const Vec3 right = glm::normalize(glm::cross(reference, forward)), up = glm::cross(forward, right);
    constexpr float pixel = 2 * ShadowExtent / ShadowMapSize, depth = 20;
    const auto row = [&](Vec3 axis, float extent) {
        const float center = std::round(glm::dot(axis, picture.ShadowCenter) / pixel) * pixel;
        return Vec4(axis, -center) / extent;
    };
    return glm::transpose(Mat4(row(right, ShadowExtent), row(up, ShadowExtent), row(forward, depth), Vec4(0, 0, 0, 1)));
}

void UploadCamera(const CameraSettings& picture, const ViewPoint& view) {
    CameraValues values{};
    values.ViewProjection = view.ViewProjection;
    values.Eye = view.Eye;
    values.Stroke = std::max(picture.Viewport.height / 1280, 0.6f);
    values.Right = view.Right;
    values.Up = view.Up;
    values.Forward = view.Forward;
    values.EyeDepth = glm::dot(view.Forward, view.Eye);
    values.FogStart = picture.FogStart;
    values.FogEnd = picture.FogEnd;
    values.LightDirection = picture.LightDirection;
    values.LightColor = picture.LightColor;
    values.Ambient = picture.Ambient;
    values.FogColor = picture.FogColor;
    values.Time = {0, picture.Time, 0, 0};
    values.Pixels = picture.Viewport.Size();
    values.Corner = picture.Viewport.Min();
    values.ShadowStrength = picture.ShadowStrength;
    values.ShadowView = picture.ShadowStrength > 0 ? ShadowViewOf(picture) : Mat4(1);
    if (!state.CameraBuffer) glGenBuffers(1, &state.CameraBuffer);
    glBindBuffer(GL_UNIFORM_BUFFER, state.CameraBuffer);
    Upload(GL_UNIFORM_BUFFER, &values, sizeof values, GL_STREAM_DRAW);
    glBindBufferBase(GL_UNIFORM_BUFFER, 0, state.CameraBuffer);
}

void SetScissor(const Rect& pixels) {
    const auto rounded = [](float value) { return static_cast<GLint>(std::lround(value)); };
    glScissor(rounded(pixels.x), rounded(pixels.y), rounded(pixels.width), rounded(pixels.height));
}

// Only opaque meshes need anti-aliasing: the edges of sprites and canvases are soft by themselves.
enum class AntiAliasing { None, SoftEdges, Multisampling };
AntiAliasing AntiAliasingFor(const CameraSettings& picture, const DrawList& list) {
    if (list.Opaque().empty()) return AntiAliasing::None;
    const bool replacesScreen = !picture.Target && picture.ClearsColor && picture.CoversTarget;
    return replacesScreen ? AntiAliasing::SoftEdges : AntiAliasing::Multisampling;
}

void BindFramebuffer(const CameraSettings& picture, AntiAliasing antiAliasing) {
    if (antiAliasing == AntiAliasing::None) return DeviceTextures::BindSingleSampled(picture.Target);
    if (antiAliasing == AntiAliasing::Multisampling)
        return DeviceTextures::BindMultisampled(picture.Target, !picture.ClearsColor || !picture.CoversTarget);
    Gl::BeginScreenAntiAliasing(static_cast<GLsizei>(picture.Viewport.width), static_cast<GLsizei>(picture.Viewport.height));
}

void BeginDrawing(const CameraSettings& picture, AntiAliasing antiAliasing) {
    BindFramebuffer(picture, antiAliasing);
    const Rect& pixels = picture.Viewport;
    glViewport(static_cast<GLint>(pixels.x), static_cast<GLint>(pixels.y), static_cast<GLsizei>(pixels.width),
               static_cast<GLsizei>(pixels.height));
    glEnable(GL_SCISSOR_TEST);
    SetScissor(pixels);
    glDepthMask(GL_TRUE);
    const Color background = picture.Background;
    glClearColor(background.r * background.a, background.g * background.a, background.b * background.a, background.a);
    const GLbitfield colorBit = picture.ClearsColor ? GL_COLOR_BUFFER_BIT : 0;
    if (antiAliasing == AntiAliasing::None) {  // there are no opaque meshes, and nothing else writes depth
        if (colorBit) glClear(colorBit);
        return glDisable(GL_DEPTH_TEST);
    }
    glClear(GL_DEPTH_BUFFER_BIT | colorBit);
    glEnable(GL_DEPTH_TEST);
    glDepthFunc(GL_LEQUAL);
}

void SendBones(Gl::Program& program, std::span<const Mat4> bones) {
    state.BoneRows.clear();
    for (const Mat4& bone : bones.first(std::min(bones.size(), MaximumBoneCount)))
        for (int row = 0; row < 3; ++row) state.BoneRows.emplace_back(bone[0][row], bone[1][row], bone[2][row], bone[3][row]);
    program.SetBones(state.BoneRows);
}

void UseProgram(Gl::Program& program) {
    if (program.ReadsBackdrop()) Gl::CopyBackdrop();
    program.Use();
}

bool HasEffects(const DrawList::Entry& entry) {
    const Shader& shader = *entry.Material->Shader();
    return shader.HasEffects(entry.Material->Values()) || (entry.PropertyOverrides && shader.HasEffects(entry.PropertyOverrides->Values()));
}

enum class Culling { Off, On };

void DrawMesh(const DrawList& list, const DrawList::Entry& entry, int pass, Culling culling, std::uint32_t switches = 0) {
    const GlMesh& mesh = DeviceMeshes::Use(*entry.Mesh);
    if (static_cast<std::size_t>(entry.First) >= mesh.Parts.size()) return;
    const auto [count, offset] = mesh.Parts[static_cast<std::size_t>(entry.First)];
    if (!entry.BoneMatrices.empty()) switches |= Gl::Skinned;
    if (pass == MainPass && HasEffects(entry)) switches |= Gl::Effects;
    Gl::Program& program = DeviceDrawing::ProgramFor(*entry.Material->Shader(), entry.Material->KeywordBits(), pass, switches);
    UseProgram(program);
    program.SetLocalToWorld(list.LocalToWorldOf(entry));
    program.SetValues(*entry.Material, entry.PropertyOverrides, entry.MainTexture);
    if (!entry.BoneMatrices.empty()) SendBones(program, entry.BoneMatrices);
    if (culling == Culling::On) {
        const Mat4* toWorld = entry.BoneMatrices.empty() ? list.LocalToWorldOf(entry) : entry.BoneMatrices.data();
        glFrontFace(IsMirrored(toWorld) ? GL_CCW : GL_CW);
    }
    glBindVertexArray(mesh.Array);
    glDrawElements(GL_TRIANGLES, count, mesh.IndexType, reinterpret_cast<const void*>(offset));
    CountDraw(count);
}

void CreateShadowMap() {
    glGenTextures(1, &state.ShadowMap);
    Gl::BindTexture(Gl::ShadowUnit, state.ShadowMap);
    glActiveTexture(GL_TEXTURE0 + Gl::ShadowUnit);
    glTexStorage2D(GL_TEXTURE_2D, 1, GL_DEPTH_COMPONENT16, ShadowMapSize, ShadowMapSize);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
    glGenFramebuffers(1, &state.ShadowFramebuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, state.ShadowFramebuffer);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, state.ShadowMap, 0);
}

void DrawShadows(const DrawList& list) {
    if (!state.ShadowMap) CreateShadowMap();
    glBindFramebuffer(GL_FRAMEBUFFER, state.ShadowFramebuffer);
    glViewport(0, 0, ShadowMapSize, ShadowMapSize);
    glDisable(GL_SCISSOR_TEST);
    glDisable(GL_BLEND);
    glDisable(GL_CULL_FACE);
    glEnable(GL_DEPTH_TEST);
    glDepthFunc(GL_LEQUAL);
    glDepthMask(GL_TRUE);
    glClear(GL_DEPTH_BUFFER_BIT);
    for (const std::uint64_t key : list.Opaque()) {
        const DrawList::Entry& entry = list.At(key);
        if (entry.CastsShadows && entry.Material->Shader()->Source().HasOutlineAndShadowPass)
            DrawMesh(list, entry, ShadowPass, Culling::Off);
    }
    Gl::BindTexture(Gl::ShadowUnit, state.ShadowMap);
}

void DrawOpaque(const DrawList& list, bool hasShadows) {
    glDisable(GL_BLEND);
    glEnable(GL_CULL_FACE);
    glCullFace(GL_BACK);
    for (const std::uint64_t key : list.Opaque()) {
        const DrawList::Entry& entry = list.At(key);
        if (entry.GeometryKind == DrawList::Entry::Kind::Mesh) DrawMesh(list, entry, MainPass, Culling::On, hasShadows ? Gl::Shadows : 0);
    }
    glCullFace(GL_FRONT);
    for (const std::uint64_t key : list.Opaque()) {
        const DrawList::Entry& entry = list.At(key);
        if (entry.GeometryKind == DrawList::Entry::Kind::Mesh && entry.Material->Shader()->DrawsOutline())
            DrawMesh(list, entry, OutlinePass, Culling::On);
    }
    glDisable(GL_CULL_FACE);
}

void DrawFullScreen(const Material& material, int pass, const Texture* picture) {
    Gl::Program& program = DeviceDrawing::ProgramFor(*material.Shader(), material.KeywordBits(), pass);
    program.Use();
    program.SetValues(material, nullptr, picture);
    if (!state.EmptyArray) glGenVertexArrays(1, &state.EmptyArray);
    glBindVertexArray(state.EmptyArray);
    glDrawArrays(GL_TRIANGLES, 0, 3);
    CountDraw(3);
}

// Uploads all quads in the order in which they are drawn, so that consecutive ones with the same material can be drawn in one call.
void UploadQuads(const DrawList& list) {
    state.Corners.clear();
    for (const std::uint64_t key : list.Blended()) {
        const DrawList::Entry& entry = list.At(key);
        if (entry.GeometryKind != DrawList::Entry::Kind::Quads) continue;
        const auto corners = list.Corners().subspan(static_cast<std::size_t>(entry.First) * 4, static_cast<std::size_t>(entry.Count) * 4);
        state.Corners.insert(state.Corners.end(), corners.begin(), corners.end());
    }
    if (state.Corners.empty()) return;

    if (!state.QuadArray) {
        glGenVertexArrays(1, &state.QuadArray);
        glGenBuffers(1, &state.QuadVertices);
        glGenBuffers(1, &state.QuadIndices);
        glBindVertexArray(state.QuadArray);
        glBindBuffer(GL_ARRAY_BUFFER, state.QuadVertices);
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, state.QuadIndices);
        SetInput(Gl::InputPosition, 3, GL_FLOAT, false, sizeof(QuadVertex), offsetof(QuadVertex, Position));
        SetInput(Gl::InputColor, 4, GL_UNSIGNED_BYTE, true, sizeof(QuadVertex), offsetof(QuadVertex, Color));
        SetInput(Gl::InputUV, 2, GL_FLOAT, false, sizeof(QuadVertex), offsetof(QuadVertex, UV));
    }
    glBindVertexArray(state.QuadArray);
    const int quads = static_cast<int>(state.Corners.size() / 4);
    if (quads > state.QuadIndexCount) {
        state.QuadIndexCount = static_cast<int>(std::bit_ceil(static_cast<unsigned>(std::max(quads, 1024))));
        std::vector<std::uint32_t> indices;
        for (std::uint32_t corner = 0; corner < static_cast<std::uint32_t>(state.QuadIndexCount) * 4; corner += 4)
            indices.insert(indices.end(), {corner, corner + 1, corner + 2, corner, corner + 2, corner + 3});
        Upload(GL_ELEMENT_ARRAY_BUFFER, indices.data(), indices.size() * 4, GL_STATIC_DRAW);
    }
    glBindBuffer(GL_ARRAY_BUFFER, state.QuadVertices);
    Upload(GL_ARRAY_BUFFER, state.Corners.data(), state.Corners.size() * sizeof(QuadVertex), GL_STREAM_DRAW);
}

bool CanShareCall(const DrawList::Entry& quads, const DrawList::Entry& next) {
    if (next.GeometryKind != DrawList::Entry::Kind::Quads || next.Material != quads.Material || next.MainTexture != quads.MainTexture)
        return false;
    const bool haveOwnValues = quads.PropertyOverrides || next.PropertyOverrides;
    const bool haveOwnFrame = quads.ExtraValuesIndex >= 0 || next.ExtraValuesIndex >= 0;
    return !haveOwnValues && !haveOwnFrame;
}

void DrawQuads(const DrawList& list, const DrawList::Entry& entry, int first, int count) {
    Gl::Program& program = DeviceDrawing::ProgramFor(*entry.Material->Shader(), entry.Material->KeywordBits(), MainPass);
    UseProgram(program);
    program.SetLocalToWorld(list.LocalToWorldOf(entry));
    if (const DrawList::ExtraValues* frame = list.ExtraValuesOf(entry)) program.SetLocalBounds(frame->LocalBounds);
    program.SetValues(*entry.Material, entry.PropertyOverrides, entry.MainTexture);
    glBindVertexArray(state.QuadArray);
    glDrawElements(GL_TRIANGLES, count * 6, GL_UNSIGNED_INT, reinterpret_cast<const void*>(std::size_t(first) * 24));
    CountDraw(count * 6);
}

void DrawShape(const DrawList& list, const DrawList::Entry& entry) {
    Gl::Program& program = DeviceDrawing::ProgramFor(*entry.Material->Shader(), entry.Material->KeywordBits(), MainPass);
    UseProgram(program);
    program.SetLocalToWorld(list.LocalToWorldOf(entry));
    program.SetValues(*entry.Material, entry.PropertyOverrides, entry.MainTexture);
    DeviceShapes::Use(*entry.Shape, program);
    glDrawElements(GL_TRIANGLES, entry.Count, GL_UNSIGNED_SHORT, reinterpret_cast<const void*>(std::size_t(entry.First) * 2));
    CountDraw(entry.Count);
}

void DrawBlended(const CameraSettings& picture, const DrawList& list) {
    UploadQuads(list);
    glDepthMask(GL_FALSE);
    glEnable(GL_BLEND);
    const std::span<const std::uint64_t> keys = list.Blended();
    int firstQuad = 0;
    for (std::size_t i = 0; i < keys.size(); ++i) {
        const DrawList::Entry& entry = list.At(keys[i]);
        SetBlending(*entry.Material);
        const DrawList::ExtraValues* frame = list.ExtraValuesOf(entry);
        if (frame && frame->HasClip) SetScissor(frame->Clip);
        if (entry.GeometryKind == DrawList::Entry::Kind::Quads) {
            int count = entry.Count;
            while (i + 1 < keys.size() && CanShareCall(entry, list.At(keys[i + 1]))) {
                ++i;
                count += list.At(keys[i]).Count;
            }
            DrawQuads(list, entry, firstQuad, count);
            firstQuad += count;
        } else if (entry.GeometryKind == DrawList::Entry::Kind::Mesh) {
            DrawMesh(list, entry, MainPass, Culling::Off);
        } else {
            DrawShape(list, entry);
        }
        if (frame && frame->HasClip) SetScissor(picture.Viewport);
    }
    glDisable(GL_BLEND);
}

}  // namespace

DrawCounts DeviceDrawing::Draw(const CameraSettings& picture, const DrawList& list) {
    if (!Gl::DeviceGeneration()) return {};
    state.Counts = {};
    UploadCamera(picture, list.View());
    if (picture.ShadowStrength > 0) DrawShadows(list);
    const AntiAliasing antiAliasing = AntiAliasingFor(picture, list);
    BeginDrawing(picture, antiAliasing);
    DrawOpaque(list, picture.ShadowStrength > 0);
    if (picture.Sky && picture.Sky->Shader()) DrawFullScreen(*picture.Sky, MainPass, nullptr);
    DrawBlended(picture, list);
    glDepthMask(GL_TRUE);
    glDisable(GL_SCISSOR_TEST);
    if (antiAliasing == AntiAliasing::SoftEdges) Gl::FinishScreenAntiAliasing();
    if (antiAliasing == AntiAliasing::Multisampling) DeviceTextures::ResolveMultisampled(picture.Target);
    return state.Counts;
}

void DeviceDrawing::Copy(const Texture* source, const RenderTexture* target, const Material& material, int pass, Vec2 size) {
    if (!Gl::DeviceGeneration() || !material.Shader()) return;
    if (source) DeviceTextures::UploadIfChanged(*source);
    DeviceTextures::BindSingleSampled(target);
    glViewport(0, 0, static_cast<GLsizei>(size.x), static_cast<GLsizei>(size.y));
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_BLEND);
    UploadCamera({.Viewport = {0, 0, size.x, size.y}}, {});
    DrawFullScreen(material, pass, source);
}

static void FillFramebuffer(const Material& material, const Texture* picture) {
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_BLEND);
    glDisable(GL_SCISSOR_TEST);
    DrawFullScreen(material, MainPass, picture);
}
void Gl::FillWithTexture(const Texture& texture) { FillFramebuffer(*ScreenCopyMaterial(), &texture); }
void Gl::FillWithMaterial(const Material& material) { FillFramebuffer(material, nullptr); }

void Gl::FreeDrawingObjects() { state = {}; }

}  // namespace Engine
