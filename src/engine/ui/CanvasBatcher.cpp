#include "engine/ui/CanvasBatcher.h"

#include <glm/gtc/quaternion.hpp>

#include "engine/render/Shader.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasMaterial.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/RectMask.h"

namespace Engine {
namespace {

using Corner = CanvasShape::Corner;

constexpr int IndicesPerQuad = 6;  // two triangles

std::uint8_t MultiplyByte(std::uint8_t value, float factor) { return static_cast<std::uint8_t>(static_cast<float>(value) * factor + 0.5f); }

Rgba8 InterpolateColor(Rgba8 a, Rgba8 b, float t) {
    const auto interpolate = [t](std::uint8_t from, std::uint8_t to) {
        constexpr float rounding = 0.5f;  // the cast cuts off the fraction
        const auto start = static_cast<float>(from), end = static_cast<float>(to);
        return static_cast<std::uint8_t>(start + (end - start) * t + rounding);
    };
    Rgba8 color;
    color.r = interpolate(a.r, b.r);
    color.g = interpolate(a.g, b.g);
    color.b = interpolate(a.b, b.b);
    color.a = interpolate(a.a, b.a);
    return color;
}

bool IsVisible(const Corner (&quad)[4]) {
    for (const Corner& corner : quad)
        if (corner.Color.a != 0 || corner.Outline.a != 0) return true;
    return false;
}

// Large quads without glyphs get a cheaper material that does not sample the glyph texture.
Ref<Material> MaterialFor(const Corner (&quad)[4]) {
    constexpr float minLargeArea = 1080 * 1920 / 12.0f;  // a twelfth of the area of the default Canvas::ReferenceSize()
    const Vec3 edgeProduct = glm::cross(quad[1].Position - quad[0].Position, quad[3].Position - quad[0].Position);
    const float squaredArea = glm::dot(edgeProduct, edgeProduct);  // the length of the cross product is the area of a parallelogram
    const bool isLarge = squaredArea > minLargeArea * minLargeArea;
    if (quad[0].IsGlyph || !isLarge) return DefaultUiMaterial();
    return quad[0].IsSolidColor ? SolidColorUiMaterial() : TextureUiMaterial();
}

// Returns the indices for a number of quads with four vertices each.
std::span<const std::uint16_t> QuadIndices(int quadCount) {
    static const std::vector<std::uint16_t> allIndices = [] {
        std::vector<std::uint16_t> indices;
        indices.reserve(CanvasBatcher::MaxQuadsPerBuffer * IndicesPerQuad);
        for (int quad = 0; quad < CanvasBatcher::MaxQuadsPerBuffer; ++quad)
            for (int corner : {0, 1, 2, 0, 2, 3}) indices.push_back(static_cast<std::uint16_t>(quad * 4 + corner));
        return indices;
    }();
    return {allIndices.data(), static_cast<std::size_t>(quadCount) * IndicesPerQuad};
}

// Returns the index of the first buffer that is not full. Adds a buffer if necessary.
template <class QuadBuffers> std::size_t FindBufferWithSpace(QuadBuffers& buffers) {
    std::size_t index = 0;
    while (index < buffers.size() && buffers[index].Vertices.size() >= CanvasBatcher::MaxQuadsPerBuffer * 4) ++index;
    if (index == buffers.size()) buffers.emplace_back();
    return index;
}

template <class QuadBuffers> void CopyToGpu(QuadBuffers& buffers, std::span<const VertexField> layout) {
    for (auto& buffer : buffers) {
        if (buffer.Vertices.empty()) continue;
        const int quadCount = static_cast<int>(buffer.Vertices.size() / 4);
        buffer.GpuBuffer.Fill(layout, std::as_bytes(std::span(buffer.Vertices)), QuadIndices(quadCount));
    }
}

constexpr VertexField CornerLayout[] = {
    {"Position", 3}, {"TextureCoordinates", 2}, {"Color", 4, true}, {"Outline", 4, true}, {"Kind", 4, true}};
constexpr VertexField CanvasVertexLayout[] = {{"Position", 3},
                                              {"Normal", 3},
                                              {"Tangent", 4},
                                              {"Color", 4, true},
                                              {"TextureCoordinates", 4},
                                              {"TextureCoordinates1", 4},
                                              {"TextureCoordinates2", 4},
                                              {"TextureCoordinates3", 4}};

}  // namespace

// ---- Functions for CanvasClip::ClipQuad()

Corner Interpolate(const Corner& a, const Corner& b, float t) {
    Corner result = a;
    result.Position += (b.Position - a.Position) * t;
    result.UV += (b.UV - a.UV) * t;
    result.Color = InterpolateColor(a.Color, b.Color, t);
    result.Outline = InterpolateColor(a.Outline, b.Outline, t);
    return result;
}

Corner MultiplyAlpha(Corner corner, float factor) {
    corner.Color.a = MultiplyByte(corner.Color.a, factor);
    corner.Outline.a = MultiplyByte(corner.Outline.a, factor);
    return corner;
}

CanvasVertex Interpolate(const CanvasVertex& a, const CanvasVertex& b, float t) {
    CanvasVertex result = a;
    result.Position += (b.Position - a.Position) * t;
    result.Normal += (b.Normal - a.Normal) * t;
    result.Tangent += (b.Tangent - a.Tangent) * t;
    result.Color = InterpolateColor(a.Color, b.Color, t);
    for (int i = 0; i < 4; ++i) result.UV[i] += (b.UV[i] - a.UV[i]) * t;
    return result;
}

CanvasVertex MultiplyAlpha(CanvasVertex vertex, float factor) {
    vertex.Color.a = MultiplyByte(vertex.Color.a, factor);
    return vertex;
}

// ---- Matrices

CanvasMatrix CanvasMatrix::ForChild(const Transform& child) const {
    CanvasMatrix childMatrix;
    childMatrix.Origin = PointToCanvas(child.LocalPosition());

    // Rotate and scale the axes. Without a rotation, scaling is enough.
    const Vec3 scale = child.LocalScale();
    const Quat rotation = child.LocalRotation();
    const Quat noRotation(1, 0, 0, 0);
    if (rotation != noRotation) {
        childMatrix.AxisX = VectorToCanvas(rotation * Vec3(scale.x, 0, 0));
        childMatrix.AxisY = VectorToCanvas(rotation * Vec3(0, scale.y, 0));
        childMatrix.AxisZ = VectorToCanvas(rotation * Vec3(0, 0, scale.z));
    } else {
        childMatrix.AxisX = AxisX * scale.x;
        childMatrix.AxisY = AxisY * scale.y;
        childMatrix.AxisZ = AxisZ * scale.z;
    }
    return childMatrix;
}

static CanvasVertex ToCanvasSpace(CanvasVertex vertex, const CanvasMatrix& localToCanvas) {
    vertex.Position = localToCanvas.PointToCanvas(vertex.Position);
    vertex.Normal = localToCanvas.VectorToCanvas(vertex.Normal);
    vertex.Tangent = Vec4(localToCanvas.VectorToCanvas(Vec3(vertex.Tangent)), vertex.Tangent.w);
    return vertex;
}

// ---- Building the draw calls

void CanvasBatcher::Rebuild(Canvas& root) {
    _root = &root;
    _drawCallCount = 0;
    ++_rebuildCount;
    for (auto& buffer : _buffers) buffer.Vertices.clear();
    for (auto& buffer : _ownMaterialBuffers) buffer.Vertices.clear();

    Context rootContext;
    rootContext.SortingLayer = root.SortingLayer();
    AddObject(root.GetTransform(), rootContext);

    RemoveLastDrawCallIfEmpty();
    SetDrawCallTextures();
    CopyToGpu(_buffers, CornerLayout);
    CopyToGpu(_ownMaterialBuffers, CanvasVertexLayout);
}

void CanvasBatcher::SetDrawCallTextures() {
    static const int mainTexture = Shader::Property("_MainTex");
    for (int i = 0; i < _drawCallCount; ++i) {
        DrawCall& call = _drawCalls[static_cast<std::size_t>(i)];
        call.PropertyOverrides.Clear();
        if (call.Texture) call.PropertyOverrides.Set(mainTexture, call.Texture);
    }
}

void CanvasBatcher::AddObject(Transform& object, const Context& parentContext) {
    Context context = parentContext;
    const bool isRoot = &object == &_root->GetTransform();
    if (!isRoot) context.LocalToCanvas = parentContext.LocalToCanvas.ForChild(object);

    if (RectTransform* rectangle = RectTransform::From(&object)) {
        const bool areChildrenVisible = AddRectangle(*rectangle, context);
        if (!areChildrenVisible) return;
    } else {
        // A RectTransform marks its canvas when it moves, but a plain Transform has to be watched.
        WatchPose(object, PoseWatcher::Canvas);
    }

    for (Transform& child : object.Children())
        if (child.GetSceneObject().IsActive()) AddObject(child, context);
}

// Adds the graphics of an object, and changes the context for its children. Returns false if the children are invisible.
bool CanvasBatcher::AddRectangle(RectTransform& rectangle, Context& context) {
    const RectTransform::UiComponents& components = rectangle.GetUiComponents();
    const bool isNestedCanvas = components.Canvas && &rectangle != &_root->GetTransform();
    if (isNestedCanvas) {
        if (!components.Canvas->IsEnabled()) return false;
        context.SortingLayer = components.Canvas->SortingLayer();
    }
    if (components.CanvasGroup) {
        context.Alpha *= components.CanvasGroup->Alpha();
        if (context.Alpha <= 0) return false;
    }

    for (Graphic* graphic = components.FirstGraphic; graphic; graphic = graphic->NextOnObject()) AddGraphic(*graphic, context);

    // The mask clips the descendants, but not the graphics of its own object, which were added above.
    if (components.RectMask) {
        context.Clip.Intersect(components.RectMask->ClipInCanvas(context.LocalToCanvas));
        context.IsClipped = true;
        if (context.Clip.IsEmpty()) return false;
    }
    return true;
}

static void MoveQuadToCanvas(Corner (&quad)[4], const CanvasMatrix& localToCanvas, float alpha) {
    for (Corner& corner : quad) {
        corner.Position = localToCanvas.PointToCanvas(corner.Position);
        if (alpha < 1) corner = MultiplyAlpha(corner, alpha);
    }
}

static void MoveQuadToCanvas(CanvasVertex (&quad)[4], const CanvasMatrix& localToCanvas, float alpha) {
    for (CanvasVertex& vertex : quad) vertex = MultiplyAlpha(ToCanvasSpace(vertex, localToCanvas), alpha);
}

static std::size_t FirstCornerOf(const CanvasShape::TextureRange& range) { return static_cast<std::size_t>(range.FirstQuad) * 4; }

// Returns the corners of all quads before the first texture range.
static std::span<const Corner> CornersWithoutTexture(const CanvasShape& shape) {
    const std::span<const Corner> corners = shape.Corners();
    const std::vector<CanvasShape::TextureRange>& ranges = shape.TextureRanges();
    return ranges.empty() ? corners : corners.first(FirstCornerOf(ranges.front()));
}

// Returns the corners from the start of a texture range up to the next range or, for the last range, up to the end of the shape.
static std::span<const Corner> CornersInRange(const CanvasShape& shape, std::size_t rangeIndex) {
    const std::vector<CanvasShape::TextureRange>& ranges = shape.TextureRanges();
    const bool isLast = rangeIndex + 1 == ranges.size();
    const std::size_t start = FirstCornerOf(ranges[rangeIndex]);
    const std::size_t end = isLast ? shape.Corners().size() : FirstCornerOf(ranges[rangeIndex + 1]);
    return std::span(shape.Corners()).subspan(start, end - start);
}

void CanvasBatcher::AddGraphic(Graphic& graphic, const Context& context) {
    const CanvasShape& shape = graphic.Shape();
    const bool hasVertexStream = shape.Stream().Count() > 0;  // only graphics with their own material have a vertex stream
    if (hasVertexStream) AddGraphicWithOwnMaterial(graphic, shape, context);

    const Ref<Engine::Texture> noTexture;
    AddQuads(CornersWithoutTexture(shape), noTexture, context);
    const std::vector<CanvasShape::TextureRange>& ranges = shape.TextureRanges();
    for (std::size_t i = 0; i < ranges.size(); ++i) AddQuads(CornersInRange(shape, i), ranges[i].Texture, context);
}

void CanvasBatcher::AddQuads(std::span<const Corner> corners, const Ref<Engine::Texture>& texture, const Context& context) {
    const float alpha = std::min(context.Alpha, 1.f);
    for (std::size_t i = 0; i < corners.size(); i += 4) {
        Corner quad[4] = {corners[i], corners[i + 1], corners[i + 2], corners[i + 3]};
        MoveQuadToCanvas(quad, context.LocalToCanvas, alpha);
        if (!IsVisible(quad)) continue;

        const bool isSprite = !quad[0].IsSolidColor && !quad[0].IsGlyph;
        JoinOrStartDrawCall({.UsesOwnMaterial = false,
                             .Material = MaterialFor(quad),
                             .Texture = isSprite ? texture : Ref<Engine::Texture>(),
                             .SortingLayer = context.SortingLayer});
        AddClippedQuad(_buffers, quad, context);
    }
}

void CanvasBatcher::AddGraphicWithOwnMaterial(Graphic& graphic, const CanvasShape& shape, const Context& context) {
    JoinOrStartDrawCall(
        {.UsesOwnMaterial = true, .Material = graphic.Material(), .Texture = shape.StreamTexture(), .SortingLayer = context.SortingLayer});

    const VertexStream& vertices = shape.Stream();
    const float alpha = std::min(context.Alpha, 1.f);
    vertices.ForEachQuad([&](int a, int b, int c, int d) {
        CanvasVertex quad[4] = {vertices.Get(a), vertices.Get(b), vertices.Get(c), vertices.Get(d)};
        MoveQuadToCanvas(quad, context.LocalToCanvas, alpha);
        AddClippedQuad(_ownMaterialBuffers, quad, context);
    });
}

// ---- Draw calls

// Returns true if quads with these settings can be drawn by the same draw call.
static bool CanShareDrawCall(const CanvasBatcher::DrawSettings& a, const CanvasBatcher::DrawSettings& b) {
    const bool hasSameMaterial = a.UsesOwnMaterial == b.UsesOwnMaterial && a.Material == b.Material;
    // Solid rectangles and glyphs have no texture of their own, so they can join quads with any texture.
    const bool canShareTexture = !a.Texture || !b.Texture || a.Texture == b.Texture;
    return hasSameMaterial && canShareTexture && a.SortingLayer == b.SortingLayer;
}

void CanvasBatcher::JoinOrStartDrawCall(const DrawSettings& settings) {
    const bool canJoin = _drawCallCount > 0 && CanShareDrawCall(LastDrawCall(), settings);
    if (canJoin) {
        if (settings.Texture) LastDrawCall().Texture = settings.Texture;
        return;
    }
    RemoveLastDrawCallIfEmpty();
    StartDrawCall(settings);
}

void CanvasBatcher::StartDrawCall(const DrawSettings& settings) {
    // Reuse the draw calls of earlier rebuilds to avoid allocations.
    const bool hasUnusedDrawCall = static_cast<std::size_t>(_drawCallCount) < _drawCalls.size();
    if (!hasUnusedDrawCall) _drawCalls.emplace_back();
    ++_drawCallCount;

    DrawCall& call = LastDrawCall();  // Rebuild() sets the PropertyOverrides at the end
    call.UsesOwnMaterial = settings.UsesOwnMaterial;
    call.Material = settings.Material;
    call.Texture = settings.Texture;
    call.SortingLayer = settings.SortingLayer;
    call.BufferIndex = 0;
    call.FirstQuad = 0;
    call.QuadCount = 0;
}

// A draw call has no quads if, for example, a mask hides all of them.
void CanvasBatcher::RemoveLastDrawCallIfEmpty() {
    if (_drawCallCount > 0 && LastDrawCall().QuadCount == 0) --_drawCallCount;
}

// Returns the last draw call. If its quads are in another buffer, first starts a new draw call with the same settings. `quadIndex` is the
// index of the next quad within the buffer.
CanvasBatcher::DrawCall& CanvasBatcher::DrawCallForNextQuad(int bufferIndex, int quadIndex) {
    const DrawCall& last = LastDrawCall();
    const bool usesOtherBuffer = last.QuadCount > 0 && last.BufferIndex != bufferIndex;
    if (usesOtherBuffer) {
        const DrawSettings settings = last;  // a copy, because StartDrawCall() may move the draw calls in memory
        StartDrawCall(settings);
    }

    DrawCall& call = LastDrawCall();
    const bool isFirstQuad = call.QuadCount == 0;
    if (isFirstQuad) {
        call.BufferIndex = bufferIndex;
        call.FirstQuad = quadIndex;
    }
    return call;
}

template <class Vertex> void CanvasBatcher::AddClippedQuad(QuadBuffers<Vertex>& buffers, const Vertex (&quad)[4], const Context& context) {
    const auto addQuad = [&](const Vertex& a, const Vertex& b, const Vertex& c, const Vertex& d) { AddQuad(buffers, a, b, c, d); };
    if (context.IsClipped)
        context.Clip.ClipQuad(quad, addQuad);
    else
        addQuad(quad[0], quad[1], quad[2], quad[3]);
}

template <class Vertex>
void CanvasBatcher::AddQuad(QuadBuffers<Vertex>& buffers, const Vertex& a, const Vertex& b, const Vertex& c, const Vertex& d) {
    const std::size_t bufferIndex = FindBufferWithSpace(buffers);
    std::vector<Vertex>& vertices = buffers[bufferIndex].Vertices;
    const int quadIndex = static_cast<int>(vertices.size() / 4);
    DrawCall& call = DrawCallForNextQuad(static_cast<int>(bufferIndex), quadIndex);
    vertices.insert(vertices.end(), {a, b, c, d});
    ++call.QuadCount;
}

// ---- Results

int CanvasBatcher::QuadCount() const {
    int count = 0;
    for (const DrawCall& call : DrawCalls()) count += call.QuadCount;
    return count;
}

std::span<const Corner> CanvasBatcher::Corners() const {
    if (_buffers.empty()) return {};
    return _buffers.front().Vertices;
}

void CanvasBatcher::AddToDrawList(const Mat4& toWorld, float depth, DrawList& drawList) const {
    for (const DrawCall& call : DrawCalls()) {
        if (call.QuadCount == 0) continue;
        const auto bufferIndex = static_cast<std::size_t>(call.BufferIndex);
        const ShapeBuffer& buffer = call.UsesOwnMaterial ? _ownMaterialBuffers[bufferIndex].GpuBuffer : _buffers[bufferIndex].GpuBuffer;
        const int firstIndex = call.FirstQuad * IndicesPerQuad, indexCount = call.QuadCount * IndicesPerQuad;
        const Rect* clip = nullptr;  // the quads are clipped already
        drawList.Add(buffer, firstIndex, indexCount, call.Material, toWorld, call.SortingLayer, depth, clip, &call.PropertyOverrides);
    }
}

}  // namespace Engine
