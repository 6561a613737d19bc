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

// The settings of a camera and its scene for one call of DeviceDrawing::Draw().
struct CameraSettings {
    const RenderTexture* Target = nullptr;  // null: the screen
    Rect Viewport;                          // the part of the target that is cleared and drawn
    bool ClearsColor = true, CoversTarget = true;
    Color Background;
    const Material* Sky = nullptr;
    Vec3 LightDirection{0, 1, 0};  // towards the light
    Color LightColor, Ambient, FogColor;
    float FogStart = 0, FogEnd = 1;
    float ShadowStrength = 0;  // 0: there are no shadows
    Vec3 ShadowCenter{0};      // centre of the part of the world that has shadows
    float Time = 0;
};

struct DrawCounts {
    int Draws = 0, Triangles = 0;
};

// Draws a sorted DrawList. Does nothing without a device.
class DeviceDrawing {
public:
    static DrawCounts Draw(const CameraSettings& picture, const DrawList& list);
    static void Copy(const Texture* source, const RenderTexture* target, const Material& material, int pass, Vec2 size);
    static void WarmUp(const Shader& shader, std::uint32_t keywordBits);
    static void FreeBuffers(const Mesh& mesh);
    static void FreeBuffers(const ShapeBuffer& shape);
    static Gl::Program& ProgramFor(const Shader& shader, std::uint32_t keywordBits, int pass, std::uint32_t switches = 0);
};

}  // namespace Engine
