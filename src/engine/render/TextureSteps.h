#pragma once

namespace Engine {

void RequireSize(int width, int height);  // throws ArgumentError if one of them is below 1
void FreeSpareTextures();                 // frees temporary textures that have not been reused for 60 frames
void EnsureFrameIsDrawn();                // draws the current frame if that has not happened yet, because the screen is about to be read

}  // namespace Engine
