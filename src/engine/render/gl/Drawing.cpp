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
    std::vector<std::pair<GLsizei, std::size_t>> Parts;  // count; first byte
};
struct GlShape {
    GLuint Array = 0, Vertices = 0, Indices = 0;
    GLuint LaidOutFor = 0;  // program
    bool IsLaidOutForAll = false;
};

struct MeshVertex {
    Vec3 Position;
    std::uint32_t Normal, Outward;  // 10 bits each
    Rgba8 Color;
    Vec2 Coordinates;
    std::array<std::uint16_t, 2> Face;
    std::uint8_t Bone, Slot, Unused[2];
};
static_assert(sizeof(MeshVertex) == 40);

struct CameraValues {  // as the shaders' preamble lays them out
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
    GLuint CameraBuffer = 0, Nothing = 0;                     // Nothing: an array without inputs
    GLuint QuadArray = 0, QuadVertices = 0, QuadIndices = 0;  // the stream of one camera's sprites
    int QuadIndexCount = 0;
    std::vector<FlatVertex> Corners;
    std::vector<Vec4> BoneRows;
    GLuint ShadowFrame = 0, ShadowPicture = 0;
    DrawCounts Counts;
};
Drawing all;

constexpr GLsizei ShadowPixels = 1024;
constexpr float ShadowReach = 7;  // world units from the middle

constexpr int SwitchBit = 29, PassBit = 26;  // below them the keywords
constexpr std::size_t MostBones = 64;
const int SourceFactor = Shader::Property("MySrcMode"), TargetFactor = Shader::Property("MyDstMode");

