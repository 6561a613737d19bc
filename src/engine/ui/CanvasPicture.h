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

// From an object's space into its root canvas's.
struct CanvasPlace {
    Vec3 X{1, 0, 0}, Y{0, 1, 0}, Z{0, 0, 1}, At{0};

    CanvasPlace Of(const Transform& child) const;
    Vec3 Point(Vec3 point) const { return At + Direction(point); }
    Vec3 Direction(Vec3 direction) const { return X * direction.x + Y * direction.y + Z * direction.z; }
};

// What a root canvas draws: everything below it, walked as a whole, in the canvas's own space.
class CanvasPicture {
public:
    // A further call begins only at another texture, a material of its own, another layer, a full sheet or what covers much.
    struct Call {
        bool IsWide = false;                  // in the wide sheets, with a material of its own
        int Sheet = 0, First = 0, Count = 0;  // quads
        int SortingLayer = 0;
        Ref<Engine::Material> Material;
        Ref<Engine::Texture> Texture;  // none: blocks and glyphs alone
        PropertyBlock Block;
    };
    static constexpr int QuadsASheet = 16383;  // what 16-bit indices reach

    void Walk(Canvas& root);
    void Collect(const Mat4& place, float depth, DrawList& into) const;

    std::span<const Call> Calls() const { return {_calls.data(), static_cast<std::size_t>(_callCount)}; }
    int QuadCount() const;
    std::span<const CanvasShape::Corner> Corners() const;  // of the first sheet
    int WalkCount() const { return _walkCount; }

private:
    struct WideCorner : CanvasVertex {};
    template <class Vertex> struct SheetOf {
        std::vector<Vertex> Corners;
        ShapeBuffer Buffer;
    };
    template <class Vertex> using Sheets = std::deque<SheetOf<Vertex>>;
    struct Surroundings {
        CanvasPlace Place;
        CanvasClip Clip;
        float Alpha = 1;
        int SortingLayer = 0;
        bool IsClipped = false;
    };
    friend WideCorner Mixed(const WideCorner& a, const WideCorner& b, float t);
    friend WideCorner Faded(WideCorner vertex, float visibility);

    void Visit(Transform& object, const Surroundings& above);
    void Draw(Graphic& graphic, const Surroundings& here);
    void DrawWide(Graphic& graphic, const CanvasShape& shape, const Surroundings& here);
    template <class Vertex> void Put(Sheets<Vertex>& sheets, const Vertex& a, const Vertex& b, const Vertex& c, const Vertex& d);
    Call& Begin(bool isWide, Ref<Engine::Material> material, Ref<Engine::Texture> texture, int layer);

    std::vector<Call> _calls;  // kept beyond the count, with what they have allocated
    int _callCount = 0, _walkCount = 0;
    Sheets<CanvasShape::Corner> _sheets;
    Sheets<WideCorner> _wideSheets;
    const Canvas* _root = nullptr;
};

}  // namespace Engine
