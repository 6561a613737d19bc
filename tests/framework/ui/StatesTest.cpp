#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/core/Error.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/RectTransform.h"
#include "engine/text/Label.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "framework/core/StylePresets.h"
#include "framework/data/Variables.h"
#include "framework/ui/states/MultiStateBehaviour.h"
#include "framework/ui/states/StateAction.h"
#include "framework/ui/states/Toggles.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Orvik::StateControls::StateChange;
using namespace Orvik::StateControls::Toggle;

namespace {

enum class Cell { Locked, Selected, selected };
std::array<EnumName, 3> EnumNames(Cell) { return {{{"Locked", 0}, {"Selected", 1}, {"selected", 2}}}; }

SceneObject& Make(std::string_view name) { return *Instantiate(Content::Load<SceneObject>("Ui/States/" + std::string(name))); }
SceneObject& Child(SceneObject& object, std::string_view name) {
    for (Transform& child : object.GetTransform().Children())
        if (child.Name() == name) return child.GetSceneObject();
    throw KeyNotFoundError(std::string(name));
}

TEST(States, PresetsAreAppliedInAuthoredOrder) {
    TestWorld world;
    SceneObject& slot = Make("Slot");
    SceneObject& place = Child(slot, "Place");
    SceneObject& icon = Child(slot, "Icon");
    EXPECT_EQ(world.ConsumeWarnings(), std::vector<std::string>());
    EXPECT_TRUE(slot.IsActive()) << "only the first of an id counts";
    EXPECT_EQ(icon.Get<RectTransform>()->SizeDelta(), Vec2(10, 20)) << "a colour does not fit a rectangle and is skipped";
    EXPECT_EQ(icon.GetTransform().LocalScale(), Vec3(2));
    EXPECT_EQ(icon.Get<Image>()->Color(), Color(0, 0, 1, 1));
    EXPECT_FALSE(icon.Get<Image>()->IsEnabled());

    AMultiStateBehaviour& states = *slot.Get<AMultiStateBehaviour>();
    std::vector<std::string> faults;
    CheckStateTargets(states, faults);
    EXPECT_EQ(faults, std::vector<std::string>{"'Icon' has nothing for GraphicColorPreset to change"});
    slot.GetTransform().SetLocalPosition({5, 0, 0});
    slot.GetTransform().SetLocalRotation(Math::FromEuler({0, 0, 90}));
    EXPECT_FALSE(states.ApplyState(Cell::selected));
    EXPECT_EQ(states.CurrentState(), "selected");
    EXPECT_FALSE(place.IsActive());
    EXPECT_TRUE(states.ApplyState(Cell::Selected));
    EXPECT_TRUE(place.IsActive());
    EXPECT_FALSE(icon.IsActive());
    EXPECT_EQ(icon.Get<Image>()->Color(), Color(1, 0, 0, 1));
    EXPECT_LT(glm::distance(place.GetTransform().Position(), Vec3(1, 2, 3)), 1e-5f);
    EXPECT_NEAR(Math::ToEuler(place.GetTransform().Rotation()).z, 180, 1e-3f);

    icon.Get<Image>()->SetColor({});
    states.SetCurrentState("Selected");
    EXPECT_EQ(icon.Get<Image>()->Color(), Color(1, 0, 0, 1)) << "the same state is applied again";
}

TEST(States, ObjectsOfTheCurrentStateAreActive) {
    TestWorld world;
    SceneObject& objects = Make("Objects");
    const auto active = [&] {
        std::string names;
        for (std::string_view name : {"One", "Two", "Three"})
            if (Child(objects, name).IsActive()) names += std::string(name) + " ";
        return names;
    };
    AMultiStateBehaviour& states = *objects.Get<AMultiStateBehaviour>();
    EXPECT_EQ(active(), "Two Three ");
    EXPECT_TRUE(states.ApplyState("A"));
    EXPECT_EQ(active(), "One Two ");
    EXPECT_FALSE(states.ApplyState("C"));
    EXPECT_EQ(active(), "");
    EXPECT_EQ(states.CurrentState(), "C");

    StateAction action{StateBehaviour::Activate, &Child(objects, "One"), {}, {}, {}};
    action.Apply();
    EXPECT_EQ(active(), "One ");
    action.Behaviour = static_cast<StateBehaviour>(6);
    EXPECT_THROW(action.Apply(), ArgumentRangeError);
}

TEST(Toggles, ShowWhatTheirStateAsksFor) {
    TestWorld world;
    SceneObject& toggles = Make("Toggles");
    EXPECT_EQ(world.ConsumeWarnings(), std::vector<std::string>());
    Image &image = *Child(toggles, "Image").Get<Image>(), &dot = *Child(toggles, "Dot").Get<Image>();
    RichTextLabel& text = *Child(toggles, "Text").Get<RichTextLabel>();
    const Ref<Sprite> coin = Content::Load<Sprite>("Sprites/coin");
    const Color white{1, 1, 1, 1}, grey{0.5f, 0.5f, 0.5f, 1}, red{1, 0, 0, 1};
    ToggleList& list = *toggles.Get<ToggleList>();
    EXPECT_TRUE(list.State());
    EXPECT_FALSE(image.Sprite()) << "nothing is applied before the first call";

    list.SetState(false);
    EXPECT_FALSE(image.IsEnabled());
    EXPECT_EQ(image.Color(), white) << "hidden ones keep their look";
    EXPECT_EQ(text.Color(), grey);
    EXPECT_FALSE(dot.GetSceneObject().IsActive());
    EXPECT_EQ(dot.Color(), white);

    list.SetState(true);
    EXPECT_TRUE(image.IsEnabled());
    EXPECT_EQ(image.Sprite(), coin);
    EXPECT_EQ(text.Color(), white);
    EXPECT_TRUE(dot.GetSceneObject().IsActive());
    EXPECT_EQ(dot.Sprite(), coin);
    EXPECT_EQ(dot.Color(), red);

    toggles.Get<ToggleState>()->SetState(false);
    EXPECT_EQ(Child(toggles, "Group").Get<CanvasGroup>()->Alpha(), 0.25f);
    toggles.Get<ToggleState>()->SetState(true);
    EXPECT_EQ(Child(toggles, "Group").Get<CanvasGroup>()->Alpha(), 1);
}

TEST(Toggles, GroupsSwitchARangeOfItems) {
    TestWorld world;
    SceneObject& items = Make("Items");
    ToggleItemsGroup& group = *items.Get<ToggleItemsGroup>();
    const auto states = [&] {
        std::string all;
        for (const auto& item : group.Items) all += item->State() ? '1' : '0';
        return all;
    };
    EXPECT_EQ(states(), "100000") << "the variable's value at the wake";
    const Ref<Orvik::DataStructures::Variables::BoolVariable> flag =
        Content::Load<Orvik::DataStructures::Variables::BoolVariable>("Ui/States/Flag");
    flag->SetValue(false);
    EXPECT_EQ(states(), "000000");

    struct {
        bool State;
        int Start, Count;
        std::string Expected;
    } cases[] = {{true, 2, 3, "001110"}, {false, 2, 3, "001110"}, {true, 4, -1, "000011"}, {true, 0, 0, "000000"}};
    for (const auto& each : cases) {
        group.Setup(each.State, each.Start, each.Count);
        EXPECT_EQ(states(), each.Expected);
    }
    EXPECT_THROW(group.Setup(true, 5, 2), ArgumentRangeError);
    EXPECT_EQ(states(), "000001");

    Destroy(&items);
    world.RunFrame();
    flag->SetValue(true);
}

}  // namespace
