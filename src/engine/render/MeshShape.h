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

// Content files describe a mesh as a list of these shapes. Exactly one of Box, Ball, Limb, Tube and Panel is set.
struct MeshShape {
    static void Describe(TypeBuilder<MeshShape>& type);

    Vec3 Box{0};                            // half of the width, height and depth; Taper scales the top
    Vec3 Ball{0};                           // radius along x, y and z
    std::vector<Vec3> Limb;                 // points of a capsule: its two ends, or three or more points along a smooth curve; see Radius
    std::vector<Vec3> Tube;                 // two points, which are joined by a cylinder
    Vec2 Panel{0};                          // half of the width and height of a flat rectangle that faces along -z; Taper scales the top
    std::vector<float> Radius{0.1f, 0.1f};  // radius of a Limb or Tube at each of its points
    float Taper = 1;
    float DepthScale = 1;  // scales the thickness of a Limb or Tube roughly along z, or along y if the shape itself runs roughly along z
    Vec3 Position{0}, Rotation{0};  // the rotation is in degrees; both are relative to the Bone, if there is one
    Engine::Color Color{1, 1, 1, 1};
    int ColorSlot = 0;       // the colour of the material by which Color is multiplied: 1 to 4 for "_Clr1" to "_Clr4", 0 for "_Color"
    float OutlineWidth = 1;  // scales the width of the ink outline, from 0 to 1; at 0, the faces have no ink lines at their borders either
    bool IsJoined = false;   // whether the ink outline of a curved Limb stays visible in front of the body, like that of an arm
    std::string Bone;        // name of the bone that the shape follows
    // If this is not zero, the shape bends smoothly with a chain of bones, like a sleeve. Bone is the first bone of the chain, and the
    // others follow in the list of bones. BoneOffset is the position of each bone relative to the previous one.
    Vec3 BoneOffset{0};
    bool Mirror = false;  // adds a copy that is mirrored at x = 0; if the Bone ends in R, the copy follows the bone that ends in L

    // Rows and columns of copies. Copies that are chosen at random can be missing or have a different colour.
    std::array<int, 2> Repeat{1, 1};  // number of columns and rows
    Vec2 Spacing{0};                  // distance between columns and between rows
    float GapProbability = 0;         // probability that a copy is missing
    float LitProbability = 0;         // probability that a copy has LitColorSlot and LitColor
    int LitColorSlot = 0;
    Engine::Color LitColor{1, 1, 1, 1};
};

// How many corners round shapes have.
enum class MeshDetail { Silhouette, Normal, CloseUp };

// Replaces the contents of the mesh with the shapes. The bone indices of the mesh refer to `bones`. Returns the errors in the shapes.
std::vector<InvalidItemsError::Item> BuildMesh(Mesh& mesh, std::span<const MeshShape> shapes, std::span<const std::string> bones,
                                               MeshDetail detail = MeshDetail::Normal);

}  // namespace Engine