std::uint32_t Packed(Vec3 direction) {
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

// Of a blend factor as content writes it, for colours that are premultiplied.
GLenum SourceOf(int factor) {
    switch (factor) {
        case 0:
            return GL_ZERO;
        case 2:
            return GL_DST_COLOR;
        default:
            return GL_ONE;  // 5, the colour's own alpha, is in it already; 3 replaces
    }
}
GLenum TargetOf(int factor) {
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

void SetBlending(const Material& look) {
    const Shader& shader = *look.Shader();
    const auto factor = [&](int property, int usual) {
        if (const PropertyValues::Entry* own = look.Values().Find(property)) return static_cast<int>(own->Value.x);
        return shader.Declares(property) ? static_cast<int>(shader.Default(property).x) : usual;
    };
    glBlendFunc(SourceOf(factor(SourceFactor, 5)), TargetOf(factor(TargetFactor, 10)));
}

bool IsMirrored(const Mat4* place) { return place && glm::determinant(glm::mat3(*place)) < 0; }

void CountDraw(GLsizei indices) {
    ++all.Counts.Draws;
    all.Counts.Triangles += indices / 3;
}

}  // namespace

// ---- What the device keeps of meshes and shapes

class DeviceMeshes {
public:
    static const GlMesh& Use(const Mesh& mesh) {
        GlMesh* known = all.Meshes.Find(mesh._deviceName);
        if (known && !mesh._isChanged) return *known;
        if (!known) {
            GlMesh made;
            glGenVertexArrays(1, &made.Array);
            glGenBuffers(1, &made.Vertices);
            glGenBuffers(1, &made.Indices);
            mesh._deviceName = all.Meshes.Add(std::move(made));
            known = all.Meshes.Find(mesh._deviceName);
        }
        mesh._isChanged = false;
        Fill(*known, mesh);
        return *known;
    }
    static void Forget(const Mesh& mesh) {
        const std::uint32_t number = std::exchange(mesh._deviceName, 0);
        const GlMesh* known = all.Meshes.Find(number);
        if (!known) return;
        glDeleteVertexArrays(1, &known->Array);
        glDeleteBuffers(1, &known->Vertices);
        glDeleteBuffers(1, &known->Indices);
        all.Meshes.Remove(number);
    }

private:
    static void Fill(GlMesh& into, const Mesh& mesh) {
        std::vector<MeshVertex> vertices(mesh._positions.size());
        for (std::size_t i = 0; i < vertices.size(); ++i) {
            MeshVertex& vertex = vertices[i];
            const Vec3 normal = ItemOr(mesh._normals, i, Vec3(0, 0, -1));
            const Vec4 outward = ItemOr(mesh._tangents, i, Vec4(normal, 0));
            const Vec2 face = ItemOr(mesh._coordinates[1], i, Vec2(0.5f));
            vertex.Position = mesh._positions[i];
            vertex.Normal = Packed(normal);
            vertex.Outward = Packed(outward);
            vertex.Color = ItemOr(mesh._colors, i, Rgba8(Color(1, 1, 1, 1)));
            vertex.Coordinates = ItemOr(mesh._coordinates[0], i, Vec2(0));
            for (int axis = 0; axis < 2; ++axis)
                vertex.Face[static_cast<std::size_t>(axis)] = static_cast<std::uint16_t>(std::lround(Math::Clamp01(face[axis]) * 65535));
            vertex.Bone = static_cast<std::uint8_t>(Math::Clamp(ItemOr(mesh._bones, i, 0), 0, static_cast<int>(MostBones) - 1));
            vertex.Slot = static_cast<std::uint8_t>(Math::Clamp(outward.w, 0.0f, 4.0f));
        }
        const GLenum use = mesh._isDynamic ? GL_DYNAMIC_DRAW : GL_STATIC_DRAW;
        glBindVertexArray(into.Array);
        glBindBuffer(GL_ARRAY_BUFFER, into.Vertices);
        Upload(GL_ARRAY_BUFFER, vertices.data(), vertices.size() * sizeof(MeshVertex), use);
        constexpr GLsizei stride = sizeof(MeshVertex);
        SetInput(Gl::InputPosition, 3, GL_FLOAT, false, stride, offsetof(MeshVertex, Position));
        SetInput(Gl::InputNormal, 4, GL_INT_2_10_10_10_REV, true, stride, offsetof(MeshVertex, Normal));
        SetInput(Gl::InputOutward, 4, GL_INT_2_10_10_10_REV, true, stride, offsetof(MeshVertex, Outward));
        SetInput(Gl::InputColor, 4, GL_UNSIGNED_BYTE, true, stride, offsetof(MeshVertex, Color));
        SetInput(Gl::InputCoordinates, 2, GL_FLOAT, false, stride, offsetof(MeshVertex, Coordinates));
        SetInput(Gl::InputFace, 2, GL_UNSIGNED_SHORT, true, stride, offsetof(MeshVertex, Face));
        SetInput(Gl::InputBone, 2, GL_UNSIGNED_BYTE, false, stride, offsetof(MeshVertex, Bone));

        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, into.Indices);
        into.Parts.clear();
        if (vertices.size() <= 65536) {
            into.IndexType = GL_UNSIGNED_SHORT;
            FillIndices<std::uint16_t>(into, mesh, use);
        } else {
            into.IndexType = GL_UNSIGNED_INT;
            FillIndices<std::uint32_t>(into, mesh, use);
        }
    }
    template <class Index> static void FillIndices(GlMesh& into, const Mesh& mesh, GLenum use) {
        std::vector<Index> indices;
        for (const std::vector<int>& part : mesh._triangles) {
            into.Parts.emplace_back(static_cast<GLsizei>(part.size()), indices.size() * sizeof(Index));
            for (const int index : part) indices.push_back(static_cast<Index>(index));
        }
        Upload(GL_ELEMENT_ARRAY_BUFFER, indices.data(), indices.size() * sizeof(Index), use);
    }
};

