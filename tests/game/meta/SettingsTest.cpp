#include <gtest/gtest.h>

#include <set>

#include "engine/content/Content.h"
#include "engine/core/Error.h"
#include "engine/physics/BoxCollider.h"
#include "engine/platform/Phone.h"
#include "engine/render/Light.h"
#include "engine/render/Renderer.h"
#include "engine/render/Shader.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/Transform.h"
#include "engine/ui/Controls.h"
#include "framework/core/game/KelmarGame.h"
#include "framework/saving/DataStorage.h"
#include "framework/saving/game/AppDataSO.h"
#include "framework/saving/game/SaveData.h"
#include "framework/ui/states/Toggles.h"
#include "game/meta/settings/GraphicsManager.h"
#include "game/meta/settings/SettingRows.h"
#include "game/meta/windows/RateWindow.h"
#include "game/playback/effects/BlobShadow.h"
#include "services/mobile/game/Vibrations.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Kelmar;
using Kelmar::Data::SaveData;
using Kelmar::Windows::Controllers::RateWindowController;

namespace {

std::string PhoneLog;

struct LoggingPhone : Phone {
    bool CanVibrate() override { return true; }
    void Vibrate(std::int64_t milliseconds) override { PhoneLog += std::to_string(milliseconds) + " "; }
    void OpenUrl(const std::string& url) override { PhoneLog += url; }
};

struct Settings : testing::Test {
    Settings() {
        SceneObject::Make("Game").Add<KelmarGame>();
        PhoneLog.clear();
        Phone::Use(std::make_unique<LoggingPhone>());
    }
    template <class T> T& Find(SceneObject& root, std::string_view name = {}) {
        std::vector<T*> components;
        root.GetAllInTree(components, true);
        for (T* component : components)
            if (name.empty() || component->Name() == name) return *component;
        throw std::invalid_argument(std::string(name));
    }

