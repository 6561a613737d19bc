#include <algorithm>
#include <array>
#include <bit>
#include <cstring>
#include <deque>
#include <span>

#include "engine/core/Math.h"
#include "engine/platform/Device.h"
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

struct GlBuffers {
    GLuint VertexArray = 0, VertexBuffer = 0, IndexBuffer = 0;
};
struct GlMesh : GlBuffers {
    struct IndexRange {
        GLsizei Count;
        std::size_t Offset;  // position of the first index in IndexBuffer, in bytes
    };
    struct Part {
        IndexRange Surface, Outline;
    };
    GLenum IndexType = GL_UNSIGNED_SHORT;
    std::vector<Part> Parts;
};
struct GlShape : GlBuffers {
    GLuint LayoutProgramId = 0;    // id of the program for which the vertex inputs are set up
    bool FitsAllPrograms = false;  // whether all inputs have the same locations in every program
};

struct MeshVertex {
    Vec3 Position;
    std::uint32_t Normal, OutlineOffset;  // 10 bits for each axis
    Rgba8 Color;
    Vec2 UV;
    std::array<std::uint16_t, 2> FaceUV;
    std::uint8_t BoneIndex, TintIndex, NextBoneWeight, OutlineRaise;
};
static_assert(sizeof(MeshVertex) == 40);

struct CameraValues {  // must match the uniform block of this name in ShaderPreamble
    Mat4 ViewProjection;
    Vec3 CameraPosition;
    float PixelScale;
    Vec3 CameraRight;
    float FogStart;
    Vec3 CameraUp;
    float FogEnd;
    Vec3 CameraForward;
    float CameraDepth;
    Vec3 LightDirection;
    float ShadowStrength;
    Vec4 LightColor, Ambient, FogColor, FocusFog, Time;
    Vec2 ViewportSize, ViewportOrigin;
    Mat4 WorldToShadowMap;
};
static_assert(sizeof(CameraValues) == 2 * 64 + 5 * 16 + 5 * 16 + 16);

struct DrawingState {
    Gl::Table<GlMesh> Meshes;
    Gl::Table<GlShape> Shapes;
    std::deque<Gl::Program> Programs;
    GLuint CameraBuffer = 0;
    GLuint EmptyVertexArray = 0;  // has no inputs; for full-screen triangles
    GLuint ShadowFramebuffer = 0, ShadowMap = 0;

    // Buffers for the blended quads, which are filled again for each camera.
    GlBuffers QuadBuffers;
    int QuadCapacity = 0;  // number of quads for which there are indices
    std::vector<QuadVertex> QuadVertices;

    std::vector<Vec4> BoneRows;
    bool IsMarkingFigures = false;  // whether meshes write to the stencil buffer
    DrawCounts Counts;
};
DrawingState globalState;

constexpr GLsizei ShadowMapSize = 1024;
constexpr float ShadowExtent = 7;  // half the size of the area with shadows, in world units

constexpr int MainPass = 0, OutlinePass = 1, ShadowPass = 2;  // the last two exist in shaders with HasOutlineAndShadowPass
constexpr std::size_t MaximumBoneCount = 64;
constexpr int VerticesPerQuad = DrawList::VerticesPerQuad, IndicesPerQuad = 6;
const int SourceFactorProperty = Shader::Property("MySrcMode"), DestinationFactorProperty = Shader::Property("MyDstMode");

std::uint32_t PackDirection(Vec3 direction) {
    constexpr int bitsPerAxis = 10, maximum = 511, mask = 0x3FF;
    std::uint32_t packed = 0;
    for (int axis = 0; axis < 3; ++axis) {
        const int value = static_cast<int>(std::lround(Math::Clamp(direction[axis], -1.0f, 1.0f) * maximum));
        packed |= static_cast<std::uint32_t>(value & mask) << (bitsPerAxis * axis);
    }
    return packed;
}

void SetVertexAttribute(GLuint input, GLint componentCount, GLenum type, bool isNormalized, GLsizei stride, std::size_t offset) {
    glEnableVertexAttribArray(input);
    glVertexAttribPointer(input, componentCount, type, isNormalized, stride, reinterpret_cast<const void*>(offset));
}

void UploadBuffer(GLenum target, const void* data, std::size_t size, GLenum usage) {
    glBufferData(target, static_cast<GLsizeiptr>(size), data, usage);
}

void SetDepthTest(bool isEnabled) {
    if (!isEnabled) {
        glDisable(GL_DEPTH_TEST);
        return;
    }
    glEnable(GL_DEPTH_TEST);
    glDepthFunc(GL_LEQUAL);
}

// ---- Blending

// Colours are already multiplied by their alpha, so SourceAlpha becomes GL_ONE. Factors that are not supported become GL_ONE, too.
GLenum GlSourceFactor(BlendFactor factor) {
    switch (factor) {
        case BlendFactor::Zero:
            return GL_ZERO;
        case BlendFactor::DestinationColor:
            return GL_DST_COLOR;
        default:
            return GL_ONE;
    }
}
GLenum GlDestinationFactor(BlendFactor factor) {
    switch (factor) {
        case BlendFactor::Zero:
            return GL_ZERO;
        case BlendFactor::One:
            return GL_ONE;
        case BlendFactor::DestinationColor:
            return GL_DST_COLOR;
        case BlendFactor::SourceColor:
            return GL_SRC_COLOR;
        case BlendFactor::SourceAlpha:
            return GL_SRC_ALPHA;
        case BlendFactor::OneMinusSourceAlpha:
        default:
            return GL_ONE_MINUS_SRC_ALPHA;
    }
}

BlendFactor ReadBlendFactor(const Material& material, int property, BlendFactor defaultFactor) {
    const PropertyValues::Entry* entry = material.Values().Find(property);
    if (!entry && !material.Declares(property)) return defaultFactor;
    const float number = entry ? entry->Value.x : material.Shader()->Default(property).x;
    return static_cast<BlendFactor>(static_cast<int>(number));
}