class DeviceShapes {
public:
    static void Use(const ShapeBuffer& shape, const Gl::Program& program) {
        GlShape* known = all.Shapes.Find(shape._deviceName);
        if (!known) {
            GlShape made;
            glGenVertexArrays(1, &made.Array);
            glGenBuffers(1, &made.Vertices);
            glGenBuffers(1, &made.Indices);
            shape._deviceName = all.Shapes.Add(made);
            known = all.Shapes.Find(shape._deviceName);
            shape._isChanged = true;
        }
        glBindVertexArray(known->Array);
        if (shape._isChanged) {
            glBindBuffer(GL_ARRAY_BUFFER, known->Vertices);
            Upload(GL_ARRAY_BUFFER, shape._vertices.data(), shape._vertices.size(), GL_DYNAMIC_DRAW);
            glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, known->Indices);
            Upload(GL_ELEMENT_ARRAY_BUFFER, shape._indices.data(), shape._indices.size() * 2, GL_DYNAMIC_DRAW);
            known->LaidOutFor = 0;
            known->IsLaidOutForAll = false;
            shape._isChanged = false;
        }
        if (!known->IsLaidOutForAll && known->LaidOutFor != program.Name()) LayOut(*known, shape, program);
    }
    static void Forget(const ShapeBuffer& shape) {
        const std::uint32_t number = std::exchange(shape._deviceName, 0);
        const GlShape* known = all.Shapes.Find(number);
        if (!known) return;
        glDeleteVertexArrays(1, &known->Array);
        glDeleteBuffers(1, &known->Vertices);
        glDeleteBuffers(1, &known->Indices);
        all.Shapes.Remove(number);
    }

private:
    static void LayOut(GlShape& known, const ShapeBuffer& shape, const Gl::Program& program) {
        constexpr GLuint inputs = 16;
        for (GLuint input = 0; input < inputs; ++input) glDisableVertexAttribArray(input);
        std::size_t stride = 0, offset = 0;
        for (const ShapeBuffer::Field& field : shape._layout) stride += static_cast<std::size_t>(field.Count) * (field.Bytes ? 1 : 4);
        glBindBuffer(GL_ARRAY_BUFFER, known.Vertices);
        known.IsLaidOutForAll = true;
        for (const ShapeBuffer::Field& field : shape._layout) {
            const GLint common = Gl::Program::CommonInputOf(field.Attribute);
            const GLint input = common >= 0 ? common : program.InputOf(field.Attribute);
            known.IsLaidOutForAll &= common >= 0;
            if (input >= 0)
                SetInput(static_cast<GLuint>(input), field.Count, field.Bytes ? GL_UNSIGNED_BYTE : GL_FLOAT, field.Bytes,
                         static_cast<GLsizei>(stride), offset);
            offset += static_cast<std::size_t>(field.Count) * (field.Bytes ? 1 : 4);
        }
        known.LaidOutFor = program.Name();
    }
};

void DeviceDrawing::Forget(const Mesh& mesh) { DeviceMeshes::Forget(mesh); }
void DeviceDrawing::Forget(const ShapeBuffer& shape) { DeviceShapes::Forget(shape); }

// ---- Programs

Gl::Program& DeviceDrawing::ProgramFor(const Shader& shader, std::uint32_t keywordBits, int pass, std::uint32_t switches) {
    if (shader._deviceOpening != Gl::Opening()) {
        shader._deviceOpening = Gl::Opening();
        shader._programs.clear();
    }
    const std::uint32_t variant = keywordBits | static_cast<std::uint32_t>(pass) << PassBit | switches << SwitchBit;
    for (const Shader::Program& known : shader._programs)
        if (known.Variant == variant) return all.Programs[static_cast<std::size_t>(known.Index)];
    shader._programs.push_back({variant, static_cast<int>(all.Programs.size())});
    return all.Programs.emplace_back(shader, keywordBits, pass, switches);
}

void DeviceDrawing::WarmUp(const Shader& shader, std::uint32_t keywordBits) {
    if (!Gl::Opening()) return;
    ProgramFor(shader, keywordBits, 0);
    if (!shader.Source().IsOpaque) return;
    ProgramFor(shader, keywordBits, 0, Gl::Skinned);
    if (!shader.Source().HasInk) return;
    for (const std::uint32_t form : {0u, Gl::Skinned}) {
        ProgramFor(shader, keywordBits, 0, form | Gl::Effects);
        ProgramFor(shader, keywordBits, 1, form);
        if (CurrentRenderSettings().Shadows == ShadowQuality::Disable) continue;
        ProgramFor(shader, keywordBits, 0, form | Gl::Shadows);
        ProgramFor(shader, keywordBits, 0, form | Gl::Shadows | Gl::Effects);
        ProgramFor(shader, keywordBits, 2, form);
    }
}

