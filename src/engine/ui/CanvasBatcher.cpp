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

std::uint8_t Times(std::uint8_t value, float factor) { return static_cast<std::uint8_t>(static_cast<float>(value) * factor + 0.5f); }

Rgba8 MixedColor(Rgba8 a, Rgba8 b, float t) {
    const auto mix = [t](std::uint8_t from, std::uint8_t to) {
        return static_cast<std::uint8_t>(static_cast<float>(from) + (static_cast<float>(to) - static_cast<float>(from)) * t + 0.5f);
    };
    Rgba8 mixed;
    mixed.r = mix(a.r, b.r), mixed.g = mix(a.g, b.g), mixed.b = mix(a.b, b.b), mixed.a = mix(a.a, b.a);
    return mixed;
}

bool IsVisible(const Corner (&quad)[4]) {
    for (const Corner& corner : quad)
        if (corner.Color.a != 0 || corner.Outline.a != 0) return true;
    return false;
}

// Large quads without glyphs get a cheaper material that does not sample the glyph texture, although that may need another draw call.
bool IsLarge(const Corner (&quad)[4]) {
    constexpr float minArea = 1080 * 1920 / 50.0f;  // a fiftieth of the screen
    // The length of the normal is the quad's area.
    const Vec3 normal = glm::cross(quad[1].Position - quad[0].Position, quad[3].Position - quad[0].Position);
    return quad[0].IsGlyph == 0 && glm::dot(normal, normal) > minArea * minArea;
}

Ref<Material> MaterialFor(const Corner (&quad)[4]) {
    if (!IsLarge(quad)) return DefaultUiMaterial();
    return quad[0].IsSolidColor ? SolidColorUiMaterial() : TextureUiMaterial();
}

// The index buffer for this number of quads. Each quad has four corners and two triangles.
std::span<const std::uint16_t> QuadIndices(int count) {
    static const std::vector<std::uint16_t> indices = [] {
        std::vector<std::uint16_t> all;
        all.reserve(CanvasBatcher::MaxQuadsPerBuffer * 6);
        for (int quad = 0; quad < CanvasBatcher::MaxQuadsPerBuffer; ++quad)
            for (int corner : {0, 1, 2, 0, 2, 3}) all.push_back(static_cast<std::uint16_t>(quad * 4 + corner));
        return all;
    }();
    return {indices.data(), static_cast<std::size_t>(count) * 6};
}

constexpr VertexField Fields[] = {{"Position", 3}, {"Coordinates", 2}, {"Color", 4, true}, {"Outline", 4, true}, {"Kind", 4, true}};
constexpr VertexField WideFields[] = {{"Position", 3},    {"Normal", 3},       {"Tangent", 4},      {"Color", 4, true},
                                      {"Coordinates", 4}, {"Coordinates1", 4}, {"Coordinates2", 4}, {"Coordinates3", 4}};

}  // namespace

Corner Interpolate(const Corner& a, const Corner& b, float t) {
    Corner mixed = a;
    mixed.Position += (b.Position - a.Position) * t;
    mixed.UV += (b.UV - a.UV) * t;
    mixed.Color = MixedColor(a.Color, b.Color, t);
    mixed.Outline = MixedColor(a.Outline, b.Outline, t);
    return mixed;
}

Corner MultiplyAlpha(Corner corner, float visibility) {
    corner.Color.a = Times(corner.Color.a, visibility);
    corner.Outline.a = Times(corner.Outline.a, visibility);
    return corner;
}

CanvasBatcher::OwnMaterialVertex Interpolate(const CanvasBatcher::OwnMaterialVertex& a, const CanvasBatcher::OwnMaterialVertex& b,
                                             float t) {
    CanvasBatcher::OwnMaterialVertex mixed = a;
    mixed.Position += (b.Position - a.Position) * t;
    mixed.Normal += (b.Normal - a.Normal) * t;
    mixed.Tangent += (b.Tangent - a.Tangent) * t;
    mixed.Color = MixedColor(a.Color, b.Color, t);
    for (int i = 0; i < 4; ++i) mixed.UV[i] += (b.UV[i] - a.UV[i]) * t;
    return mixed;
}

CanvasBatcher::OwnMaterialVertex MultiplyAlpha(CanvasBatcher::OwnMaterialVertex corner, float visibility) {
    corner.Color.a = Times(corner.Color.a, visibility);
    return corner;
}

