#pragma once

namespace Engine {
class RectTransform;
struct JsonValue;

// Reads the value of "rect": "fill", or { "anchors": [0, 0, 1, 1], "pivot": [0.5, 0.5], "position": [0, 0], "size": [100, 100] }.
// Each key is optional, and the position may have a z. Returns false for anything else.
bool ReadRect(RectTransform& rectangle, JsonValue value);

}  // namespace Engine