// ---- Drawing

namespace {

// In whole pixels of the light's picture, so that its edges stand still while the camera moves.
Mat4 ShadowViewOf(const CameraPicture& picture) {
    const Vec3 forward = -picture.LightDirection;
    const Vec3 side = std::abs(forward.y) > 0.99f ? Vec3(0, 0, 1) : Vec3(0, 1, 0);
    const Vec3 right = glm::normalize(glm::cross(side, forward)), up = glm::cross(forward, right);
    constexpr float pixel = 2 * ShadowReach / ShadowPixels, depth = 20;
    const auto row = [&](Vec3 axis, float reach) {
        const float middle = std::round(glm::dot(axis, picture.ShadowMiddle) / pixel) * pixel;
        return Vec4(axis, -middle) / reach;
    };
    return glm::transpose(Mat4(row(right, ShadowReach), row(up, ShadowReach), row(forward, depth), Vec4(0, 0, 0, 1)));
}

void SendCamera(const CameraPicture& picture, const ViewPoint& view) {
    CameraValues values{};
    values.ViewProjection = view.ViewProjection;
    values.Eye = view.Eye;
    values.Stroke = std::max(picture.Pixels.height / 1280, 0.6f);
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
    values.Pixels = picture.Pixels.Size();
    values.Corner = picture.Pixels.Min();
    values.ShadowStrength = picture.ShadowStrength;
    values.ShadowView = picture.ShadowStrength > 0 ? ShadowViewOf(picture) : Mat4(1);
    if (!all.CameraBuffer) glGenBuffers(1, &all.CameraBuffer);
    glBindBuffer(GL_UNIFORM_BUFFER, all.CameraBuffer);
    Upload(GL_UNIFORM_BUFFER, &values, sizeof values, GL_STREAM_DRAW);
    glBindBufferBase(GL_UNIFORM_BUFFER, 0, all.CameraBuffer);
}

void SetBox(const Rect& pixels) {
    const auto whole = [](float value) { return static_cast<GLint>(std::lround(value)); };
    glScissor(whole(pixels.x), whole(pixels.y), whole(pixels.width), whole(pixels.height));
}

// How solid things get soft edges; what canvases and sprites draw has its own.
enum class Edges { Own, Softened, Sampled };
Edges EdgesOf(const CameraPicture& picture, const DrawList& list) {
    if (list.Opaque().empty()) return Edges::Own;
    return !picture.Target && picture.ClearsColor && picture.CoversTarget ? Edges::Softened : Edges::Sampled;
}

void BindFrame(const CameraPicture& picture, Edges edges) {
    if (edges == Edges::Own) return DeviceTextures::BindPlain(picture.Target);
    if (edges == Edges::Sampled) return DeviceTextures::BindTarget(picture.Target, !picture.ClearsColor || !picture.CoversTarget);
    Gl::BeginSoftEdges(static_cast<GLsizei>(picture.Pixels.width), static_cast<GLsizei>(picture.Pixels.height));
}

void Begin(const CameraPicture& picture, Edges edges) {
    BindFrame(picture, edges);
    const Rect& pixels = picture.Pixels;
    glViewport(static_cast<GLint>(pixels.x), static_cast<GLint>(pixels.y), static_cast<GLsizei>(pixels.width),
               static_cast<GLsizei>(pixels.height));
    glEnable(GL_SCISSOR_TEST);
    SetBox(pixels);
    glDepthMask(GL_TRUE);
    const Color clear = picture.Background;
    glClearColor(clear.r * clear.a, clear.g * clear.a, clear.b * clear.a, clear.a);
    const GLbitfield color = picture.ClearsColor ? GL_COLOR_BUFFER_BIT : 0;
    if (edges == Edges::Own) {  // only solid things write depth
        if (color) glClear(color);
        return glDisable(GL_DEPTH_TEST);
    }
    glClear(GL_DEPTH_BUFFER_BIT | color);
    glEnable(GL_DEPTH_TEST);
    glDepthFunc(GL_LEQUAL);
}

void SendBones(Gl::Program& program, std::span<const Mat4> bones) {
    all.BoneRows.clear();
    for (const Mat4& bone : bones.first(std::min(bones.size(), MostBones)))
        for (int row = 0; row < 3; ++row) all.BoneRows.emplace_back(bone[0][row], bone[1][row], bone[2][row], bone[3][row]);
    program.SetBones(all.BoneRows);
}

void Use(Gl::Program& program) {
    if (program.ReadsBehind()) Gl::CopyPictureBehind();
    program.Use();
}

bool HasEffects(const DrawList::Entry& entry) {
    const Shader& shader = *entry.Look->Shader();
    return shader.HasEffects(entry.Look->Values()) || (entry.Block && shader.HasEffects(entry.Block->Values()));
}

void DrawMesh(const DrawList& list, const DrawList::Entry& entry, int pass, bool isClosed, std::uint32_t switches = 0) {
    const GlMesh& mesh = DeviceMeshes::Use(*entry.Mesh);
    if (static_cast<std::size_t>(entry.First) >= mesh.Parts.size()) return;
    const auto [count, offset] = mesh.Parts[static_cast<std::size_t>(entry.First)];
    if (!entry.Bones.empty()) switches |= Gl::Skinned;
    if (pass == 0 && HasEffects(entry)) switches |= Gl::Effects;
    Gl::Program& program = DeviceDrawing::ProgramFor(*entry.Look->Shader(), entry.Look->KeywordBits(), pass, switches);
    Use(program);
    program.SetPlace(list.PlaceOf(entry));
    program.SetValues(*entry.Look, entry.Block, entry.Picture);
    if (!entry.Bones.empty()) SendBones(program, entry.Bones);
    if (isClosed) glFrontFace(IsMirrored(entry.Bones.empty() ? list.PlaceOf(entry) : entry.Bones.data()) ? GL_CCW : GL_CW);
    glBindVertexArray(mesh.Array);
    glDrawElements(GL_TRIANGLES, count, mesh.IndexType, reinterpret_cast<const void*>(offset));
    CountDraw(count);
}

void MakeShadowPicture() {
    glGenTextures(1, &all.ShadowPicture);
    Gl::BindTexture(Gl::ShadowUnit, all.ShadowPicture);
    glActiveTexture(GL_TEXTURE0 + Gl::ShadowUnit);
    glTexStorage2D(GL_TEXTURE_2D, 1, GL_DEPTH_COMPONENT16, ShadowPixels, ShadowPixels);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
    glGenFramebuffers(1, &all.ShadowFrame);
    glBindFramebuffer(GL_FRAMEBUFFER, all.ShadowFrame);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, all.ShadowPicture, 0);
}

