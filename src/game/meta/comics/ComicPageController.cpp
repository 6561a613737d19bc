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
    _revealTween = CreateSequence(_currentSequenceAction < PanelCount() ? _currentSequenceAction + 1 : 0);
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
    for (const PanelDefinition& panel : _PanelDefinitions)
        if (panel.RevealController()) panel.RevealController()->SetPreviewState(covered ? 0 : 1);
}

float ComicPageController::GetPanelTime(const PanelDefinition& panel) const {
    if (const std::optional<float> timeOverride = panel.PanelTimeOverride()) return *timeOverride;
    return _DefaultPanelTime->Value();
}
float ComicPageController::GetStartTimeOfPanel(int index) const {
    float time = 0;
    for (int i = 0; i < std::min(index, PanelCount()); ++i)
        if (const auto& cover = _PanelDefinitions[i].RevealController()) time += cover->Duration() + GetPanelTime(_PanelDefinitions[i]);
    return time;
}

Tween ComicPageController::CreateSequence(int startIndex) {
    TweenSequence sequence = Tweens::Sequence(*this);
    sequence.OnStart({this, [this, startIndex] { OnSequenceStarted(startIndex); }});
    for (int i = startIndex; i < PanelCount(); ++i) {
        const Ref<AComicCoverController>& cover = _PanelDefinitions[i].RevealController();
        if (!cover) continue;
        sequence.Append(cover->CreateAnimSequence());
        if (i < PanelCount() - 1) sequence.AppendInterval(GetPanelTime(_PanelDefinitions[i]));
        sequence.AppendCallback({this, [this, i] { _currentSequenceAction = i + 1; }});
    }
    if (startIndex >= PanelCount()) RevealCompletedSignal.Dispatch();
    return sequence.OnComplete({this, &ComicPageController::OnSequenceCompleted});
}
void ComicPageController::OnSequenceStarted(int startIndex) {
    for (int i = 0; i < PanelCount(); ++i)
        if (const auto& cover = _PanelDefinitions[i].RevealController()) cover->SetPreviewState(i < startIndex ? 1 : 0);
    _currentSequenceAction = startIndex;
    if (startIndex > 0 && startIndex >= PanelCount()) return;
    _currentSoundGroupVariation.Stop();
    _currentSoundGroupVariation = AudioManager::Play(_AudioTrack);
    _currentSoundGroupVariation.Seek(GetStartTimeOfPanel(startIndex));
}

}  // namespace Kelmar::Comics
