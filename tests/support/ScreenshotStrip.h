#pragma once
#include <filesystem>
#include <vector>

#include "engine/render/Texture.h"

// Collects screenshots and writes them into one PNG file, in rows from left to right. The file is about as wide as high, but the first
// row has at least five screenshots, if there are so many.
class ScreenshotStrip {
public:
    ScreenshotStrip(int width, int height);  // size of each screenshot in the file; it does not depend on the size of the window
    void AddScreenshot();
    void Write(const std::filesystem::path& file) const;
    std::size_t Count() const { return _screenshots.size(); }

private:
    int _width, _height;
    std::vector<Engine::StrongRef<Engine::PixelTexture>> _screenshots;
};
