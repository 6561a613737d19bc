#include "engine/render/Graphics.h"

#include "engine/core/Log.h"
#include "engine/core/Resettable.h"
#include "engine/core/Type.h"
#include "engine/platform/Device.h"
#include "engine/platform/Files.h"
#include "engine/render/Camera.h"
#include "engine/render/CameraDrawing.h"
#include "engine/render/DebugLines.h"
#include "engine/render/GraphicsDevice.h"
#include "engine/render/Material.h"
#include "engine/render/Texture.h"
#include "engine/render/TextureSteps.h"
#include "engine/render/gl/DeviceDrawing.h"

namespace Engine {

namespace {

struct FrameState {
    bool IsDrawn = false;
    std::string ScreenshotPath;  // where EndFrame() will save a screenshot; empty if no screenshot was requested
};
FrameState& Frame() {
    static constinit Resettable<FrameState> state;
    return *state;
}

DrawingMode drawingMode = DrawingMode::Always;  // belongs to the window, so ResetStaticState() must not reset the mode

}  // namespace

void EnsureFrameIsDrawn() {
    if (!GraphicsDevice::IsOpen() || Frame().IsDrawn) return;
    Frame().IsDrawn = true;
    CameraDrawing::DrawAll();
}

void Graphics::SetDrawingMode(DrawingMode mode) { drawingMode = mode; }

void Graphics::DrawFrame(float scaledDelta, float) {
    Frame().IsDrawn = false;
    if (drawingMode == DrawingMode::Always) EnsureFrameIsDrawn();
    DebugLines::AdvanceTime(scaledDelta);
    FreeSpareTextures();
}

void Graphics::Copy(Ref<Texture> source, Ref<RenderTexture> target, Ref<Material> material, int pass) {
    const Vec2 targetSize = target ? Vec2(target->Width(), target->Height()) : Vec2(Screen().Width, Screen().Height);
    const Material& usedMaterial = material ? *material : *ScreenCopyMaterial();
    DeviceDrawing::Copy(source.Get(), target.Get(), usedMaterial, pass, targetSize);
}

StrongRef<PixelTexture> Graphics::ReadScreen() {
    const Ref<RenderTexture> previousTarget = RenderTexture::Active();
    RenderTexture::SetActive({});  // ReadRenderTarget() then reads the screen
    StrongRef<PixelTexture> screenshot = PixelTexture::Make(Screen().Width, Screen().Height, TextureFormat::Rgb24);
    screenshot->ReadRenderTarget(0, 0, screenshot->Width(), screenshot->Height(), 0, 0);
    screenshot->Apply();
    RenderTexture::SetActive(previousTarget);
    return screenshot;
}

void Graphics::SaveScreenshot(std::string path) { Frame().ScreenshotPath = std::move(path); }

void Graphics::EndFrame(float, float) {
    if (Frame().ScreenshotPath.empty()) return;
    const std::string path = std::move(Frame().ScreenshotPath);
    Frame().ScreenshotPath.clear();
    const std::vector<std::byte> png = ReadScreen()->Png();
    Files::WriteText(DataFolder() / path, {reinterpret_cast<const char*>(png.data()), png.size()});
}

void Graphics::DrawDebugLine(Vec3 from, Vec3 to, Color color, float seconds, bool depthTest) {
    DebugLines::Add({from, to, color, seconds, depthTest});
}

}  // namespace Engine
