#include "engine/content/RectForm.h"

#include "engine/content/ContentReader.h"
#include "engine/scene/RectTransform.h"

namespace Engine {

bool ReadRect(RectTransform& rectangle, JsonValue value) {
    if (value.Kind() == JsonKind::Text) {
        if (value.Token().Text != "fill") return false;
        rectangle.SetAnchorMin(Vec2(0));
        rectangle.SetAnchorMax(Vec2(1));
        rectangle.SetAnchoredPosition(Vec2(0));
        rectangle.SetSizeDelta(Vec2(0));
        return true;
    }
    if (value.Kind() != JsonKind::ObjectBegin) return false;
    for (const auto& [key, item] : MembersOf(value)) {
        float numbers[4] = {};
        if (key == "anchors" && ReadFloats(item, numbers, 4)) {
            rectangle.SetAnchorMin({numbers[0], numbers[1]});
            rectangle.SetAnchorMax({numbers[2], numbers[3]});
        } else if (key == "pivot" && ReadFloats(item, numbers, 2)) {
            rectangle.SetPivot({numbers[0], numbers[1]});
        } else if (key == "position" && ReadFloats(item, numbers, 3)) {  // x, y and the local z
            rectangle.SetAnchoredPosition3D({numbers[0], numbers[1], numbers[2]});
        } else if (key == "position" && ReadFloats(item, numbers, 2)) {
            rectangle.SetAnchoredPosition({numbers[0], numbers[1]});
        } else if (key == "size" && ReadFloats(item, numbers, 2)) {
            rectangle.SetSizeDelta({numbers[0], numbers[1]});
        } else {
            return false;
        }
    }
    return true;
}

}  // namespace Engine
