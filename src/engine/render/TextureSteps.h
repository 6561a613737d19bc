#pragma once

namespace Engine {

void RequireSize(int width, int height);  // throws an ArgumentError if the width or height is below 1
void FreeSpareTextures();                 // frees textures that have been in the pool of RenderTexture for more than 60 frames
void EnsureFrameIsDrawn();                // call this before reading the screen: draws the frame if it has not been drawn yet

}  // namespace Engine