void SetBlending(const Material& material) {
    const BlendFactor source = ReadBlendFactor(material, SourceFactorProperty, BlendFactor::SourceAlpha);
    const BlendFactor destination = ReadBlendFactor(material, DestinationFactorProperty, BlendFactor::OneMinusSourceAlpha);
    glBlendFunc(GlSourceFactor(source), GlDestinationFactor(destination));
}

void CountDraw(GLsizei indexCount) {
    ++globalState.Counts.DrawCalls;
    globalState.Counts.Triangles += indexCount / 3;
}

void CreateBuffers(GlBuffers& buffers) {
    glGenVertexArrays(1, &buffers.VertexArray);
    glGenBuffers(1, &buffers.VertexBuffer);
    glGenBuffers(1, &buffers.IndexBuffer);
}
void DeleteBuffers(const GlBuffers& buffers) {
    glDeleteVertexArrays(1, &buffers.VertexArray);
    glDeleteBuffers(1, &buffers.VertexBuffer);
    glDeleteBuffers(1, &buffers.IndexBuffer);
}

}  // namespace

// ---- Vertices and indices of meshes

class DeviceMeshes {
public:
    static const GlMesh& UploadIfChanged(const Mesh& mesh) {
        GlMesh* glMesh = globalState.Meshes.Find(mesh._deviceId);
        if (glMesh && !mesh._isChanged) return *glMesh;
        if (!glMesh) {
            GlMesh newMesh;
            CreateBuffers(newMesh);
            mesh._deviceId = globalState.Meshes.Add(std::move(newMesh));
            glMesh = globalState.Meshes.Find(mesh._deviceId);
        }
        mesh._isChanged = false;
        UploadGeometry(*glMesh, mesh);
        return *glMesh;
    }

    static void Free(const Mesh& mesh) {
        const std::uint32_t id = std::exchange(mesh._deviceId, 0);
        const GlMesh* glMesh = globalState.Meshes.Find(id);
        if (!glMesh) return;
        DeleteBuffers(*glMesh);
        globalState.Meshes.Remove(id);
    }

private:
    static void UploadGeometry(GlMesh& glMesh, const Mesh& mesh) {
        const std::vector<MeshVertex> vertices = MakeVertices(mesh);
        const GLenum usage = mesh._isDynamic ? GL_DYNAMIC_DRAW : GL_STATIC_DRAW;
        glBindVertexArray(glMesh.VertexArray);
        glBindBuffer(GL_ARRAY_BUFFER, glMesh.VertexBuffer);
        UploadBuffer(GL_ARRAY_BUFFER, vertices.data(), vertices.size() * sizeof(MeshVertex), usage);
        SetMeshVertexAttributes();

        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, glMesh.IndexBuffer);
        const bool hasSmallIndices = vertices.size() <= 65536;
        if (hasSmallIndices) {
            glMesh.IndexType = GL_UNSIGNED_SHORT;
            UploadIndices<std::uint16_t>(glMesh, mesh, usage);
        } else {
            glMesh.IndexType = GL_UNSIGNED_INT;
            UploadIndices<std::uint32_t>(glMesh, mesh, usage);
        }
    }

    static void SetMeshVertexAttributes() {
        constexpr GLsizei stride = sizeof(MeshVertex);
        SetVertexAttribute(Gl::InputPosition, 3, GL_FLOAT, false, stride, offsetof(MeshVertex, Position));
        SetVertexAttribute(Gl::InputNormal, 4, GL_INT_2_10_10_10_REV, true, stride, offsetof(MeshVertex, Normal));
        SetVertexAttribute(Gl::InputOutlineOffset, 4, GL_INT_2_10_10_10_REV, true, stride, offsetof(MeshVertex, OutlineOffset));
        SetVertexAttribute(Gl::InputColor, 4, GL_UNSIGNED_BYTE, true, stride, offsetof(MeshVertex, Color));
        SetVertexAttribute(Gl::InputUV, 2, GL_FLOAT, false, stride, offsetof(MeshVertex, UV));
        SetVertexAttribute(Gl::InputFaceUV, 2, GL_UNSIGNED_SHORT, true, stride, offsetof(MeshVertex, FaceUV));
        SetVertexAttribute(Gl::InputBoneAndTint, 4, GL_UNSIGNED_BYTE, false, stride, offsetof(MeshVertex, BoneIndex));
    }

    static std::vector<MeshVertex> MakeVertices(const Mesh& mesh) {
        std::vector<MeshVertex> vertices(mesh._positions.size());
        for (std::size_t i = 0; i < vertices.size(); ++i) vertices[i] = MakeVertex(mesh, i);
        return vertices;
    }

    static MeshVertex MakeVertex(const Mesh& mesh, std::size_t i) {
        constexpr int lastBone = static_cast<int>(MaximumBoneCount) - 1;
        const auto packFraction = [](float value) { return static_cast<std::uint16_t>(std::lround(Math::Clamp01(value) * 65535)); };
        const Vec3 normal = ItemOr(mesh._normals, i, Vec3(0, 0, -1));
        const Vec4 tangent = ItemOr(mesh._tangents, i, Vec4(normal, 0));  // x, y, z: direction to the outline; w: see Mesh.h
        const Vec2 faceUV = ItemOr(mesh._textureCoordinates[1], i, Vec2(0.5f));
        const int boneIndex = ItemOr(mesh._boneIndices, i, 0);

        MeshVertex vertex{};
        vertex.Position = mesh._positions[i];
        vertex.Normal = PackDirection(normal);
        vertex.OutlineOffset = PackDirection(tangent);
        vertex.Color = ItemOr(mesh._colors, i, Rgba8(Color(1, 1, 1, 1)));
        vertex.UV = ItemOr(mesh._textureCoordinates[0], i, Vec2(0));
        vertex.FaceUV = {packFraction(faceUV.x), packFraction(faceUV.y)};
        vertex.BoneIndex = static_cast<std::uint8_t>(Math::Clamp(boneIndex, 0, lastBone));
        vertex.TintIndex = static_cast<std::uint8_t>(Math::Clamp(tangent.w, 0.0f, 4.0f));
        vertex.NextBoneWeight = static_cast<std::uint8_t>(std::lround(Math::Clamp01(ItemOr(mesh._nextBoneWeights, i, 0.0f)) * 255));
        vertex.OutlineRaise = static_cast<std::uint8_t>(std::lround((tangent.w - std::floor(tangent.w)) * 255));
        return vertex;
    }

    template <class Index> static void UploadIndices(GlMesh& glMesh, const Mesh& mesh, GLenum usage) {
        std::vector<Index> indices;
        const auto append = [&](const std::vector<int>& newIndices) {
            const GlMesh::IndexRange range{static_cast<GLsizei>(newIndices.size()), indices.size() * sizeof(Index)};
            for (const int index : newIndices) indices.push_back(static_cast<Index>(index));
            return range;
        };

        glMesh.Parts.clear();
        for (const std::vector<int>& part : mesh._triangles) {
            const GlMesh::IndexRange surface = append(part), outline = append(FindOutlinedTriangles(mesh, part));
            glMesh.Parts.push_back({surface, outline});
        }
        UploadBuffer(GL_ELEMENT_ARRAY_BUFFER, indices.data(), indices.size() * sizeof(Index), usage);
    }

    // Returns the triangles that have an outline. Small details such as windows have none.
    static std::vector<int> FindOutlinedTriangles(const Mesh& mesh, const std::vector<int>& triangles) {
        const auto hasOutline = [&](int vertex) {
            const Vec3 offset = ItemOr(mesh._tangents, static_cast<std::size_t>(vertex), Vec4(1));
            return offset != Vec3(0);
        };
        std::vector<int> outlined;
        for (std::size_t i = 0; i + 2 < triangles.size(); i += 3) {
            const std::span corners = std::span(triangles).subspan(i, 3);
            if (std::ranges::any_of(corners, hasOutline)) outlined.insert(outlined.end(), corners.begin(), corners.end());
        }
        return outlined;
    }
};

