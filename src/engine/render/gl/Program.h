#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "engine/core/Math.h"
#include "engine/core/MathTypes.h"
#include "engine/render/gl/Gl.h"

namespace Engine {
class Material;
class PropertyBlock;
class Shader;
class Texture;

namespace Gl {

// Inputs that every mesh and every quad has at the same place; those of a ShapeBuffer are found by name.
enum Input : GLuint { InputPosition, InputColor, InputCoordinates, InputNormal, InputOutward, InputFace, InputBone };

// What a program can do beside its shader's keywords: SKINNED, SHADOWS and EFFECTS are defined in its text.
inline constexpr std::uint32_t Skinned = 1, Shadows = 2, Effects = 4;

// One shader with one choice of switches. Values are written only where they differ from what the program holds.
class Program {
public:
    Program(const Shader& shader, std::uint32_t keywordBits, int pass, std::uint32_t switches);

    void Use();
    void SetPlace(const Mat4* place);      // none: the world
    void SetExtent(const Bounds& extent);  // of a sprite, in its own space
    void SetBones(const std::vector<Vec4>& rows);
    void SetValues(const Material& look, const PropertyBlock* block, const Texture* picture);
    GLint InputOf(int property) const;
    static GLint CommonInputOf(int property);  // of names that stand at one place in all programs; -1: of any other
    GLuint Name() const { return _name; }
    bool ReadsBehind() const { return _readsBehind; }  // what was drawn before

private:
    struct Value {
        int Property;
        GLint Location;
        GLenum Type;
        int Unit;  // of a texture
        Vec4 Default, Current;
        bool IsWritten;
    };
    void Write(Value& value, const Vec4& now);

    GLuint _name = 0;
    GLint _place = -1, _extent = -1, _bones = -1;
    bool _readsBehind = false;
    std::vector<Value> _values;
    Mat4 _lastPlace;
    bool _hasPlace = false;
    std::uint32_t _lastRevision = 0;  // of the material whose values it holds
    bool _hasOnlyItsValues = false;
};

}  // namespace Gl
}  // namespace Engine
