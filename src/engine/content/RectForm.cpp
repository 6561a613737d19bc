#include "engine/content/RectForm.h"

#include "engine/content/ContentReader.h"
#include "engine/scene/RectTransform.h"

namespace Engine {

static void FillParent(RectTransform& rectangle) {
    rectangle.SetAnchorMin(Vec2(0));
    rectangle.SetAnchorMax(Vec2(1));
    rectangle.SetAnchoredPosition(Vec2(0));
    rectangle.SetSizeDelta(Vec2(0));
}

// Returns false if the key is unknown or the value is invalid.
static bool ReadRectMember(RectTransform& rectangle, std::string_view key, JsonValue value) {
    // ReadFloats() returns false unless the list contains exactly the requested count of numbers.
    float numbers[4] = {};
    if (key == "anchors" && ReadFloats(value, numbers, 4)) {
        rectangle.SetAnchorMin({numbers[0], numbers[1]});
        rectangle.SetAnchorMax({numbers[2], numbers[3]});
    } else if (key == "pivot" && ReadFloats(value, numbers, 2)) {
        rectangle.SetPivot({numbers[0], numbers[1]});
    } else if (key == "position" && ReadFloats(value, numbers, 3)) {  // x, y and the local z
        rectangle.SetAnchoredPosition3D({numbers[0], numbers[1], numbers[2]});
    } else if (key == "position" && ReadFloats(value, numbers, 2)) {
        rectangle.SetAnchoredPosition({numbers[0], numbers[1]});
    } else if (key == "size" && ReadFloats(value, numbers, 2)) {
        rectangle.SetSizeDelta({numbers[0], numbers[1]});
    } else {
        return false;
    }
    return true;
}

bool ReadRect(RectTransform& rectangle, JsonValue value) {
    // The text "fill" makes the rectangle as large as its parent.
    if (value.Kind() == JsonKind::Text) {
        if (value.Token().Text != "fill") return false;
        FillParent(rectangle);
        return true;
    }

    // Any other value is an object such as { "anchors": [0, 0, 1, 1], "size": [100, 100] }.
    if (value.Kind() != JsonKind::ObjectBegin) return false;
    for (const auto& [key, item] : MembersOf(value))
        if (!ReadRectMember(rectangle, key, item)) return false;
    return true;
}

}  // namespace Engine
