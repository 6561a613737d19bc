#include "game/meta/comics/ComicPageController.h"

#include <algorithm>

#include "engine/motion/Tweens.h"
#include "framework/data/Variables.h"
#include "game/meta/comics/ComicCovers.h"

using namespace Engine;

namespace Kelmar::Comics {

void PanelDefinition::Describe(TypeBuilder<PanelDefinition>& type) {
    type.Field<&PanelDefinition::_RevealController>("_RevealController")
        .Field<&PanelDefinition::_OverridePanelTime>("_OverridePanelTime")
        .Field<&PanelDefinition::_PanelTimeOverride>("_PanelTimeOverride");
}
std::optional<float> PanelDefinition::PanelTimeOverride() const {
    return _OverridePanelTime ? std::optional(_PanelTimeOverride) : std::nullopt;
}

void ComicPageController::Describe(TypeBuilder<ComicPageController>& type) {
    type.Base<Component>()
        .Field<&ComicPageController::_AudioTrack>("_AudioTrack")
        .Field<&ComicPageController::_DefaultPanelTime>("_DefaultPanelTime")
        .Field<&ComicPageController::_PanelDefinitions>("_PanelDefinitions");
}

void ComicPageController::PlayRevealEffect() {
    InterruptIfPlaying();
    _revealTween = CreateSequence(0);
}
void ComicPageController::SkipPanel() {
    InterruptCurrentReveal();
    const bool isLastPanelRevealed = _currentSequenceAction >= PanelCount();
    const int nextPanelIndex = isLastPanelRevealed ? 0 : _currentSequenceAction + 1;
    _revealTween = CreateSequence(nextPanelIndex);
}
void ComicPageController::InterruptCurrentReveal() {
    _revealTween.Complete();
    _currentSoundGroupVariation.Stop();
}
void ComicPageController::InterruptIfPlaying() {
    InterruptCurrentReveal();
    _currentSequenceAction = Idle;
}
void ComicPageController::SetCovered(bool covered) {
    InterruptIfPlaying();
    const float state = covered ? 0 : 1;
    for (const PanelDefinition& panel : _PanelDefinitions)
        if (panel.RevealController()) panel.RevealController()->SetPreviewState(state);
}

float ComicPageController::GetPanelTime(const PanelDefinition& panel) const {
    if (const std::optional<float> timeOverride = panel.PanelTimeOverride()) return *timeOverride;
    return _DefaultPanelTime->Value();
}
float ComicPageController::GetStartTimeOfPanel(int index) const {
    float startTime = 0;
    for (int i = 0; i < std::min(index, PanelCount()); ++i) {
        const PanelDefinition& panel = _PanelDefinitions[i];
        if (panel.RevealController()) startTime += panel.RevealController()->Duration() + GetPanelTime(panel);
    }
    return startTime;
}

Tween ComicPageController::CreateSequence(int startIndex) {
    TweenSequence sequence = Tweens::Sequence(*this);
    sequence.OnStart({this, [this, startIndex] { OnSequenceStarted(startIndex); }});
    for (int i = startIndex; i < PanelCount(); ++i) AppendPanel(sequence, i);
    sequence.OnComplete({this, &ComicPageController::OnSequenceCompleted});

    // If no panel is left to reveal, dispatch the signal immediately.
    const bool hasNothingToReveal = startIndex >= PanelCount();
    if (hasNothingToReveal) RevealCompletedSignal.Dispatch();
    return sequence;
}
void ComicPageController::AppendPanel(TweenSequence& sequence, int panelIndex) {
    const PanelDefinition& panel = _PanelDefinitions[panelIndex];
    if (!panel.RevealController()) return;  // the panel is always visible
    sequence.Append(panel.RevealController()->CreateAnimSequence());

    // Give the player time to read the panel before the next one is revealed.
    const bool isLastPanel = panelIndex == PanelCount() - 1;
    if (!isLastPanel) sequence.AppendInterval(GetPanelTime(panel));
    sequence.AppendCallback({this, [this, panelIndex] { _currentSequenceAction = panelIndex + 1; }});
}
void ComicPageController::OnSequenceStarted(int startIndex) {
    CoverPanelsFrom(startIndex);
    _currentSequenceAction = startIndex;

    // If no panel is left to reveal, play no music. A page without panels still gets music.
    const bool shouldPlayMusic = startIndex == 0 || startIndex < PanelCount();
    if (shouldPlayMusic) PlayMusicFrom(startIndex);
}
void ComicPageController::CoverPanelsFrom(int startIndex) {
    // Uncover the panels before the start index, and cover all others.
    for (int i = 0; i < PanelCount(); ++i) {
        const Ref<AComicCoverController>& cover = _PanelDefinitions[i].RevealController();
        const bool isRevealed = i < startIndex;
        if (cover) cover->SetPreviewState(isRevealed ? 1 : 0);
    }
}
void ComicPageController::PlayMusicFrom(int panelIndex) {
    SoundVoice& music = _currentSoundGroupVariation;
    music.Stop();
    music = AudioManager::Play(_AudioTrack);
    music.Seek(GetStartTimeOfPanel(panelIndex));
}

}  // namespace Kelmar::Comics
