#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/RectTransform.h"
#include "framework/ui/widgets/AnchoredProgressBarFill.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Orvik::CustomUI::Progress;

namespace {

TEST(AnchoredProgressBarFill, CoversTheFilledPartOfItsParent) {
    TestWorld world;
    SceneObject& bar = SceneObject::Make("Bar", {}, true);
    bar.Get<RectTransform>()->SetSizeDelta({204, 22});
    AnchoredProgressBarFill& fill = *Instantiate(Content::Load<AnchoredProgressBarFill>("Ui/Fill"), &bar.GetTransform());
    const RectTransform& rectangle = *fill.Get<RectTransform>();
    struct {
        float Amount, Start, Width;
    } cases[] = {{0.25f, 0.75f, 47}, {1.3f, 0, 200}, {-0.2f, 1, -4}};
    for (const auto& each : cases) {
        fill.SetFillAmount(each.Amount);
        EXPECT_EQ(rectangle.AnchorMin(), Vec2(each.Start, 0));
        EXPECT_EQ(rectangle.AnchorMax(), Vec2(1, 1));
        EXPECT_EQ(rectangle.Size(), Vec2(each.Width, 20));
    }
    fill.SetFillAmount(1);
    EXPECT_EQ(rectangle.LocalPosition(), Vec3(2, -1, 0)) << "inset from the left and from the top";
}

}  // namespace