void DrawShadows(const DrawList& list) {
    if (!all.ShadowPicture) MakeShadowPicture();
    glBindFramebuffer(GL_FRAMEBUFFER, all.ShadowFrame);
    glViewport(0, 0, ShadowPixels, ShadowPixels);
    glDisable(GL_SCISSOR_TEST);
    glDisable(GL_BLEND);
    glDisable(GL_CULL_FACE);
    glEnable(GL_DEPTH_TEST);
    glDepthFunc(GL_LEQUAL);
    glDepthMask(GL_TRUE);
    glClear(GL_DEPTH_BUFFER_BIT);
    for (const std::uint64_t key : list.Opaque())
        if (const DrawList::Entry& entry = list.At(key); entry.CastsShadows && entry.Look->Shader()->Source().HasInk)
            DrawMesh(list, entry, 2, false);
    Gl::BindTexture(Gl::ShadowUnit, all.ShadowPicture);
}

void DrawOpaque(const DrawList& list, bool hasShadows) {
    glDisable(GL_BLEND);
    glEnable(GL_CULL_FACE);
    glCullFace(GL_BACK);
    for (const std::uint64_t key : list.Opaque())
        if (const DrawList::Entry& entry = list.At(key); entry.Form == DrawList::Entry::Kind::Mesh)
            DrawMesh(list, entry, 0, true, hasShadows ? Gl::Shadows : 0);
    glCullFace(GL_FRONT);
    for (const std::uint64_t key : list.Opaque())
        if (const DrawList::Entry& entry = list.At(key); entry.Form == DrawList::Entry::Kind::Mesh && entry.Look->Shader()->DrawsInk())
            DrawMesh(list, entry, 1, true);
    glDisable(GL_CULL_FACE);
}

