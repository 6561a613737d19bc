#pragma once
#include <optional>
#include <string>
#include <vector>

#include "engine/audio/AudioManager.h"
#include "engine/audio/SoundName.h"
#include "engine/core/Signal.h"
#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"

namespace Orvik::DataStructures::Variables {
class FloatVariable;
}
namespace Kelmar::Comics {
class AComicCoverController;

class PanelDefinition {
public:
    static void Describe(Engine::TypeBuilder<PanelDefinition>& type);
    PanelDefinition() = default;
    explicit PanelDefinition(Engine::Ref<AComicCoverController> revealController) : _RevealController(revealController) {}

    const Engine::Ref<AComicCoverController>& RevealController() const { return _RevealController; }  // null if the panel is always visible
    std::optional<float> PanelTimeOverride() const;  // seconds to read the panel, or nullopt for the page's default
    bool operator==(const PanelDefinition& other) const { return _RevealController == other._RevealController; }

private:
    Engine::Ref<AComicCoverController> _RevealController;
    bool _OverridePanelTime = false;
    float _PanelTimeOverride = 0;
};

// Component of the root object of a comic page. Plays the page's music and reveals the panels one after another, with time to read each
// panel before the next one.
//
//     page.RevealCompletedSignal.AddListener({this, &Reader::OnPageRevealed});
//     page.PlayRevealEffect();
//     page.SkipPanel();  // e.g. on a tap: reveals the current panel immediately and continues with the next one
//
// RevealCompletedSignal is dispatched after the last panel, and also when a running reveal is interrupted, e.g. by SkipPanel().
class ComicPageController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ComicPageController>& type);

    bool IsPlaying() const { return _currentSequenceAction >= 0 && _currentSequenceAction < PanelCount(); }
    void PlayRevealEffect();
    void SkipPanel();
    void InterruptCurrentReveal();
    void InterruptIfPlaying();
    void SetCovered(bool covered);
    float GetStartTimeOfPanel(int index) const;

    Engine::Signal<> RevealCompletedSignal;

protected:
    void OnWake() override { _currentSequenceAction = Idle; }
    void OnDestroy() override { InterruptIfPlaying(); }

private:
    static constexpr int Idle = -1;

    int PanelCount() const { return static_cast<int>(_PanelDefinitions.size()); }
    float GetPanelTime(const PanelDefinition& panel) const;
    Engine::Tween CreateSequence(int startIndex);  // reveals the panels from this index on
    void AppendPanel(Engine::TweenSequence& sequence, int panelIndex);
    void OnSequenceStarted(int startIndex);
    void CoverPanelsFrom(int startIndex);
    void PlayMusicFrom(int panelIndex);
    void OnSequenceCompleted() { RevealCompletedSignal.Dispatch(); }

    Engine::SoundName _AudioTrack;
    Engine::Ref<Orvik::DataStructures::Variables::FloatVariable> _DefaultPanelTime;
    std::vector<PanelDefinition> _PanelDefinitions;

    Engine::Tween _revealTween;
    int _currentSequenceAction = Idle;               // index of the panel being revealed; PanelCount() after the last one
    Engine::SoundVoice _currentSoundGroupVariation;  // the page's music
};

}  // namespace Kelmar::Comics
