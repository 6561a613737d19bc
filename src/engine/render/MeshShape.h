#pragma once
#include <array>
#include <span>
#include <string>
#include <vector>

#include "engine/content/InvalidItemsError.h"
#include "engine/core/MathTypes.h"

namespace Engine {
class Mesh;
template <class T> class TypeBuilder;

// One shape of an authored mesh: exactly one of Box, Ball, Limb, Tube and Panel is set. At is its position and Turn its rotation in
// degrees, relative to its Bone if it has one. Repeat makes rows and columns of copies, Step apart, for example windows or bricks. A random
// part of the copies is left out or is lit: Gaps and Lit are their fractions, and lit ones have LitSlot and LitColor.
struct MeshShape {
    static void Describe(TypeBuilder<MeshShape>& type);

    Vec3 Box{0};             // half sizes; Taper scales its top
    Vec3 Ball{0};            // radii
    std::vector<Vec3> Limb;  // two points: a capsule from one to the other, with a Radius at each; Flat scales its depth
    std::vector<Vec3> Tube;  // like Limb, but with flat ends
    Vec2 Panel{0};           // half sizes of a rectangle that faces the viewer and has no back; a triangle if Taper is 0
    Vec2 Radius{0.1f, 0.1f};
    float Taper = 1, Flat = 1;
    Vec3 At{0}, Turn{0};
    Engine::Color Color{1, 1, 1, 1};
    int Slot = 0;   // tint of the material: 1 to 4 for "_Clr1" to "_Clr4", 0 for "_Color"
    float Ink = 1;  // scales the width of the outline: below 1 for small parts, such as those of a face
    std::string Bone;
    bool Mirror = false;  // adds a mirrored copy at -x; if the Bone ends in R, the copy has the bone that ends in L
    std::array<int, 2> Repeat{1, 1};
    Vec2 Step{0};
    float Gaps = 0, Lit = 0;
    int LitSlot = 0;
    Engine::Color LitColor{1, 1, 1, 1};
};

// Fills the mesh. Its bone indices refer to `bones`. Returns the errors in the shapes.
std::vector<InvalidItemsError::Item> BuildMesh(Mesh& mesh, std::span<const MeshShape> shapes, std::span<const std::string> bones);

}  // namespace Engine