// ---- Vertices and indices of ShapeBuffers

class DeviceShapes {
public:
    // Binds the vertices and indices for a draw with the program. Uploads them first if they have changed.
    static void Bind(const ShapeBuffer& shape, const Gl::Program& program) {
        GlShape* glShape = globalState.Shapes.Find(shape._deviceId);
        if (!glShape) {
            GlShape newShape;
            CreateBuffers(newShape);
            shape._deviceId = globalState.Shapes.Add(newShape);
            glShape = globalState.Shapes.Find(shape._deviceId);
            shape._isChanged = true;
        }

        glBindVertexArray(glShape->VertexArray);
        if (shape._isChanged) Upload(*glShape, shape);
        if (!glShape->FitsAllPrograms && glShape->LayoutProgramId != program.Id()) SetLayout(*glShape, shape, program);
    }

    static void Free(const ShapeBuffer& shape) {
        const std::uint32_t id = std::exchange(shape._deviceId, 0);
        const GlShape* glShape = globalState.Shapes.Find(id);
        if (!glShape) return;
        DeleteBuffers(*glShape);
        globalState.Shapes.Remove(id);
    }

private:
    static void Upload(GlShape& glShape, const ShapeBuffer& shape) {
        glBindBuffer(GL_ARRAY_BUFFER, glShape.VertexBuffer);
        UploadBuffer(GL_ARRAY_BUFFER, shape._vertices.data(), shape._vertices.size(), GL_DYNAMIC_DRAW);
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, glShape.IndexBuffer);
        UploadBuffer(GL_ELEMENT_ARRAY_BUFFER, shape._indices.data(), shape._indices.size() * sizeof(std::uint16_t), GL_DYNAMIC_DRAW);
        glShape.LayoutProgramId = 0;
        glShape.FitsAllPrograms = false;
        shape._isChanged = false;
    }

    static std::size_t SizeOf(const ShapeBuffer::Field& field) {
        const std::size_t componentSize = field.IsByte ? 1 : sizeof(float);
        return static_cast<std::size_t>(field.Count) * componentSize;
    }

    // Connects the fields of the vertices with the inputs of the program that have the same names.
    static void SetLayout(GlShape& glShape, const ShapeBuffer& shape, const Gl::Program& program) {
        constexpr GLuint maximumInputCount = 16;
        for (GLuint input = 0; input < maximumInputCount; ++input) glDisableVertexAttribArray(input);
        std::size_t stride = 0;
        for (const ShapeBuffer::Field& field : shape._layout) stride += SizeOf(field);

        glBindBuffer(GL_ARRAY_BUFFER, glShape.VertexBuffer);
        glShape.LayoutProgramId = program.Id();
        glShape.FitsAllPrograms = true;
        std::size_t offset = 0;
        for (const ShapeBuffer::Field& field : shape._layout) {
            GLint input = Gl::Program::FindCommonInput(field.Property);
            if (input < 0) {
                glShape.FitsAllPrograms = false;
                input = program.FindInput(field.Property);
            }
            const GLenum type = field.IsByte ? GL_UNSIGNED_BYTE : GL_FLOAT;
            if (input >= 0)
                SetVertexAttribute(static_cast<GLuint>(input), field.Count, type, field.IsByte, static_cast<GLsizei>(stride), offset);
            offset += SizeOf(field);
        }
    }
};

void DeviceDrawing::FreeBuffers(const Mesh& mesh) { DeviceMeshes::Free(mesh); }
void DeviceDrawing::FreeBuffers(const ShapeBuffer& shape) { DeviceShapes::Free(shape); }

// ---- Programs

// The key consists of 26 bits for keywords, 3 for the pass and 3 for the feature flags. The bit of a 27th keyword overlaps the bits of the
// pass, so a shader with 27 keywords must only have pass 0.
static std::uint32_t MakeVariantKey(std::uint32_t keywordBits, int pass, std::uint32_t featureFlags) {
    constexpr int passShift = 26, featureShift = 29;
    return keywordBits | static_cast<std::uint32_t>(pass) << passShift | featureFlags << featureShift;
}

