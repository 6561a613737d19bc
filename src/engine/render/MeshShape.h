#pragma once
#include <array>
#include <span>
#include <string>
#include <vector>

#include "engine/content/ItemFaults.h"
#include "engine/core/MathTypes.h"

namespace Engine {
class Mesh;
template <class T> class TypeBuilder;

// One closed shape of an authored mesh: exactly one of Box, Ball, Limb, Tube and Panel. At and Turn place it, in the space of its Bone
// when it names one. Repeat sets copies side by side, Step apart; Gaps leaves out a share of them and Lit gives a share of them the
// LitSlot or LitColor: windows and bricks without a list of each.
struct MeshShape {
    static void Describe(TypeBuilder<MeshShape>& type);

    Vec3 Box{0};             // half sizes; Taper scales its top
    Vec3 Ball{0};            // radii
    std::vector<Vec3> Limb;  // two points: a capsule between two Radius; Flat squeezes it in z
    std::vector<Vec3> Tube;  // the same with flat ends
    Vec2 Panel{0};           // half sizes, one side, facing the viewer; Taper 0: a triangle
    Vec2 Radius{0.1f, 0.1f};
    float Taper = 1, Flat = 1;
    Vec3 At{0}, Turn{0};
    Engine::Color Color{1, 1, 1, 1};
    int Slot = 0;   // of the material's tints, 1 to 4
    float Ink = 1;  // share of the outline's width: less for small parts, as those of a face
    std::string Bone;
    bool Mirror = false;  // once more at -x, on the bone that ends in L
    std::array<int, 2> Repeat{1, 1};
    Vec2 Step{0};
    float Gaps = 0, Lit = 0;
    int LitSlot = 0;
    Engine::Color LitColor{1, 1, 1, 1};
};

// Fills the mesh; its bones are numbered in the order of the names. Answers which shapes are wrong, and why.
std::vector<ItemFaults::Item> BuildMesh(Mesh& mesh, std::span<const MeshShape> shapes, std::span<const std::string> bones);

}  // namespace Engine