CanvasMatrix CanvasMatrix::ForChild(const Transform& child) const {
    const Vec3 scale = child.LocalScale();
    const Quat rotation = child.LocalRotation();
    CanvasMatrix toCanvas;
    toCanvas.Origin = Point(child.LocalPosition());
    if (rotation == Quat(1, 0, 0, 0)) {
        toCanvas.X = X * scale.x;
        toCanvas.Y = Y * scale.y;
        toCanvas.Z = Z * scale.z;
    } else {
        toCanvas.X = Direction(rotation * Vec3(scale.x, 0, 0));
        toCanvas.Y = Direction(rotation * Vec3(0, scale.y, 0));
        toCanvas.Z = Direction(rotation * Vec3(0, 0, scale.z));
    }
    return toCanvas;
}

void CanvasBatcher::Rebuild(Canvas& root) {
    _root = &root;
    _callCount = 0;
    ++_rebuildCount;
    for (auto& sheet : _buffers) sheet.Corners.clear();
    for (auto& sheet : _ownMaterialBuffers) sheet.Corners.clear();

    Context rootContext;
    rootContext.SortingLayer = root.SortingLayer();
    Visit(root.GetTransform(), rootContext);
    if (_callCount > 0 && _calls[static_cast<std::size_t>(_callCount - 1)].Count == 0) --_callCount;

    static const int mainTexture = Shader::Property("_MainTex");
    for (int i = 0; i < _callCount; ++i) {
        DrawCall& call = _calls[static_cast<std::size_t>(i)];
        call.PropertyOverrides.Clear();
        if (call.Texture) call.PropertyOverrides.Set(mainTexture, call.Texture);
    }

    const auto fill = [](auto& sheets, std::span<const VertexField> fields) {
        for (auto& sheet : sheets)
            if (!sheet.Corners.empty())
                sheet.Buffer.Fill(fields, std::as_bytes(std::span(sheet.Corners)), QuadIndices(static_cast<int>(sheet.Corners.size() / 4)));
    };
    fill(_buffers, Fields);
    fill(_ownMaterialBuffers, WideFields);
}

void CanvasBatcher::Visit(Transform& object, const Context& parentContext) {
    const bool isRoot = &object == &_root->GetTransform();
    Context context = parentContext;
    if (!isRoot) context.ToCanvas = parentContext.ToCanvas.ForChild(object);
    if (RectTransform* rectangle = RectTransform::From(&object)) {
        const RectTransform::UiParts& parts = rectangle->Parts();
        if (parts.Canvas && !isRoot) {
            if (!parts.Canvas->IsEnabled()) return;
            context.SortingLayer = parts.Canvas->SortingLayer();
        }
        if (parts.Group) {
            context.Alpha *= parts.Group->Alpha();
            if (context.Alpha <= 0) return;  // hidden windows may stay active, because they cost nothing here
        }
        for (Graphic* graphic = parts.FirstGraphic; graphic; graphic = graphic->NextOnObject()) Draw(*graphic, context);
        if (parts.Mask) {
            context.Clip.Intersect(parts.Mask->ClipIn(context.ToCanvas));
            context.IsClipped = true;
            if (context.Clip.IsEmpty()) return;
        }
    } else {
        WatchPose(object, PoseWatch::Canvas);  // a RectTransform marks its canvas itself when it moves
    }
    for (Transform& child : object.Children())
        if (child.GetSceneObject().IsActive()) Visit(child, context);
}

CanvasBatcher::DrawCall& CanvasBatcher::BeginQuads(bool isWide, Ref<Engine::Material> material, Ref<Engine::Texture> texture, int layer) {
    if (_callCount > 0) {
        DrawCall& last = _calls[static_cast<std::size_t>(_callCount - 1)];
        const bool canJoin = last.UsesOwnMaterial == isWide && last.SortingLayer == layer && last.Material == material &&
                             (!texture || !last.Texture || last.Texture == texture);
        if (canJoin) {
            if (texture) last.Texture = texture;
            return last;
        }
        if (last.Count == 0) --_callCount;
    }
    if (static_cast<std::size_t>(_callCount) == _calls.size()) _calls.emplace_back();
    DrawCall& call = _calls[static_cast<std::size_t>(_callCount++)];
    call.UsesOwnMaterial = isWide;
    call.BufferIndex = call.First = call.Count = 0;
    call.SortingLayer = layer;
    call.Material = material;
    call.Texture = texture;
    return call;
}

