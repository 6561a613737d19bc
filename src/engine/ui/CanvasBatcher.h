#pragma once
#include <deque>
#include <vector>

#include "engine/core/MathTypes.h"
#include "engine/render/DrawSource.h"
#include "engine/render/Material.h"
#include "engine/ui/CanvasClip.h"
#include "engine/ui/CanvasShape.h"

namespace Engine {
class Canvas;
class Graphic;
class Transform;

// Transforms from an object's local space to the space of its root canvas.
struct CanvasMatrix {
    Vec3 X{1, 0, 0}, Y{0, 1, 0}, Z{0, 0, 1}, Origin{0};

    CanvasMatrix ForChild(const Transform& child) const;
    Vec3 Point(Vec3 point) const { return Origin + Direction(point); }
    Vec3 Direction(Vec3 direction) const { return X * direction.x + Y * direction.y + Z * direction.z; }
};

// The draw calls of a root canvas and everything below it, in the canvas's local space. They are always rebuilt as a whole.
class CanvasBatcher {
public:
    // Quads share a draw call until the texture, the material or the sorting layer changes or a sheet is full.
    struct DrawCall {
        bool UsesOwnMaterial = false;               // drawn with the graphic's own material, from _ownMaterialBuffers
        int BufferIndex = 0, First = 0, Count = 0;  // sheet index, first quad, number of quads
        int SortingLayer = 0;
        Ref<Engine::Material> Material;
        Ref<Engine::Texture> Texture;  // null if there are only blocks and glyphs
        PropertyBlock PropertyOverrides;
    };
    static constexpr int MaxQuadsPerBuffer = 16383;  // 16-bit indices cannot address more vertices

    void Rebuild(Canvas& root);
    void Collect(const Mat4& toWorld, float depth, DrawList& drawList) const;

    std::span<const DrawCall> DrawCalls() const { return {_calls.data(), static_cast<std::size_t>(_callCount)}; }
    int QuadCount() const;
    std::span<const CanvasShape::Corner> Corners() const;  // of the first sheet
    int RebuildCount() const { return _rebuildCount; }

private:
    struct OwnMaterialVertex : CanvasVertex {};
    template <class Vertex> struct QuadBuffer {  // the quads of one vertex buffer
        std::vector<Vertex> Corners;
        ShapeBuffer Buffer;
    };
    template <class Vertex> using QuadBuffers = std::deque<QuadBuffer<Vertex>>;
    struct Context {  // what an object inherits from its ancestors
        CanvasMatrix ToCanvas;
        CanvasClip Clip;
        float Alpha = 1;
        int SortingLayer = 0;
        bool IsClipped = false;
    };
    friend OwnMaterialVertex Interpolate(const OwnMaterialVertex& a, const OwnMaterialVertex& b, float t);
    friend OwnMaterialVertex MultiplyAlpha(OwnMaterialVertex vertex, float visibility);

    void Visit(Transform& object, const Context& parentContext);
    void Draw(Graphic& graphic, const Context& context);
    void DrawWithOwnMaterial(Graphic& graphic, const CanvasShape& shape, const Context& context);
    template <class Vertex> void AddQuad(QuadBuffers<Vertex>& sheets, const Vertex& a, const Vertex& b, const Vertex& c, const Vertex& d);
    // Returns the last call if the next quads can join it, otherwise a new one.
    DrawCall& BeginQuads(bool isWide, Ref<Engine::Material> material, Ref<Engine::Texture> texture, int layer);

    std::vector<DrawCall> _calls;  // those from _callCount on are unused and keep their memory for later
    int _callCount = 0, _rebuildCount = 0;
    QuadBuffers<CanvasShape::Corner> _buffers;
    QuadBuffers<OwnMaterialVertex> _ownMaterialBuffers;
    const Canvas* _root = nullptr;
};

}  // namespace Engine
