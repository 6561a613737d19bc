#include "engine/render/Graphics.h"

#include "engine/core/Log.h"
#include "engine/core/ProcessState.h"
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
    std::string ScreenshotPath;  // written at the end of this frame, if it is not empty
};
FrameState& Frame() {
    static constinit ProcessState<FrameState> state;
    return *state;
}

DrawingMode drawingMode = DrawingMode::Always;  // set by the Host, so ResetProcessState does not reset it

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

void Graphics::Copy(Ref<Texture> from, Ref<RenderTexture> to, Ref<Material> through, int pass) {
    const Vec2 size = to ? Vec2(to->Width(), to->Height()) : Vec2(Screen().Width, Screen().Height);
    DeviceDrawing::Copy(from.Get(), to.Get(), through ? *through : *ScreenCopyMaterial(), pass, size);
}

Held<PixelTexture> Graphics::ReadScreen() {
    const Ref<RenderTexture> active = RenderTexture::Active();
    RenderTexture::SetActive({});
    Held<PixelTexture> picture = PixelTexture::Make(Screen().Width, Screen().Height, TextureFormat::Rgb24);
    picture->ReadTarget(0, 0, picture->Width(), picture->Height(), 0, 0);
    picture->Apply();
    RenderTexture::SetActive(active);
    return picture;
}

void Graphics::SaveScreenshot(std::string path) { Frame().ScreenshotPath = std::move(path); }

void Graphics::EndFrame(float, float) {
    const std::string path = std::exchange(Frame().ScreenshotPath, {});
    if (path.empty()) return;
    const std::vector<std::byte> png = ReadScreen()->Png();
    Files::WriteText(DataFolder() / path, {reinterpret_cast<const char*>(png.data()), png.size()});
}

void Graphics::DrawDebugLine(Vec3 from, Vec3 to, Color color, float seconds, bool depthTest) {
    DebugLines::Add({from, to, color, seconds, depthTest});
}

}  // namespace Engine