    TemporaryDataFolder Saves;
    TestWorld World{TestWorld::Content::Shipped};
};

TEST_F(Settings, EachRowSwitchesItsSetting) {
    SaveData::AppData().SetShadowsOn(true);
    auto& graphics = *Instantiate(Content::Load<GraphicsManager>("Managers/Graphics"));
    graphics.StartRoutine(graphics.LoadingRoutine());
    EXPECT_EQ(CurrentRenderSettings().Shadows, ShadowQuality::HardOnly) << "the saved setting is applied";
    const Ref<Shader> outlineShader = Shader::Find("Comic/Surface");
    EXPECT_EQ(outlineShader->MaximumDetail(), 250);

    SceneObject& window = *Instantiate(Content::Load<SceneObject>("Windows/SettingsWindow"));
    const auto clickRow = [&](UI::AToggleSettingButton& row) {
        const auto& toggle = Find<Orvik::StateControls::Toggle::ToggleState>(row.GetSceneObject());
        EXPECT_EQ(toggle.State(), row.GetState()) << row.Name();
        Find<Button>(row.GetSceneObject()).SignalClicked().Dispatch();
        EXPECT_EQ(toggle.State(), row.GetState()) << row.Name();
    };
    std::vector<UI::AToggleSettingButton*> rows;
    window.GetAllInTree(rows);
    ASSERT_EQ(rows.size(), 4u);
    for (auto* row : rows) clickRow(*row);
    EXPECT_EQ(CurrentRenderSettings().Shadows, ShadowQuality::Disable);
    EXPECT_EQ(outlineShader->MaximumDetail(), 150);
    EXPECT_FALSE(SaveData::AppData().ShadowsOn() || SaveData::AppData().OutlinesOn() || SaveData::AppData().VibrationsOn());
    EXPECT_TRUE(SaveData::AppData().TrailOn());

    Mobile::Vibrations::Vibrate(Mobile::VibrationIntensity::Strong);
    EXPECT_EQ(PhoneLog, "");
    for (auto* row : rows) clickRow(*row);
    Mobile::Vibrations::Vibrate(Mobile::VibrationIntensity::Strong);
    EXPECT_EQ(PhoneLog, "20 ");
    EXPECT_EQ(World.ConsumeWarnings(), std::vector<std::string>());
}

struct RefusingPhone : Phone {
    bool CanVibrate() override { throw InvalidOperationError("not allowed"); }
    void OpenUrl(const std::string&) override { throw InvalidOperationError("there is no store"); }
};

TEST_F(Settings, AnErrorDuringVibrationIsOnlyLogged) {
    Phone::Use(std::make_unique<RefusingPhone>());
    EXPECT_NO_THROW(Mobile::Vibrations::Vibrate(Mobile::VibrationIntensity::Strong));
    EXPECT_TRUE(World.HasLogged("not allowed"));
}

TEST_F(Settings, EachSwitchChangesADifferentSetting) {
    for (const char* manager : {"Audio/AudioManager", "Managers/Sounds"}) Instantiate(Content::Load<SceneObject>(manager));
    auto& graphics = *Instantiate(Content::Load<GraphicsManager>("Managers/Graphics"));
    graphics.StartRoutine(graphics.LoadingRoutine());
    const auto serializeSettings = [] { return SaveData::AppDataDS().ExternalSaveData(true, false); };
    std::vector<Button*> buttons;
    Instantiate(Content::Load<SceneObject>("Windows/SettingsWindow"))->GetAllInTree(buttons);
    std::set<std::string> differentSettings{serializeSettings()};
    for (Button* button : buttons) {
        if (button->Name() != "Switch") continue;
        button->SignalClicked().Dispatch();
        const bool isDifferent = differentSettings.insert(serializeSettings()).second;
        EXPECT_TRUE(isDifferent) << button->GetTransform().Parent()->Name();
        button->SignalClicked().Dispatch();
    }
    EXPECT_GT(differentSettings.size(), 2u);
}

TEST_F(Settings, BlobShadowsReplaceDisabledShadows) {
    SceneObject& ground = SceneObject::Make("Ground");
    ground.SetLayer(Layers::Find("Ground"));
    ground.Add<BoxCollider>();
    std::vector<SceneObject*> blobShadows;
    for (const char* name : {"Hero", "Enemy"}) {
        SceneObject& person = SceneObject::Make(name);
        person.GetTransform().SetPosition({0, 1, 0});
        blobShadows.push_back(&SceneObject::Make("Disc", &person.GetTransform()));
        blobShadows.back()->Add<MeshRenderer>();
        blobShadows.back()->Add<BlobShadow>();
    }
    SaveData::AppData().SetShadowsOn(true);
    World.RunFrame();
    for (const SceneObject* blobShadow : blobShadows) EXPECT_FALSE(blobShadow->IsActive());
    ShadowSettings().SetValue(false);
    World.RunFrame();
    for (const SceneObject* blobShadow : blobShadows) {
        EXPECT_TRUE(blobShadow->IsActive());
        EXPECT_NEAR(blobShadow->GetTransform().Position().y, 0.55f, 0.001f) << "the blob shadow lies on the ground";
    }
    ShadowSettings().SetValue(true);
    for (const SceneObject* blobShadow : blobShadows) EXPECT_FALSE(blobShadow->IsActive());
}

TEST_F(Settings, OnlyAFiveStarRatingOpensTheStore) {
    auto& window = *Instantiate(Content::Load<RateWindowController>("Windows/RateWindow"));
    std::string results;
    window.OnCloseRequestSignal().AddListener(
        [&](bool, const Value& result, RateWindowController::ClosedCallback) { results += result.Get<bool>() ? "true " : "false "; });
    window.OnShowView(nullptr);
    const auto click = [&](std::string_view name) {
        Find<Button>(window.GetSceneObject(), name).OnPointerClick(*std::make_unique<PointerEvent>());
    };
    const auto describeStars = [&] {
        std::string stars;
        for (const char* number : {"1", "2", "3", "4", "5"}) {
            const bool isLit = Find<Button>(window.GetSceneObject(), std::string("Lit") + number).GetSceneObject().IsActive();
            EXPECT_NE(Find<Button>(window.GetSceneObject(), std::string("Unlit") + number).GetSceneObject().IsActive(), isLit);
            stars += isLit ? "*" : ".";
        }
        return stars;
    };
    EXPECT_EQ(describeStars(), "*....");
    click("Send");
    click("Unlit3");
    EXPECT_EQ(describeStars(), "***..");
    click("Send");
    EXPECT_FALSE(SaveData::AppData().RatedApp());
    click("Unlit5");
    Phone::Use(std::make_unique<RefusingPhone>());
    click("Send");
    EXPECT_FALSE(SaveData::AppData().RatedApp());
    Phone::Use(std::make_unique<LoggingPhone>());
    click("Lit2");
    EXPECT_EQ(describeStars(), "**...");
    click("Unlit5");
    click("CloseRating");
    EXPECT_EQ(PhoneLog, "");
    click("Send");
    EXPECT_EQ(results, "false false false false true ");
    EXPECT_TRUE(PhoneLog.starts_with("market://details?id="));
    EXPECT_TRUE(SaveData::AppData().RatedApp());
}

}  // namespace