Gl::Program& DeviceDrawing::GetOrCompileProgram(const Shader& shader, std::uint32_t keywordBits, int pass, std::uint32_t featureFlags) {
    // Programs that were compiled before the device was closed no longer exist.
    if (shader._deviceGeneration != Gl::DeviceGeneration()) {
        shader._deviceGeneration = Gl::DeviceGeneration();
        shader._programs.clear();
    }

    const std::uint32_t variantKey = MakeVariantKey(keywordBits, pass, featureFlags);
    for (const Shader::Program& program : shader._programs)
        if (program.VariantKey == variantKey) return globalState.Programs[static_cast<std::size_t>(program.Index)];

    const int newIndex = static_cast<int>(globalState.Programs.size());
    shader._programs.push_back({variantKey, newIndex});
    return globalState.Programs.emplace_back(shader, keywordBits, pass, featureFlags);
}

void DeviceDrawing::WarmUp(const Shader& shader, std::uint32_t keywordBits) {
    const bool isDeviceOpen = Gl::DeviceGeneration() != 0;
    if (!isDeviceOpen) return;

    // The first call of GetOrCompileProgram() compiles the program, so the results are not needed here.
    GetOrCompileProgram(shader, keywordBits, MainPass);
    if (!shader.Source().IsOpaque) return;
    GetOrCompileProgram(shader, keywordBits, MainPass, Gl::Skinned);
    if (!shader.Source().HasOutlineAndShadowPass) return;

    // Compile all combinations of features that meshes with outlines and shadows can need.
    const bool hasShadows = CurrentRenderSettings().Shadows != ShadowQuality::Disable;
    for (const std::uint32_t skinned : {0u, Gl::Skinned}) {
        GetOrCompileProgram(shader, keywordBits, MainPass, skinned | Gl::Effects);
        GetOrCompileProgram(shader, keywordBits, OutlinePass, skinned);

        if (!hasShadows) continue;
        GetOrCompileProgram(shader, keywordBits, MainPass, skinned | Gl::Shadows);
        GetOrCompileProgram(shader, keywordBits, MainPass, skinned | Gl::Shadows | Gl::Effects);
        GetOrCompileProgram(shader, keywordBits, ShadowPass, skinned);
    }
}

