#pragma once
#include <filesystem>
#include <vector>

#include "engine/render/Texture.h"

// Pictures side by side in one file: at least five in a row, and in all about as wide as high.
class ScreenshotStrip {
public:
    ScreenshotStrip(int width, int height);  // of each picture, whatever the window's size
    void AddScreenshot();                    // what is seen now
    void Write(const std::filesystem::path& file) const;
    std::size_t Count() const { return _pictures.size(); }

private:
    int _width, _height;
    std::vector<Engine::Held<Engine::PixelTexture>> _pictures;
};
