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
    const RenderTexture* Target = nullptr;  // null for the screen
    Rect Viewport;                          // the part of the target that is cleared and drawn, in pixels
    bool ClearsColor = true;                // false if the camera draws over what is already in the target
    bool CoversTarget = true;               // whether the viewport is the whole target
    Color Background;
    const Material* Sky = nullptr;
    Vec3 LightDirection{0, 1, 0};  // towards the light
    Color LightColor, Ambient, FogColor, FocusFog;
    float FogStart = 0, FogEnd = 1;  // z coordinates in the world
    float ShadowStrength = 0;        // 0 if there are no shadows
    Vec3 ShadowCenter{0};            // center of the part of the world that has shadows
    float Time = 0;                  // in seconds
};

struct DrawCounts {
    int DrawCalls = 0, Triangles = 0;
};

// Draws on the device. All functions except GetOrCompileProgram() may be called without a device and do nothing then.
class DeviceDrawing {
public:
    static DrawCounts Draw(const CameraSettings& camera, const DrawList& list);  // the list must be sorted
    // Fills the target, or the screen if `target` is null. The material reads `source` as "_MainTex", unless it has a texture of its own.
    static void Copy(const Texture* source, const RenderTexture* target, const Material& material, int pass, Vec2 targetSize);
    static void WarmUp(const Shader& shader, std::uint32_t keywordBits);  // compiles the programs that the shader usually needs
    static void FreeBuffers(const Mesh& mesh);
    static void FreeBuffers(const ShapeBuffer& shape);
    static Gl::Program& GetOrCompileProgram(const Shader& shader, std::uint32_t keywordBits, int pass, std::uint32_t featureFlags = 0);
};

}  // namespace Engine