namespace {

// ---- Camera

// Returns the row of a matrix that maps positions along the axis to -1..1, if they are at most `extent` away from the center.
Vec4 ShadowMapRow(Vec3 axis, Vec3 center, float extent) {
    // The center moves in steps of whole pixels, so that the edges of shadows do not flicker while the camera moves. The depth needs no
    // such steps, but they do no harm.
    constexpr float pixelSize = 2 * ShadowExtent / ShadowMapSize;
    const float centerOnAxis = std::round(glm::dot(axis, center) / pixelSize) * pixelSize;
    return Vec4(axis, -centerOnAxis) / extent;
}

Mat4 WorldToShadowMap(const CameraSettings& camera) {
    // Axes of a camera that looks along the light.
    const Vec3 forward = -camera.LightDirection;
    const bool isVertical = std::abs(forward.y) > 0.99f;
    const Vec3 upHint = isVertical ? Vec3(0, 0, 1) : Vec3(0, 1, 0);  // must not be parallel to `forward`
    const Vec3 right = glm::normalize(glm::cross(upHint, forward));
    const Vec3 up = glm::cross(forward, right);

    constexpr float depthExtent = 20;
    const Vec4 xRow = ShadowMapRow(right, camera.ShadowCenter, ShadowExtent);
    const Vec4 yRow = ShadowMapRow(up, camera.ShadowCenter, ShadowExtent);
    const Vec4 depthRow = ShadowMapRow(forward, camera.ShadowCenter, depthExtent);
    return glm::transpose(Mat4(xRow, yRow, depthRow, Vec4(0, 0, 0, 1)));  // the constructor of Mat4 expects columns
}

CameraValues MakeCameraValues(const CameraSettings& camera, const ViewPoint& view) {
    // Lines and dots are designed for a viewport with this height in pixels. In other viewports, they are scaled.
    constexpr float referenceHeight = 1280, minimumPixelScale = 0.6f;
    CameraValues values{};
    values.PixelScale = std::max(camera.Viewport.height / referenceHeight, minimumPixelScale);

    values.ViewProjection = view.ViewProjection;
    values.CameraPosition = view.Eye;
    values.CameraRight = view.Right;
    values.CameraUp = view.Up;
    values.CameraForward = view.Forward;
    values.CameraDepth = glm::dot(view.Forward, view.Eye);
    values.ViewportSize = camera.Viewport.Size();
    values.ViewportOrigin = camera.Viewport.Min();
    values.Time = {0, camera.Time, 0, 0};  // shaders read the seconds from y

    values.FogStart = camera.FogStart;
    values.FogEnd = camera.FogEnd;
    values.FogColor = camera.FogColor;
    values.FocusFog = camera.FocusFog;
    values.LightDirection = camera.LightDirection;
    values.LightColor = camera.LightColor;
    values.Ambient = camera.Ambient;
    values.ShadowStrength = camera.ShadowStrength;
    values.WorldToShadowMap = camera.ShadowStrength > 0 ? WorldToShadowMap(camera) : Mat4(1);
    return values;
}

// Shaders read the values as a uniform block.
void UploadCameraValues(const CameraSettings& camera, const ViewPoint& view) {
    const CameraValues values = MakeCameraValues(camera, view);
    if (!globalState.CameraBuffer) glGenBuffers(1, &globalState.CameraBuffer);
    glBindBuffer(GL_UNIFORM_BUFFER, globalState.CameraBuffer);
    UploadBuffer(GL_UNIFORM_BUFFER, &values, sizeof values, GL_STREAM_DRAW);
    glBindBufferBase(GL_UNIFORM_BUFFER, 0, globalState.CameraBuffer);
}

// None: no opaque meshes are drawn. The textures and shaders of sprites and canvases have soft edges, which need no anti-aliasing.
// Screen: the edges are smoothed after drawing; see Gl::BeginScreenAntiAliasing().
enum class AntiAliasing { None, Screen, Multisampling };
AntiAliasing AntiAliasingFor(const CameraSettings& camera, bool hasOpaqueMeshes) {
    if (!hasOpaqueMeshes) return AntiAliasing::None;
    const bool replacesScreen = !camera.Target && camera.ClearsColor && camera.CoversTarget;
    return replacesScreen ? AntiAliasing::Screen : AntiAliasing::Multisampling;
}

void BindFramebuffer(const CameraSettings& camera, AntiAliasing antiAliasing) {
    const Rect& viewport = camera.Viewport;
    switch (antiAliasing) {
        case AntiAliasing::None:
            DeviceTextures::BindSingleSampled(camera.Target);
            break;
        case AntiAliasing::Screen:  // the edges are smoothed after drawing, when the picture is copied to the screen
            Gl::BeginScreenAntiAliasing(static_cast<GLsizei>(viewport.width), static_cast<GLsizei>(viewport.height));
            break;
        case AntiAliasing::Multisampling: {
            const bool preservesContents = !camera.ClearsColor || !camera.CoversTarget;
            DeviceTextures::BindMultisampled(*camera.Target, preservesContents);
            break;
        }
    }
}

void SetScissor(const Rect& pixels) {
    const auto rounded = [](float value) { return static_cast<GLint>(std::lround(value)); };
    glScissor(rounded(pixels.x), rounded(pixels.y), rounded(pixels.width), rounded(pixels.height));
}

void ClearViewport(const CameraSettings& camera, bool hasDepth) {
    const Rect& viewport = camera.Viewport;
    glViewport(static_cast<GLint>(viewport.x), static_cast<GLint>(viewport.y), static_cast<GLsizei>(viewport.width),
               static_cast<GLsizei>(viewport.height));
    glEnable(GL_SCISSOR_TEST);
    SetScissor(viewport);
    glDepthMask(GL_TRUE);  // otherwise, glClear() would not clear the depth

    // The framebuffer stores colours that are multiplied by their alpha.
    const Color background = camera.Background;
    glClearColor(background.r * background.a, background.g * background.a, background.b * background.a, background.a);

    const GLbitfield colorBit = camera.ClearsColor ? GL_COLOR_BUFFER_BIT : 0;
    const GLbitfield depthBits = hasDepth ? GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT : 0;
    if (colorBit || depthBits) glClear(colorBit | depthBits);
}

// ---- Meshes

void UploadBones(Gl::Program& program, std::span<const Mat4> bones) {
    globalState.BoneRows.clear();
    for (const Mat4& bone : bones.first(std::min(bones.size(), MaximumBoneCount)))
        for (int row = 0; row < 3; ++row) globalState.BoneRows.emplace_back(bone[0][row], bone[1][row], bone[2][row], bone[3][row]);
    program.SetBones(globalState.BoneRows);
}

// Uses the program that draws the material of the entry, and sets the program's uniforms.
Gl::Program& UseProgramFor(const DrawList& list, const DrawList::Entry& entry, int pass, std::uint32_t featureFlags = 0) {
    const Material& material = *entry.Material;
    Gl::Program& program = DeviceDrawing::GetOrCompileProgram(*material.Shader(), material.KeywordBits(), pass, featureFlags);
    if (program.ReadsBackdrop()) Gl::CopyBackdrop();
    program.Use();
    program.SetLocalToWorld(list.LocalToWorldOf(entry));
    program.SetProperties(material, entry.PropertyOverrides, entry.MainTexture);
    return program;
}

bool HasEffects(const DrawList::Entry& entry) {
    const Shader& shader = *entry.Material->Shader();
    if (shader.HasEffects(entry.Material->Values())) return true;
    return entry.PropertyOverrides && shader.HasEffects(entry.PropertyOverrides->Values());
}

bool IsMirrored(const Mat4* toWorld) { return toWorld && glm::determinant(glm::mat3(*toWorld)) < 0; }

// Mirroring reverses the order of a triangle's corners, by which OpenGL tells front faces from back faces.
void SetFrontFace(const DrawList& list, const DrawList::Entry& entry) {
    // Only the first bone is tested, so either all bones must be mirrored or none.
    const bool isSkinned = !entry.BoneMatrices.empty();
    const Mat4* toWorld = isSkinned ? entry.BoneMatrices.data() : list.LocalToWorldOf(entry);
    glFrontFace(IsMirrored(toWorld) ? GL_CCW : GL_CW);
}

// Returns the feature flags that the entry needs in this pass, without Gl::Shadows.
std::uint32_t FeatureFlagsFor(const DrawList::Entry& entry, int pass) {
    const bool isSkinned = !entry.BoneMatrices.empty();
    const bool hasEffects = pass == MainPass && HasEffects(entry);
    return (isSkinned ? Gl::Skinned : 0) | (hasEffects ? Gl::Effects : 0);
}

enum class Culling { Off, On };

struct DrawMeshOptions {
    bool ReceivesShadows = false;
    float HaloWidth = 0;  // see HaloWidth in the shader "Comic/Surface"; only for OutlinePass
};

void DrawMesh(const DrawList& list, const DrawList::Entry& entry, int pass, Culling culling, const DrawMeshOptions& options = {}) {
    const bool isHalo = options.HaloWidth > 0;
    const GlMesh& mesh = DeviceMeshes::UploadIfChanged(isHalo ? entry.Mesh->Silhouette() : *entry.Mesh);
    const auto partIndex = static_cast<std::size_t>(entry.MeshPart);
    if (partIndex >= mesh.Parts.size()) return;
    const GlMesh::Part& part = mesh.Parts[partIndex];
    const GlMesh::IndexRange& indices = pass == OutlinePass ? part.Outline : part.Surface;
    if (indices.Count == 0) return;

    const std::uint32_t featureFlags = FeatureFlagsFor(entry, pass) | (options.ReceivesShadows ? Gl::Shadows : 0);
    Gl::Program& program = UseProgramFor(list, entry, pass, featureFlags);
    program.SetHalo(options.HaloWidth, entry.HaloRim);
    if (!entry.BoneMatrices.empty()) UploadBones(program, entry.BoneMatrices);

    if (culling == Culling::On) SetFrontFace(list, entry);
    glBindVertexArray(mesh.VertexArray);
    const void* firstIndex = reinterpret_cast<const void*>(indices.Offset);
    const bool hasRim = isHalo && entry.HaloRim.a > 0;
    if (hasRim) {
        constexpr GLsizei instanceCount = 2;  // the shader draws the second instance as the rim
        glDrawElementsInstanced(GL_TRIANGLES, indices.Count, mesh.IndexType, firstIndex, instanceCount);
        CountDraw(indices.Count * instanceCount);
    } else {
        glDrawElements(GL_TRIANGLES, indices.Count, mesh.IndexType, firstIndex);
        CountDraw(indices.Count);
    }
}

void CreateShadowMap() {
    glGenTextures(1, &globalState.ShadowMap);
    Gl::BindAndActivateTexture(Gl::ShadowUnit, globalState.ShadowMap);
    glTexStorage2D(GL_TEXTURE_2D, 1, GL_DEPTH_COMPONENT16, ShadowMapSize, ShadowMapSize);

    // With these settings, a shader that reads the texture gets the result of a depth comparison, smoothed between neighbouring pixels.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);

    glGenFramebuffers(1, &globalState.ShadowFramebuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, globalState.ShadowFramebuffer);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, globalState.ShadowMap, 0);
}

