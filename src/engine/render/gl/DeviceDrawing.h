#pragma once
#include <cstdint>

#include "engine/core/MathTypes.h"
#include "engine/render/DrawSource.h"

namespace Engine {
class RenderTexture;
class Shader;
namespace Gl {
class Program;
}

// What the comic's light, fog and sky are in one picture.
struct CameraPicture {
    const RenderTexture* Target = nullptr;  // none: the screen
    Rect Pixels;                            // the part that is cleared and drawn
    bool ClearsColor = true, CoversTarget = true;
    Color Background;
    const Material* Sky = nullptr;
    Vec3 LightDirection{0, 1, 0};  // towards the light
    Color LightColor, Ambient, FogColor;
    float FogStart = 0, FogEnd = 1;
    float ShadowStrength = 0;  // 0: no shadows are drawn
    Vec3 ShadowMiddle{0};      // of the part of the world that has them
    float Time = 0;
};

struct DrawCounts {
    int Draws = 0, Triangles = 0;
};

// Turns a sorted list into pixels. Without a device nothing happens.
class DeviceDrawing {
public:
    static DrawCounts Draw(const CameraPicture& picture, const DrawList& list);
    static void Copy(const Texture* from, const RenderTexture* to, const Material& through, int pass, Vec2 size);
    static void WarmUp(const Shader& shader, std::uint32_t keywordBits);
    static void Forget(const Mesh& mesh);
    static void Forget(const ShapeBuffer& shape);
    static Gl::Program& ProgramFor(const Shader& shader, std::uint32_t keywordBits, int pass, std::uint32_t switches = 0);
};

}  // namespace Engine
