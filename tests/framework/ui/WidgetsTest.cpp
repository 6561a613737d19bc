#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/render/Sprite.h"
#include "engine/ui/Controls.h"
#include "framework/ui/states/Toggles.h"
#include "framework/ui/widgets/DynamicObjectList.h"
#include "framework/ui/widgets/MeshImages.h"
#include "framework/ui/widgets/RectButton.h"
#include "framework/ui/widgets/ToggleObserverButton.h"
#include "tests/engine/ui/UiWorld.h"

using namespace Engine;
using namespace Orvik::CustomUI::Buttons;
using namespace Orvik::CustomUI::DynamicObjectList;
using Orvik::DataStructures::EventArgs;

namespace {

class ListButton : public Component, public virtual IClickableComponent {
public:
    static void Describe(TypeBuilder<ListButton>& type) { type.Base<Component>(); }
    Event& OnClicked() override { return _clicked; }
    Event& OnHold() override { return _hold; }

private:
    Event _clicked, _hold;
};

struct Listener : RefTarget {
    void OnClicked() { ++Clicks; }
    void OnIndex(int index, const EventArgs&) { Index = index; }
    void OnButton(ListButton* button, const EventArgs&) { Button = button; }
    int Clicks = 0, Index = -1;
    ListButton* Button = nullptr;
};

TEST(Widgets, AButtonWithoutGraphicCanBeClicked) {
    UiWorld world;
    RectButton& button = world.MakeRect("Area", *world.RootCanvas, {0, 0, 100, 100}).GetSceneObject().Add<RectButton>();
    Listener listener;
    button.OnClick().Listeners().AddListener({&listener, &Listener::OnClicked});
    world.RunFrame();
    const auto click = [&](PointerButton pointerButton = PointerButton::Primary) {
        Pointer::Press(world.CanvasToScreen({50, 50}), pointerButton);
        world.RunFrame();
        Pointer::Release(world.CanvasToScreen({50, 50}), pointerButton);
        world.RunFrame();
    };
    click();
    EXPECT_EQ(listener.Clicks, 1);
    click(PointerButton::Secondary);
    EXPECT_EQ(listener.Clicks, 1);
    button.SetEnabled(false);
    PointerEvent event;
    button.OnPointerClick(event);
    EXPECT_EQ(listener.Clicks, 1);
    EXPECT_EQ(button.Shape().QuadCount(), 0);
}

TEST(Widgets, AButtonTogglesTheObservedFlag) {
    using Orvik::StateControls::Toggle::ToggleBehaviour;
    TestWorld world;
    SceneObject& object = SceneObject::Make("Mute", {}, true);
    Button& button = object.Add<Button>();
    ToggleObserverButton& observer = object.Add<ToggleObserverButton>();
    ToggleBehaviour& toggle = object.Add<ToggleBehaviour>();
    observer.Button = &button;
    observer.ToggleableBehaviour = &toggle;
    Orvik::DataStructures::Observables::BaseTypes::OBool flag;
    observer.Observe(&flag);
    world.RunFrame();
    button.SignalClicked().Dispatch();
    EXPECT_TRUE(flag.Value());
    EXPECT_TRUE(toggle.State());
    button.SignalClicked().Dispatch();
    EXPECT_FALSE(toggle.State());
    EXPECT_EQ(world.ConsumeWarnings(), std::vector<std::string>());
    SceneObject::Make("Loose").Add<ToggleObserverButton>();
    world.RunFrame();
    EXPECT_EQ(world.ConsumeWarnings(), std::vector<std::string>{"[Loose] => ToggleObserverButton missing reference"});
}

TEST(Widgets, SpecialImagesChangeTheirColoursAndTextureCoordinates) {
    UiWorld world;
    auto& gradient =
        world.MakeRect("Gradient", *world.RootCanvas, {0, 0, 10, 10}).GetSceneObject().Add<Orvik::CustomUI::Gradients::SmoothGradient>();
    gradient.SetColor({1, 1, 0, 1});
    gradient.TopRightColor = {0, 1, 1, 1};
    gradient.BottomLeftColor = {1, 1, 1, 1};
    const auto& corners = gradient.Shape().Corners();  // clockwise from the lower left
    ASSERT_EQ(corners.size(), 4u);
    EXPECT_EQ(corners[0].Color, Rgba8(Color(1, 1, 0, 1)));
    EXPECT_EQ(corners[1].Color, Rgba8(Color(0, 0, 0, 0)));
    EXPECT_EQ(corners[2].Color, Rgba8(Color(0, 1, 0, 1)));
    EXPECT_EQ(corners[3].Color, Rgba8(Color(0, 0, 0, 1)));

    auto& image = world.MakeRect("Part", *world.RootCanvas, {0, 0, 10, 10})
                      .GetSceneObject()
                      .Add<Assets::Scripts::Orvik::CustomUI::ImageWithOverriddenUvs>();
    image.SetSprite(Content::Load<Sprite>("Sprites/coin"));
    const Vec2 minUV = image.Shape().Corners()[0].UV, maxUV = image.Shape().Corners()[2].UV;
    image.MinU = 0.5f;
    image.MaxV = 0.5f;
    image.MarkVerticesDirty();
    EXPECT_EQ(image.Shape().Corners()[0].UV, Vec2(0.5f + minUV.x / 2, minUV.y / 2));
    EXPECT_EQ(image.Shape().Corners()[2].UV, Vec2(0.5f + maxUV.x / 2, maxUV.y / 2));
}

TEST(Widgets, ButtonListsGrowAndReportWhichButtonWasClicked) {
    TestWorld world;
    RegisterType<ListButton>();
    SceneObject& original = SceneObject::Make("Button");
    original.Add<ListButton>();
    SceneObject& parent = SceneObject::Make("List");
    DynamicButtonList<ListButton> list(&original, &parent.GetTransform());
    EXPECT_FALSE(list[-1]);
    EXPECT_EQ(list.Count(), 0);
    ListButton* fifth = list.GetObjectAt(4);
    EXPECT_EQ(parent.GetTransform().ChildCount(), 5);
    EXPECT_EQ(fifth, list[4]);

    list.DeactivateRest(1);
    list.ActivateFirstXItems(2, false);
    EXPECT_TRUE(list[1]->GetSceneObject().IsActive());
    EXPECT_FALSE(list[2]->GetSceneObject().IsActive());
    list.ActivateFirstXItems(9, false);
    EXPECT_EQ(list.Count(), 5);
    list.ActivateFirstXItems(6, true);
    EXPECT_EQ(list.Count(), 6);

    Listener listener;
    fifth->OnClicked()(*fifth, EventArgs::Empty());
    list.OnButtonClickedIndex().AddListener({&listener, &Listener::OnIndex});
    list.OnButtonClicked().AddListener({&listener, &Listener::OnButton});
    fifth->OnClicked()(*fifth, EventArgs::Empty());
    EXPECT_EQ(listener.Index, 4);
    EXPECT_EQ(listener.Button, fifth);
    list.RegisterClickListener(*original.Get<ListButton>());
    EXPECT_THROW(original.Get<ListButton>()->OnClicked()(*original.Get<ListButton>(), EventArgs::Empty()), Error);

    list.Dispose();
    fifth->OnClicked()(*fifth, EventArgs::Empty());
    EXPECT_EQ(parent.GetTransform().ChildCount(), 6);

    auto destroyedList = std::make_unique<DynamicButtonList<ListButton>>(&original, &parent.GetTransform());
    ListButton* closeButton = destroyedList->GetObjectAt(0);
    destroyedList->OnButtonClickedIndex().AddListener({&listener, &Listener::OnIndex});
    destroyedList->OnButtonClicked().AddListener([&](ListButton*, const EventArgs&) { destroyedList.reset(); });
    closeButton->OnClicked()(*closeButton, EventArgs::Empty());
    EXPECT_EQ(listener.Index, 4) << "a list that was destroyed by its listener must not call others";

    SceneObject& withoutButton = SceneObject::Make("Bare");
    DynamicSceneObjectList<ListButton> invalidList(&withoutButton, &parent.GetTransform());
    EXPECT_THROW(invalidList.GetObjectAt(0), InvalidOperationError);
    world.RunFrame();
    EXPECT_EQ(parent.GetTransform().ChildCount(), 7) << "the copy without a button must be destroyed";
}

}  // namespace