void BindAndClearShadowMap() {
    glBindFramebuffer(GL_FRAMEBUFFER, globalState.ShadowFramebuffer);
    glViewport(0, 0, ShadowMapSize, ShadowMapSize);
    glDisable(GL_SCISSOR_TEST);
    glDisable(GL_BLEND);
    glDisable(GL_CULL_FACE);
    SetDepthTest(/*isEnabled=*/true);
    glDepthMask(GL_TRUE);
    glClear(GL_DEPTH_BUFFER_BIT);  // the map has no colours
}

void DrawShadowMap(const DrawList& list) {
    if (!globalState.ShadowMap) CreateShadowMap();
    BindAndClearShadowMap();

    // Draw everything that casts shadows, as seen from the light.
    for (const std::uint64_t key : list.Opaque()) {
        const DrawList::Entry& entry = list.At(key);
        const bool hasShadowPass = entry.Material->Shader()->Source().HasOutlineAndShadowPass;
        if (entry.CastsShadows && hasShadowPass) DrawMesh(list, entry, ShadowPass, Culling::Off);
    }

    // Let the shaders of the following passes read the map.
    Gl::BindTexture(Gl::ShadowUnit, globalState.ShadowMap);
}

// ---- Figures

// The stencil buffer contains this value in the pixels of meshes with IsFigure, and 0 elsewhere. Quads with IsBehindFigures are only drawn
// where the buffer contains 0.
constexpr GLint FigureStencil = 1;
constexpr GLuint AllStencilBits = 0xFF;

bool HasQuadsBehindFigures(const DrawList& list) {
    return std::ranges::any_of(list.Blended(), [&](std::uint64_t key) { return list.At(key).IsBehindFigures; });
}

// Until EndStencil() is called, meshes write to the stencil buffer where they are visible.
void BeginMarkingFigures() {
    glEnable(GL_STENCIL_TEST);
    glStencilOp(GL_KEEP, GL_KEEP, GL_REPLACE);
    globalState.IsMarkingFigures = true;
}
void SetStencilFor(const DrawList::Entry& mesh) {
    if (globalState.IsMarkingFigures) glStencilFunc(GL_ALWAYS, mesh.IsFigure ? FigureStencil : 0, AllStencilBits);
}
void BeginSkippingFigures() {
    glEnable(GL_STENCIL_TEST);
    glStencilOp(GL_KEEP, GL_KEEP, GL_KEEP);
    glStencilFunc(GL_NOTEQUAL, FigureStencil, AllStencilBits);
}
void EndStencil() {
    glDisable(GL_STENCIL_TEST);
    globalState.IsMarkingFigures = false;
}

// ---- Opaque meshes

void DrawSurfaces(const DrawList& list, bool hasShadows) {
    glCullFace(GL_BACK);
    for (const std::uint64_t key : list.Opaque()) {
        const DrawList::Entry& entry = list.At(key);
        if (entry.GeometryKind != DrawList::Entry::Kind::Mesh) continue;
        SetStencilFor(entry);
        DrawMesh(list, entry, MainPass, Culling::On, {.ReceivesShadows = hasShadows});
    }
}

// An outline consists of the back faces of an enlarged mesh.
void DrawOutlines(const DrawList& list) {
    glCullFace(GL_FRONT);
    for (const std::uint64_t key : list.Opaque()) {
        const DrawList::Entry& entry = list.At(key);
        const bool isMesh = entry.GeometryKind == DrawList::Entry::Kind::Mesh;
        if (!isMesh || !entry.Material->Shader()->DrawsOutline()) continue;
        SetStencilFor(entry);
        DrawMesh(list, entry, OutlinePass, Culling::On);
    }
}

// A halo is a white line around the silhouette of a figure. It is drawn as a second, wider outline that lies behind the whole figure. Some
// halos have a coloured rim, which is a third, still wider outline behind the white one.
void DrawHalos(const DrawList& list) {
    constexpr float HaloWidth = 2.6f;
    glCullFace(GL_FRONT);
    for (const std::uint64_t key : list.Opaque()) {
        const DrawList::Entry& entry = list.At(key);
        const bool hasHalo = entry.HasHalo && entry.Material->Shader()->DrawsOutline();
        if (!hasHalo) continue;
        SetStencilFor(entry);
        DrawMesh(list, entry, OutlinePass, Culling::On, {.HaloWidth = HaloWidth});
    }
}

void DrawOpaque(const DrawList& list, bool hasShadows) {
    glDisable(GL_BLEND);
    glEnable(GL_CULL_FACE);
    if (HasQuadsBehindFigures(list)) BeginMarkingFigures();
    DrawSurfaces(list, hasShadows);
    DrawOutlines(list);
    DrawHalos(list);
    EndStencil();
    glDisable(GL_CULL_FACE);
}

