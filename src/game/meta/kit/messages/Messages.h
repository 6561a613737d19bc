#pragma once
#include "engine/content/DataAsset.h"
#include "engine/motion/Tween.h"
#include "engine/text/Label.h"
#include "engine/text/Localization.h"
#include "framework/core/ServiceBases.h"

namespace Engine {
class Canvas;
class CanvasGroup;
}  // namespace Engine

// Short messages that do not interrupt the game. Their animations also play while the game is paused.
namespace Kelmar::UI {

class AlertMessagePreset : public Engine::DataAsset {
public:
    static void Describe(Engine::TypeBuilder<AlertMessagePreset>& type);
    Engine::LocalizedString message;
    Engine::Color textColor{1, 1, 1, 1};
};

// The banner for warnings. It stays visible until HideMessage() is called.
class AlertMessageDisplay : public Orvik::Core::AServiceManager<AlertMessageDisplay> {
public:
    static void Describe(Engine::TypeBuilder<AlertMessageDisplay>& type);
    Engine::Tween ShowMessage(Engine::Ref<AlertMessagePreset> message);  // hides the previous message first
    Engine::Tween HideMessage();

protected:
    void OnStart() override;

private:
    bool IsCurrentlyShown() const;
    void AppendShowAnimation(Engine::TweenSequence& sequence);
    Engine::Tween HideAnimation();

    Engine::Ref<Engine::Transform> box;
    Engine::Ref<Engine::RichTextLabel> textField;
    Engine::Ref<Engine::Localize> textFieldLocalize;
    Engine::Ref<Engine::CanvasGroup> textCanvasGroup;
    float tweenDuration = 0.4f;
};

class HintMessageController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<HintMessageController>& type);
    static Engine::Signal<HintMessageController&>& SignalRequestDespawn();
    void Play();
    void SetTerm(const std::string& term);
    void SetColor(Engine::Color color);
    void SetSortingLayer(int layer);

private:
    void HideAndFoldText();
    void RequestDespawn() { SignalRequestDespawn().Dispatch(*this); }

    Engine::Ref<Engine::Localize> MessageLocalize;
    Engine::Ref<Engine::RichTextLabel> MessageText;
    Engine::Ref<Engine::RectTransform> MessageTransform;
    Engine::Ref<Engine::Canvas> MessageCanvas;
};

// Spawns short hints that rise and fade out.
class HintMessagesManager : public Orvik::Core::AServiceManager<HintMessagesManager> {
public:
    static void Describe(Engine::TypeBuilder<HintMessagesManager>& type);
    static HintMessagesManager* Instance() { return Orvik::Core::AGame::Service<HintMessagesManager>(); }
    const std::string& TryAgainLaterTerm() const { return tryAgainLaterTerm.Term; }
    const std::string& UnavailableOfflineTerm() const { return unavailableOfflineTerm.Term; }
    const std::string& InsufficientFundsTerm() const { return insufficientFundsTerm.Term; }
    Engine::Color ColorNegative() const { return colorNegative; }
    // The hint if no advert can be shown. Returns UnavailableOfflineTerm() if the phone is offline, otherwise TryAgainLaterTerm().
    const std::string& NoAdvertTerm() const;
    void SpawnMessage(const std::string& term, Engine::Color color, Engine::Vec3 position, Engine::Canvas& canvas) const;
    void SpawnNegativeMessage(const std::string& term, const Engine::Component& button) const;

protected:
    void OnWake() override;

private:
    void DespawnMessage(HintMessageController& controller);

    Engine::Ref<Engine::Transform> hintMessageTemplate;
    Engine::LocalizedString tryAgainLaterTerm, unavailableOfflineTerm, insufficientFundsTerm;
    Engine::Color colorNegative{1, 0.3f, 0.3f, 1};
};

}  // namespace Kelmar::UI
