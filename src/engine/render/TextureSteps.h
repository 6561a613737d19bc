#pragma once

namespace Engine {

void RequireSize(int width, int height);  // below 1: ArgumentError
void FreeSpareTextures();                 // temporary ones that nobody took for a second
void DrawWhatIsRead();                    // the screen's picture, where frames are drawn only for somebody who looks

}  // namespace Engine
