#pragma once
#include <filesystem>
#include <vector>

#include "engine/render/Texture.h"

// Collects screenshots and writes all of them into one PNG file, in rows from left to right. The picture is about as wide as high, but its
// first row contains at least five screenshots if that many were added.
class ScreenshotStrip {
public:
    ScreenshotStrip(int width, int height);  // size of each screenshot in the file, independent of the window
    void AddScreenshot();
    void Write(const std::filesystem::path& file) const;
    std::size_t Count() const { return _screenshots.size(); }

private:
    int _width, _height;
    std::vector<Engine::StrongRef<Engine::PixelTexture>> _screenshots;
};
