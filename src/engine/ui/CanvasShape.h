#pragma once
#include <vector>
#include "engine/core/MathTypes.h"
#include "engine/core/Ref.h"

namespace Engine {
class Texture;

struct CanvasVertex {
    Vec3 Position, Normal;
    Vec4 Tangent;
    Rgba8 Color;
    Vec4 UV[4];
};

// Free triangles of one graphic, in its own space. What is read or set outside the count throws.
class VertexStream {
public:
    void Clear();
    int Count() const { return static_cast<int>(_vertices.size()); }
    CanvasVertex Get(int index) const;
    void Set(int index, const CanvasVertex& vertex);
    void Add(const CanvasVertex& vertex);
    void AddTriangle(int a, int b, int c);

    void AddRectangle(const Rect& place, const Rect& coordinates, Rgba8 color);
    void TellSpots();  // UV[1]: where on the whole picture each corner lies, 0..1, and 1; not where something else stands

    // Calls take(a, b, c, d) with the corners of each quad. A single triangle comes as a quad that ends in c twice.
    template <class Take> void ForEachQuad(const Take& take) const;

private:
    std::vector<CanvasVertex> _vertices;
    std::vector<int> _triangles;
};

class IMeshEffect {  // enabled components on the graphic's object, in order
public:
    virtual ~IMeshEffect() = default;
    virtual void ModifyMesh(VertexStream& vertices) = 0;
};

// What one graphic draws in the canvas's common draw call: quads in the graphic's own space, drawn in order of adding.
// A "place" is a rectangle in that space, its "coordinates" the part of the texture shown there: x, y belong to the
// place's lower left corner, and width or height may be negative.
// Blocks and glyphs share a call with everything; sprites with those of the same texture.
class CanvasShape {
public:
    struct Corner {  // as the device reads it
        Vec3 Position;
        Vec2 Coordinates;
        Rgba8 Color;  // of a glyph's face
        Rgba8 Outline;
        std::uint8_t IsGlyph = 0;  // these three: 0 or 255
        std::uint8_t IsBlock = 0;
        std::uint8_t OutlineWidth = 0;  // 255 = as far as the glyph page's distances reach
        std::uint8_t Spare = 0;
    };
    struct Run {  // quads from First on show this texture
        int First;
        Ref<Engine::Texture> Texture;
    };

    void Clear();
    void AddBlock(const Rect& place, Rgba8 color);
    void AddSprite(const Rect& place, const Rect& coordinates, Ref<Engine::Texture> texture, Rgba8 color);
    void AddGlyph(const Rect& place, const Rect& coordinates, Rgba8 face, Rgba8 outline = {}, std::uint8_t outlineWidth = 0);
    void AddStream(const VertexStream& vertices, Ref<Engine::Texture> texture);  // none: white

    // For a graphic with a material of its own: streams keep all their values, in Stream.
    void KeepStreams(bool keep) { _keepsStreams = keep; }
    bool KeepsStreams() const { return _keepsStreams; }
    const VertexStream& Stream() const { return _stream; }
    Ref<Engine::Texture> StreamTexture() const { return _streamTexture; }

    int QuadCount() const { return static_cast<int>(_corners.size() / 4); }
    const std::vector<Corner>& Corners() const { return _corners; }  // four a quad: lower left, upper left, upper right, lower right
    const std::vector<Run>& Runs() const { return _runs; }

private:
    void ShowTexture(Ref<Engine::Texture> texture);
    Corner* AddQuad(const Rect& place, const Rect& coordinates, Rgba8 color);

    std::vector<Corner> _corners;
    std::vector<Run> _runs;
    VertexStream _stream;
    Ref<Engine::Texture> _streamTexture;
    bool _keepsStreams = false;
};
static_assert(sizeof(CanvasShape::Corner) == 32);

template <class Take> void VertexStream::ForEachQuad(const Take& take) const {
    const std::size_t count = _triangles.size() / 3 * 3;
    for (std::size_t i = 0; i < count; i += 3) {
        const int a = _triangles[i], b = _triangles[i + 1], c = _triangles[i + 2];
        const bool isQuad = i + 3 < count && _triangles[i + 3] == a && _triangles[i + 4] == c;  // two triangles over one edge
        take(a, b, c, isQuad ? _triangles[i + 5] : c);
        if (isQuad) i += 3;
    }
}

}  // namespace Engine