void DrawFullScreen(const Material& material, int pass, const Texture* mainTexture) {
    Gl::Program& program = DeviceDrawing::GetOrCompileProgram(*material.Shader(), material.KeywordBits(), pass);
    program.Use();
    program.SetProperties(material, nullptr, mainTexture);
    if (!globalState.EmptyVertexArray) glGenVertexArrays(1, &globalState.EmptyVertexArray);
    glBindVertexArray(globalState.EmptyVertexArray);
    constexpr GLsizei vertexCount = 3;
    glDrawArrays(GL_TRIANGLES, 0, vertexCount);
    CountDraw(vertexCount);
}

// ---- Quads and shapes

void CreateQuadBuffers() {
    CreateBuffers(globalState.QuadBuffers);
    glBindVertexArray(globalState.QuadBuffers.VertexArray);
    glBindBuffer(GL_ARRAY_BUFFER, globalState.QuadBuffers.VertexBuffer);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, globalState.QuadBuffers.IndexBuffer);
    constexpr GLsizei stride = sizeof(QuadVertex);
    SetVertexAttribute(Gl::InputPosition, 3, GL_FLOAT, false, stride, offsetof(QuadVertex, Position));
    SetVertexAttribute(Gl::InputColor, 4, GL_UNSIGNED_BYTE, true, stride, offsetof(QuadVertex, Color));
    SetVertexAttribute(Gl::InputUV, 2, GL_FLOAT, false, stride, offsetof(QuadVertex, UV));
}

// Makes sure that the bound index buffer is large enough. Each quad has two triangles.
void ReserveQuadIndices(int quadCount) {
    if (quadCount <= globalState.QuadCapacity) return;
    constexpr int minimumCapacity = 1024;
    globalState.QuadCapacity = static_cast<int>(std::bit_ceil(static_cast<unsigned>(std::max(quadCount, minimumCapacity))));
    const std::uint32_t vertexCount = static_cast<std::uint32_t>(globalState.QuadCapacity) * VerticesPerQuad;
    std::vector<std::uint32_t> indices;
    for (std::uint32_t first = 0; first < vertexCount; first += VerticesPerQuad)
        indices.insert(indices.end(), {first, first + 1, first + 2, first, first + 2, first + 3});
    UploadBuffer(GL_ELEMENT_ARRAY_BUFFER, indices.data(), indices.size() * sizeof(std::uint32_t), GL_STATIC_DRAW);
}

// Collects the vertices in the order in which the quads are drawn, so that consecutive quads with the same material can share a draw call.
void CollectQuadVertices(const DrawList& list, std::vector<QuadVertex>& vertices) {
    vertices.clear();
    for (const std::uint64_t key : list.Blended()) {
        const DrawList::Entry& entry = list.At(key);
        if (entry.GeometryKind != DrawList::Entry::Kind::Quads) continue;
        const std::span<const QuadVertex> entryVertices = list.QuadVerticesOf(entry);
        vertices.insert(vertices.end(), entryVertices.begin(), entryVertices.end());
    }
}

void UploadQuads(const DrawList& list) {
    std::vector<QuadVertex>& vertices = globalState.QuadVertices;
    CollectQuadVertices(list, vertices);
    if (vertices.empty()) return;

    if (!globalState.QuadBuffers.VertexArray) CreateQuadBuffers();
    glBindVertexArray(globalState.QuadBuffers.VertexArray);
    ReserveQuadIndices(static_cast<int>(vertices.size() / VerticesPerQuad));
    glBindBuffer(GL_ARRAY_BUFFER, globalState.QuadBuffers.VertexBuffer);
    UploadBuffer(GL_ARRAY_BUFFER, vertices.data(), vertices.size() * sizeof(QuadVertex), GL_STREAM_DRAW);
}

// Returns whether the quads of both entries can be drawn in one call.
bool CanBatch(const DrawList::Entry& quads, const DrawList::Entry& next) {
    if (next.GeometryKind != DrawList::Entry::Kind::Quads) return false;
    if (next.Material != quads.Material || next.MainTexture != quads.MainTexture) return false;
    if (next.IsBehindFigures != quads.IsBehindFigures) return false;
    const bool hasOverrides = quads.PropertyOverrides || next.PropertyOverrides;
    const bool areInWorldSpace = quads.TransformDataIndex < 0 && next.TransformDataIndex < 0;
    return !hasOverrides && areInWorldSpace;
}

// Consecutive entries whose quads are drawn in one call.
struct QuadBatch {
    std::size_t EntryCount;
    int QuadCount;
};
// Returns the batch that begins with the first key.
QuadBatch FindQuadBatch(const DrawList& list, std::span<const std::uint64_t> keys) {
    const DrawList::Entry& firstEntry = list.At(keys.front());
    QuadBatch batch{.EntryCount = 1, .QuadCount = firstEntry.QuadCount};
    while (batch.EntryCount < keys.size()) {
        const DrawList::Entry& next = list.At(keys[batch.EntryCount]);
        if (!CanBatch(firstEntry, next)) break;
        batch.QuadCount += next.QuadCount;
        ++batch.EntryCount;
    }
    return batch;
}

void DrawQuads(const DrawList& list, const DrawList::Entry& entry, int firstQuad, int quadCount) {
    Gl::Program& program = UseProgramFor(list, entry, MainPass);
    const DrawList::TransformData* transformData = list.TransformDataOf(entry);
    if (transformData) program.SetLocalBounds(transformData->LocalBounds);

    // UploadQuads() has already uploaded the vertices of all quads.
    glBindVertexArray(globalState.QuadBuffers.VertexArray);
    const GLsizei indexCount = quadCount * IndicesPerQuad;
    const std::size_t indexOffset = static_cast<std::size_t>(firstQuad) * IndicesPerQuad * sizeof(std::uint32_t);
    glDrawElements(GL_TRIANGLES, indexCount, GL_UNSIGNED_INT, reinterpret_cast<const void*>(indexOffset));
    CountDraw(indexCount);
}