void DrawOnScreen(const Material& look, int pass, const Texture* picture) {
    Gl::Program& program = DeviceDrawing::ProgramFor(*look.Shader(), look.KeywordBits(), pass);
    program.Use();
    program.SetValues(look, nullptr, picture);
    if (!all.Nothing) glGenVertexArrays(1, &all.Nothing);
    glBindVertexArray(all.Nothing);
    glDrawArrays(GL_TRIANGLES, 0, 3);
    CountDraw(3);
}

// Copies the corners in the order in which they are drawn, so that neighbours of one kind are one call.
void SendQuads(const DrawList& list) {
    all.Corners.clear();
    for (const std::uint64_t key : list.Blended()) {
        const DrawList::Entry& entry = list.At(key);
        if (entry.Form != DrawList::Entry::Kind::Quads) continue;
        const auto corners = list.Corners().subspan(static_cast<std::size_t>(entry.First) * 4, static_cast<std::size_t>(entry.Count) * 4);
        all.Corners.insert(all.Corners.end(), corners.begin(), corners.end());
    }
    if (all.Corners.empty()) return;

    if (!all.QuadArray) {
        glGenVertexArrays(1, &all.QuadArray);
        glGenBuffers(1, &all.QuadVertices);
        glGenBuffers(1, &all.QuadIndices);
        glBindVertexArray(all.QuadArray);
        glBindBuffer(GL_ARRAY_BUFFER, all.QuadVertices);
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, all.QuadIndices);
        SetInput(Gl::InputPosition, 3, GL_FLOAT, false, sizeof(FlatVertex), offsetof(FlatVertex, Position));
        SetInput(Gl::InputColor, 4, GL_UNSIGNED_BYTE, true, sizeof(FlatVertex), offsetof(FlatVertex, Color));
        SetInput(Gl::InputCoordinates, 2, GL_FLOAT, false, sizeof(FlatVertex), offsetof(FlatVertex, Coordinates));
    }
    glBindVertexArray(all.QuadArray);
    const int quads = static_cast<int>(all.Corners.size() / 4);
    if (quads > all.QuadIndexCount) {
        all.QuadIndexCount = static_cast<int>(std::bit_ceil(static_cast<unsigned>(std::max(quads, 1024))));
        std::vector<std::uint32_t> indices;
        for (std::uint32_t corner = 0; corner < static_cast<std::uint32_t>(all.QuadIndexCount) * 4; corner += 4)
            indices.insert(indices.end(), {corner, corner + 1, corner + 2, corner, corner + 2, corner + 3});
        Upload(GL_ELEMENT_ARRAY_BUFFER, indices.data(), indices.size() * 4, GL_STATIC_DRAW);
    }
    glBindBuffer(GL_ARRAY_BUFFER, all.QuadVertices);
    Upload(GL_ARRAY_BUFFER, all.Corners.data(), all.Corners.size() * sizeof(FlatVertex), GL_STREAM_DRAW);
}

bool AreOneCall(const DrawList::Entry& a, const DrawList::Entry& b) {
    return b.Form == DrawList::Entry::Kind::Quads && a.Look == b.Look && a.Picture == b.Picture && !a.Block && !b.Block && a.Frame < 0 &&
           b.Frame < 0;
}

void DrawQuads(const DrawList& list, const DrawList::Entry& entry, int first, int count) {
    Gl::Program& program = DeviceDrawing::ProgramFor(*entry.Look->Shader(), entry.Look->KeywordBits(), 0);
    Use(program);
    program.SetPlace(list.PlaceOf(entry));
    if (const DrawList::OwnFrame* frame = list.FrameOf(entry)) program.SetExtent(frame->Extent);
    program.SetValues(*entry.Look, entry.Block, entry.Picture);
    glBindVertexArray(all.QuadArray);
    glDrawElements(GL_TRIANGLES, count * 6, GL_UNSIGNED_INT, reinterpret_cast<const void*>(std::size_t(first) * 24));
    CountDraw(count * 6);
}

