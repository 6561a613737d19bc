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

enum class CellState { Locked, Selected, selected };
std::array<EnumName, 3> EnumNames(CellState) { return {{{"Locked", 0}, {"Selected", 1}, {"selected", 2}}}; }

SceneObject& InstantiateSample(std::string_view name) { return *Instantiate(Content::Load<SceneObject>("Ui/States/" + std::string(name))); }
SceneObject& ChildOf(SceneObject& object, std::string_view name) {
    for (Transform& child : object.GetTransform().Children())
        if (child.Name() == name) return child.GetSceneObject();
    throw KeyNotFoundError(std::string(name));
}

TEST(States, PresetsAreAppliedInTheOrderOfTheContentFile) {
    TestWorld world;
    SceneObject& slot = InstantiateSample("Slot");
    SceneObject& placeholder = ChildOf(slot, "Place");
    SceneObject& icon = ChildOf(slot, "Icon");
    EXPECT_EQ(world.ConsumeWarnings(), std::vector<std::string>());
    EXPECT_TRUE(slot.IsActive()) << "if two states have the same ID, only the first may be applied";
    EXPECT_EQ(icon.Get<RectTransform>()->SizeDelta(), Vec2(10, 20)) << "a colour preset cannot change a rectangle and must be skipped";
    EXPECT_EQ(icon.GetTransform().LocalScale(), Vec3(2));
    EXPECT_EQ(icon.Get<Image>()->Color(), Color(0, 0, 1, 1));
    EXPECT_FALSE(icon.Get<Image>()->IsEnabled());

    AMultiStateBehaviour& states = *slot.Get<AMultiStateBehaviour>();
    std::vector<std::string> errors;
    CheckStateTargets(states, errors);
    EXPECT_EQ(errors, std::vector<std::string>{"'Icon' is no valid target for 'GraphicColorPreset'"});
    slot.GetTransform().SetLocalPosition({5, 0, 0});
    slot.GetTransform().SetLocalRotation(Math::FromEuler({0, 0, 90}));
    EXPECT_FALSE(states.ApplyState(CellState::selected));
    EXPECT_EQ(states.CurrentState(), "selected");
    EXPECT_FALSE(placeholder.IsActive());
    EXPECT_TRUE(states.ApplyState(CellState::Selected));
    EXPECT_TRUE(placeholder.IsActive());
    EXPECT_FALSE(icon.IsActive());
    EXPECT_EQ(icon.Get<Image>()->Color(), Color(1, 0, 0, 1));
    EXPECT_LT(glm::distance(placeholder.GetTransform().Position(), Vec3(1, 2, 3)), 1e-5f);
    EXPECT_NEAR(Math::ToEuler(placeholder.GetTransform().Rotation()).z, 180, 1e-3f);

    icon.Get<Image>()->SetColor({});
    states.SetCurrentState("Selected");
    EXPECT_EQ(icon.Get<Image>()->Color(), Color(1, 0, 0, 1)) << "setting the current state again must apply it again";
}

TEST(States, ObjectsOfTheCurrentStateAreActive) {
    TestWorld world;
    SceneObject& objects = InstantiateSample("Objects");
    const auto activeObjects = [&] {
        std::string names;
        for (std::string_view name : {"One", "Two", "Three"})
            if (ChildOf(objects, name).IsActive()) names += std::string(name) + " ";
        return names;
    };
    AMultiStateBehaviour& states = *objects.Get<AMultiStateBehaviour>();
    EXPECT_EQ(activeObjects(), "Two Three ");
    EXPECT_TRUE(states.ApplyState("A"));
    EXPECT_EQ(activeObjects(), "One Two ");
    EXPECT_FALSE(states.ApplyState("C"));
    EXPECT_EQ(activeObjects(), "");
    EXPECT_EQ(states.CurrentState(), "C");

    StateAction action{StateBehaviour::Activate, &ChildOf(objects, "One"), {}, {}, {}};
    action.Apply();
    EXPECT_EQ(activeObjects(), "One ");
    action.Behaviour = static_cast<StateBehaviour>(6);
    EXPECT_THROW(action.Apply(), ArgumentRangeError);
}

TEST(Toggles, ApplyTheLookOfTheirState) {
    TestWorld world;
    SceneObject& toggles = InstantiateSample("Toggles");
    EXPECT_EQ(world.ConsumeWarnings(), std::vector<std::string>());
    Image &image = *ChildOf(toggles, "Image").Get<Image>(), &dot = *ChildOf(toggles, "Dot").Get<Image>();
    RichTextLabel& text = *ChildOf(toggles, "Text").Get<RichTextLabel>();
    const Ref<Sprite> coin = Content::Load<Sprite>("Sprites/coin");
    const Color white{1, 1, 1, 1}, grey{0.5f, 0.5f, 0.5f, 1}, red{1, 0, 0, 1};
    ToggleList& list = *toggles.Get<ToggleList>();
    EXPECT_TRUE(list.State());
    EXPECT_FALSE(image.Sprite()) << "a toggle must not change its target before the first call of SetState()";

    list.SetState(false);
    EXPECT_FALSE(image.IsEnabled());
    EXPECT_EQ(image.Color(), white) << "a hidden image must keep its colour";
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
    EXPECT_EQ(ChildOf(toggles, "Group").Get<CanvasGroup>()->Alpha(), 0.25f);
    toggles.Get<ToggleState>()->SetState(true);
    EXPECT_EQ(ChildOf(toggles, "Group").Get<CanvasGroup>()->Alpha(), 1);
}

TEST(Toggles, GroupsSwitchARangeOfItems) {
    TestWorld world;
    SceneObject& items = InstantiateSample("Items");
    ToggleItemsGroup& group = *items.Get<ToggleItemsGroup>();
    const auto states = [&] {
        std::string flags;
        for (const auto& item : group.Items) flags += item->State() ? '1' : '0';
        return flags;
    };
    EXPECT_EQ(states(), "100000") << "the first item must have the value of its variable";
    const Ref<Orvik::DataStructures::Variables::BoolVariable> flag =
        Content::Load<Orvik::DataStructures::Variables::BoolVariable>("Ui/States/Flag");
    flag->SetValue(false);
    EXPECT_EQ(states(), "000000");

    struct {
        bool State;
        int Start, Count;
        std::string Expected;
    } cases[] = {{true, 2, 3, "001110"}, {false, 2, 3, "001110"}, {true, 4, -1, "000011"}, {true, 0, 0, "000000"}};
    for (const auto& test : cases) {
        group.Setup(test.State, test.Start, test.Count);
        EXPECT_EQ(states(), test.Expected);
    }
    EXPECT_THROW(group.Setup(true, 5, 2), ArgumentRangeError);
    EXPECT_EQ(states(), "000001");

    Destroy(&items);
    world.RunFrame();
    flag->SetValue(true);  // must not call the destroyed items
}

}  // namespace
