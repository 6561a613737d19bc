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

// What the game says in passing. All of it moves in real time, also while the game stands still.
namespace Kelmar::UI {

class AlertMessagePreset : public Engine::DataAsset {
public:
    static void Describe(Engine::TypeBuilder<AlertMessagePreset>& type);
    Engine::LocalizedString message;
    Engine::Color textColor{1, 1, 1, 1};
};

class AlertMessageDisplay : public Orvik::Core::AServiceManager<AlertMessageDisplay> {  // the one banner for warnings
public:
    static void Describe(Engine::TypeBuilder<AlertMessageDisplay>& type);
    Engine::Tween ShowMessage(Engine::Ref<AlertMessagePreset> message);  // one that is shown goes first
    Engine::Tween HideMessage();

protected:
    void OnStart() override;

private:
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
    void RequestDespawn() { SignalRequestDespawn().Dispatch(*this); }

    Engine::Ref<Engine::Localize> MessageLocalize;
    Engine::Ref<Engine::RichTextLabel> MessageText;
    Engine::Ref<Engine::RectTransform> MessageTransform;
    Engine::Ref<Engine::Canvas> MessageCanvas;
};

// Short hints that rise from where the player tapped, and fade.
class HintMessagesManager : public Orvik::Core::AServiceManager<HintMessagesManager> {
public:
    static void Describe(Engine::TypeBuilder<HintMessagesManager>& type);
    static HintMessagesManager* Instance() { return Orvik::Core::AGame::Service<HintMessagesManager>(); }
    const std::string& TryAgainLaterTerm() const { return tryAgainLaterTerm.Term; }
    const std::string& UnavailableOfflineTerm() const { return unavailableOfflineTerm.Term; }
    const std::string& InsufficientFundsTerm() const { return insufficientFundsTerm.Term; }
    Engine::Color ColorNegative() const { return colorNegative; }
    const std::string& NoAdvertTerm() const;  // the first of them, or the second while there is no network
    void SpawnMessage(const std::string& term, Engine::Color color, Engine::Vec3 position, Engine::Canvas& canvas) const;
    void SpawnNegative(const std::string& term, const Engine::Component& at) const;  // where the player tapped in vain

protected:
    void OnWake() override;

private:
    void DespawnMessage(HintMessageController& controller);

    Engine::Ref<Engine::Transform> hintMessageTemplate;
    Engine::LocalizedString tryAgainLaterTerm, unavailableOfflineTerm, insufficientFundsTerm;
    Engine::Color colorNegative{1, 0.3f, 0.3f, 1};
};

}  // namespace Kelmar::UI
