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
class RectTransform;
class Transform;

// The matrix from the local space of an object to the space of its root canvas.
struct CanvasMatrix {
    Vec3 AxisX{1, 0, 0}, AxisY{0, 1, 0}, AxisZ{0, 0, 1}, Origin{0};  // of the object, in canvas space

    CanvasMatrix ForChild(const Transform& child) const;
    Vec3 PointToCanvas(Vec3 point) const { return Origin + VectorToCanvas(point); }
    Vec3 VectorToCanvas(Vec3 vector) const { return AxisX * vector.x + AxisY * vector.y + AxisZ * vector.z; }
};

// The draw calls of an outermost canvas. The vertices are in the local space of this canvas.
class CanvasBatcher {
public:
    struct DrawSettings {
        bool UsesOwnMaterial = false;  // true if the quads are in _ownMaterialBuffers, not in _buffers
        Ref<Engine::Material> Material;
        Ref<Engine::Texture> Texture;  // replaces the material's _MainTex unless null
        int SortingLayer = 0;
    };
    // Successive quads share a draw call if they have the same material, sorting layer and vertex buffer, and do not need different
    // textures.
    struct DrawCall : DrawSettings {
        int BufferIndex = 0;
        int FirstQuad = 0;  // index within the buffer
        int QuadCount = 0;
        PropertyBlock PropertyOverrides;
    };
    static constexpr int MaxQuadsPerBuffer = 16383;  // the indices have 16 bits, and each quad has four vertices

    void Rebuild(Canvas& root);
    void AddToDrawList(const Mat4& toWorld, float depth, DrawList& drawList) const;

    std::span<const DrawCall> DrawCalls() const { return {_drawCalls.data(), static_cast<std::size_t>(_drawCallCount)}; }
    int QuadCount() const;
    std::span<const CanvasShape::Corner> Corners() const;  // for tests: the vertices in the first of _buffers
    int RebuildCount() const { return _rebuildCount; }

private:
    template <class Vertex> struct QuadBuffer {
        std::vector<Vertex> Vertices;  // four for each quad
        ShapeBuffer GpuBuffer;
    };
    template <class Vertex> using QuadBuffers = std::deque<QuadBuffer<Vertex>>;
    struct Context {  // settings that an object inherits from its parent
        CanvasMatrix LocalToCanvas;
        CanvasClip Clip;
        float Alpha = 1;
        int SortingLayer = 0;
        bool IsClipped = false;
    };

    void AddObject(Transform& object, const Context& parentContext);  // adds the object's graphics, then those of its descendants
    bool AddRectangle(RectTransform& rectangle, Context& context);
    void AddGraphic(Graphic& graphic, const Context& context);
    void AddQuads(std::span<const CanvasShape::Corner> corners, const Ref<Engine::Texture>& texture, const Context& context);
    void AddGraphicWithOwnMaterial(Graphic& graphic, const CanvasShape& shape, const Context& context);

    // Starts a new draw call for the next AddQuad(), unless the quad can join the last draw call.
    void JoinOrStartDrawCall(const DrawSettings& settings);
    void StartDrawCall(const DrawSettings& settings);
    void RemoveLastDrawCallIfEmpty();
    DrawCall& LastDrawCall() { return _drawCalls[static_cast<std::size_t>(_drawCallCount - 1)]; }
    DrawCall& DrawCallForNextQuad(int bufferIndex, int quadIndex);
    void SetDrawCallTextures();
    // Adds the parts of the quad that the masks leave visible.
    template <class Vertex> void AddClippedQuad(QuadBuffers<Vertex>& buffers, const Vertex (&quad)[4], const Context& context);
    template <class Vertex> void AddQuad(QuadBuffers<Vertex>& buffers, const Vertex& a, const Vertex& b, const Vertex& c, const Vertex& d);

    std::vector<DrawCall> _drawCalls;  // the first _drawCallCount entries are in use
    int _drawCallCount = 0, _rebuildCount = 0;
    QuadBuffers<CanvasShape::Corner> _buffers;
    QuadBuffers<CanvasVertex> _ownMaterialBuffers;
    const Canvas* _root = nullptr;
};

}  // namespace Engine