void DrawShape(const DrawList& list, const DrawList::Entry& entry) {
    const Gl::Program& program = UseProgramFor(list, entry, MainPass);
    DeviceShapes::Bind(*entry.Shape, program);
    const std::size_t indexOffset = static_cast<std::size_t>(entry.FirstIndex) * sizeof(std::uint16_t);
    glDrawElements(GL_TRIANGLES, entry.IndexCount, GL_UNSIGNED_SHORT, reinterpret_cast<const void*>(indexOffset));
    CountDraw(entry.IndexCount);
}

// Cuts off the parts of the shape that are outside of its clip rectangle.
void DrawClippedShape(const DrawList& list, const DrawList::Entry& entry, const Rect& viewport) {
    const std::optional<Rect>& clip = list.TransformDataOf(entry)->Clip;
    if (clip) SetScissor(*clip);
    DrawShape(list, entry);
    if (clip) SetScissor(viewport);
}

void DrawBlended(const CameraSettings& camera, const DrawList& list) {
    UploadQuads(list);
    glDepthMask(GL_FALSE);
    glEnable(GL_BLEND);

    std::span<const std::uint64_t> remainingKeys = list.Blended();
    int nextQuad = 0;  // index of the next quad in the vertex buffer, in which UploadQuads() has stored the quads in drawing order
    while (!remainingKeys.empty()) {
        const DrawList::Entry& entry = list.At(remainingKeys.front());
        SetBlending(*entry.Material);

        std::size_t drawnEntryCount = 1;
        if (entry.GeometryKind == DrawList::Entry::Kind::Quads) {
            const QuadBatch batch = FindQuadBatch(list, remainingKeys);
            if (entry.IsBehindFigures) BeginSkippingFigures();
            DrawQuads(list, entry, nextQuad, batch.QuadCount);
            EndStencil();
            nextQuad += batch.QuadCount;
            drawnEntryCount = batch.EntryCount;
        } else if (entry.GeometryKind == DrawList::Entry::Kind::Mesh) {
            DrawMesh(list, entry, MainPass, Culling::Off);
        } else {
            DrawClippedShape(list, entry, camera.Viewport);
        }
        remainingKeys = remainingKeys.subspan(drawnEntryCount);
    }
    glDisable(GL_BLEND);
}

// Restores the default state, and copies the finished picture to the target.
void FinishDrawing(const CameraSettings& camera, AntiAliasing antiAliasing) {
    glDepthMask(GL_TRUE);
    glDisable(GL_SCISSOR_TEST);
    if (antiAliasing == AntiAliasing::Screen) Gl::FinishScreenAntiAliasing();
    if (antiAliasing == AntiAliasing::Multisampling) DeviceTextures::ResolveMultisampled(*camera.Target);
}

// Used if a camera with opaque meshes keeps the current contents of the screen, for example to draw an advert over the game. The screen has
// no multisampling, so the camera draws to a copy of the screen, which is then copied back.
DrawCounts DrawOverScreen(CameraSettings camera, const DrawList& list) {
    const int width = Screen().Width, height = Screen().Height;
    constexpr int depthBits = 24;
    StrongRef<RenderTexture> copy = RenderTexture::AcquireFromPool(width, height, depthBits);
    DeviceTextures::CopyScreen(*copy);
    camera.Target = copy.Get();
    const DrawCounts counts = DeviceDrawing::Draw(camera, list);

    DeviceTextures::BindSingleSampled(nullptr);
    glViewport(0, 0, width, height);
    Gl::FillWithTexture(*copy);
    RenderTexture::ReturnToPool(copy);
    return counts;
}

}  // namespace

DrawCounts DeviceDrawing::Draw(const CameraSettings& camera, const DrawList& list) {
    const bool isDeviceOpen = Gl::DeviceGeneration() != 0;
    if (!isDeviceOpen) return {};

    // Without opaque meshes, the camera needs no anti-aliasing and no depth buffer.
    const bool hasOpaqueMeshes = !list.Opaque().empty();
    const AntiAliasing antiAliasing = AntiAliasingFor(camera, hasOpaqueMeshes);
    if (antiAliasing == AntiAliasing::Multisampling && !camera.Target) return DrawOverScreen(camera, list);

    globalState.Counts = {};  // the following functions count their draw calls and triangles here
    UploadCameraValues(camera, list.View());

    const bool hasShadows = camera.ShadowStrength > 0;
    if (hasShadows) DrawShadowMap(list);

    BindFramebuffer(camera, antiAliasing);
    ClearViewport(camera, /*hasDepth=*/hasOpaqueMeshes);
    SetDepthTest(/*isEnabled=*/hasOpaqueMeshes);

    // Draw the sky after the opaque meshes, so that hidden parts of the sky are skipped.
    DrawOpaque(list, hasShadows);
    if (camera.Sky && camera.Sky->Shader()) DrawFullScreen(*camera.Sky, MainPass, nullptr);
    DrawBlended(camera, list);

    FinishDrawing(camera, antiAliasing);
    return globalState.Counts;
}

void DeviceDrawing::Copy(const Texture* source, const RenderTexture* target, const Material& material, int pass, Vec2 targetSize) {
    if (!Gl::DeviceGeneration() || !material.Shader()) return;
    if (source) DeviceTextures::UploadIfChanged(*source);
    DeviceTextures::BindSingleSampled(target);
    glViewport(0, 0, static_cast<GLsizei>(targetSize.x), static_cast<GLsizei>(targetSize.y));
    SetDepthTest(false);
    glDisable(GL_BLEND);
    UploadCameraValues({.Viewport = {0, 0, targetSize.x, targetSize.y}}, {});
    DrawFullScreen(material, pass, source);
}

static void FillFramebuffer(const Material& material, const Texture* mainTexture) {
    SetDepthTest(false);
    glDisable(GL_BLEND);
    glDisable(GL_SCISSOR_TEST);
    DrawFullScreen(material, MainPass, mainTexture);
}
void Gl::FillWithTexture(const Texture& texture) { FillFramebuffer(*ScreenCopyMaterial(), &texture); }
void Gl::FillWithMaterial(const Material& material) { FillFramebuffer(material, nullptr); }

void Gl::FreeDrawingObjects() { globalState = {}; }

}  // namespace Engine