template <class Vertex>
void CanvasBatcher::AddQuad(QuadBuffers<Vertex>& sheets, const Vertex& a, const Vertex& b, const Vertex& c, const Vertex& d) {
    DrawCall* call = &_calls[static_cast<std::size_t>(_callCount - 1)];
    std::size_t sheet = 0;
    while (sheet < sheets.size() && sheets[sheet].Corners.size() >= MaxQuadsPerBuffer * 4) ++sheet;
    if (sheet == sheets.size()) sheets.emplace_back();
    std::vector<Vertex>& corners = sheets[sheet].Corners;
    if (call->Count == 0) {
        call->BufferIndex = static_cast<int>(sheet);
        call->First = static_cast<int>(corners.size() / 4);
    } else if (call->BufferIndex !=
               static_cast<int>(sheet)) {  // the call's sheet is full, so a copy of the call continues in the next sheet
        const DrawCall previous = *call;
        if (static_cast<std::size_t>(_callCount) == _calls.size()) _calls.emplace_back();
        call = &_calls[static_cast<std::size_t>(_callCount++)];
        *call = previous;
        call->BufferIndex = static_cast<int>(sheet);
        call->First = call->Count = 0;
    }
    corners.insert(corners.end(), {a, b, c, d});
    ++call->Count;
}

void CanvasBatcher::Draw(Graphic& graphic, const Context& context) {
    const CanvasShape& shape = graphic.Shape();
    if (shape.Stream().Count() > 0) DrawWithOwnMaterial(graphic, shape, context);
    const std::vector<Corner>& corners = shape.Corners();
    if (corners.empty()) return;

    const float alpha = std::min(context.Alpha, 1.f);
    const std::span<const CanvasShape::Run> runs = shape.Runs();
    std::size_t nextRun = 0;
    Ref<Engine::Texture> texture;
    for (std::size_t i = 0; i < corners.size(); i += 4) {
        while (nextRun < runs.size() && static_cast<std::size_t>(runs[nextRun].First) * 4 <= i) texture = runs[nextRun++].Texture;
        Corner quad[4] = {corners[i], corners[i + 1], corners[i + 2], corners[i + 3]};
        for (Corner& corner : quad) {
            corner.Position = context.ToCanvas.Point(corner.Position);
            if (alpha < 1) corner = MultiplyAlpha(corner, alpha);
        }
        if (!IsVisible(quad)) continue;

        const bool isWide = false, isSprite = !quad[0].IsSolidColor && !quad[0].IsGlyph;
        BeginQuads(isWide, MaterialFor(quad), isSprite ? texture : Ref<Engine::Texture>(), context.SortingLayer);
        const auto addQuad = [&](const Corner& a, const Corner& b, const Corner& c, const Corner& d) { AddQuad(_buffers, a, b, c, d); };
        if (context.IsClipped)
            context.Clip.ClipQuad(quad, addQuad);
        else
            addQuad(quad[0], quad[1], quad[2], quad[3]);
    }
}

void CanvasBatcher::DrawWithOwnMaterial(Graphic& graphic, const CanvasShape& shape, const Context& context) {
    const bool isWide = true;
    BeginQuads(isWide, graphic.Material(), shape.StreamTexture(), context.SortingLayer);
    const float alpha = std::min(context.Alpha, 1.f);
    const auto toCanvas = [&](int index) {
        OwnMaterialVertex corner{shape.Stream().Get(index)};
        corner.Position = context.ToCanvas.Point(corner.Position);
        corner.Normal = context.ToCanvas.Direction(corner.Normal);
        corner.Tangent = Vec4(context.ToCanvas.Direction(Vec3(corner.Tangent)), corner.Tangent.w);
        return MultiplyAlpha(corner, alpha);
    };
    const auto addQuad = [&](const OwnMaterialVertex& a, const OwnMaterialVertex& b, const OwnMaterialVertex& c,
                             const OwnMaterialVertex& d) { AddQuad(_ownMaterialBuffers, a, b, c, d); };
    shape.Stream().ForEachQuad([&](int a, int b, int c, int d) {
        const OwnMaterialVertex quad[4] = {toCanvas(a), toCanvas(b), toCanvas(c), toCanvas(d)};
        if (context.IsClipped)
            context.Clip.ClipQuad(quad, addQuad);
        else
            addQuad(quad[0], quad[1], quad[2], quad[3]);
    });
}

int CanvasBatcher::QuadCount() const {
    int count = 0;
    for (const DrawCall& call : DrawCalls()) count += call.Count;
    return count;
}

std::span<const Corner> CanvasBatcher::Corners() const {
    if (_buffers.empty()) return {};
    return _buffers.front().Corners;
}

void CanvasBatcher::Collect(const Mat4& toWorld, float depth, DrawList& drawList) const {
    for (const DrawCall& call : DrawCalls()) {
        if (call.Count == 0) continue;
        const auto sheet = static_cast<std::size_t>(call.BufferIndex);
        const ShapeBuffer& buffer = call.UsesOwnMaterial ? _ownMaterialBuffers[sheet].Buffer : _buffers[sheet].Buffer;
        drawList.Add(buffer, call.First * 6, call.Count * 6, call.Material, toWorld, call.SortingLayer, depth, nullptr,
                     &call.PropertyOverrides);
    }
}

}  // namespace Engine