void DrawShape(const DrawList& list, const DrawList::Entry& entry) {
    Gl::Program& program = DeviceDrawing::ProgramFor(*entry.Look->Shader(), entry.Look->KeywordBits(), 0);
    Use(program);
    program.SetPlace(list.PlaceOf(entry));
    program.SetValues(*entry.Look, entry.Block, entry.Picture);
    DeviceShapes::Use(*entry.Shape, program);
    glDrawElements(GL_TRIANGLES, entry.Count, GL_UNSIGNED_SHORT, reinterpret_cast<const void*>(std::size_t(entry.First) * 2));
    CountDraw(entry.Count);
}

void DrawBlended(const CameraPicture& picture, const DrawList& list) {
    SendQuads(list);
    glDepthMask(GL_FALSE);
    glEnable(GL_BLEND);
    const std::span<const std::uint64_t> keys = list.Blended();
    int quad = 0;
    for (std::size_t i = 0; i < keys.size(); ++i) {
        const DrawList::Entry& entry = list.At(keys[i]);
        SetBlending(*entry.Look);
        const DrawList::OwnFrame* frame = list.FrameOf(entry);
        if (frame && frame->HasClip) SetBox(frame->Clip);
        if (entry.Form == DrawList::Entry::Kind::Quads) {
            int count = entry.Count;
            for (; i + 1 < keys.size() && AreOneCall(entry, list.At(keys[i + 1])); ++i) count += list.At(keys[i + 1]).Count;
            DrawQuads(list, entry, quad, count);
            quad += count;
        } else if (entry.Form == DrawList::Entry::Kind::Mesh) {
            DrawMesh(list, entry, 0, false);
        } else {
            DrawShape(list, entry);
        }
        if (frame && frame->HasClip) SetBox(picture.Pixels);
    }
    glDisable(GL_BLEND);
}

}  // namespace

DrawCounts DeviceDrawing::Draw(const CameraPicture& picture, const DrawList& list) {
    if (!Gl::Opening()) return {};
    all.Counts = {};
    SendCamera(picture, list.View());
    if (picture.ShadowStrength > 0) DrawShadows(list);
    const Edges edges = EdgesOf(picture, list);
    Begin(picture, edges);
    DrawOpaque(list, picture.ShadowStrength > 0);
    if (picture.Sky && picture.Sky->Shader()) DrawOnScreen(*picture.Sky, 0, nullptr);
    DrawBlended(picture, list);
    glDepthMask(GL_TRUE);
    glDisable(GL_SCISSOR_TEST);
    if (edges == Edges::Softened) Gl::FinishSoftEdges();
    if (edges == Edges::Sampled) DeviceTextures::FinishTarget(picture.Target);
    return all.Counts;
}

void DeviceDrawing::Copy(const Texture* from, const RenderTexture* to, const Material& through, int pass, Vec2 size) {
    if (!Gl::Opening() || !through.Shader()) return;
    if (from) DeviceTextures::Use(*from);
    DeviceTextures::BindPlain(to);
    glViewport(0, 0, static_cast<GLsizei>(size.x), static_cast<GLsizei>(size.y));
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_BLEND);
    SendCamera({.Pixels = {0, 0, size.x, size.y}}, {});
    DrawOnScreen(through, pass, from);
}

static void DrawOverAll(const Material& look, const Texture* picture) {
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_BLEND);
    glDisable(GL_SCISSOR_TEST);
    DrawOnScreen(look, 0, picture);
}
void Gl::DrawPicture(const Texture& picture) { DrawOverAll(*CopyMaterial(), &picture); }
void Gl::DrawThrough(const Material& look) { DrawOverAll(look, nullptr); }

void Gl::ForgetDrawing() { all = {}; }

}  // namespace Engine
