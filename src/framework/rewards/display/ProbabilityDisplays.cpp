#include "framework/rewards/display/ProbabilityDisplays.h"

using namespace Engine;

namespace Orvik::Rewards::Displays {

void AProbabilityDisplay::OnShow() {
    AViewBehaviour::OnShow();
    auto* display = Get<RandomRewardDefinitionDisplay>();
    if (!display) return;
    display->OnDisplayChanged.Add({this, &AProbabilityDisplay::OnDisplayChanged});
    UpdateDisplay(*display);
}
void AProbabilityDisplay::OnHide() {
    AViewBehaviour::OnHide();
    if (auto* display = Get<RandomRewardDefinitionDisplay>())
        display->OnDisplayChanged.Remove({this, &AProbabilityDisplay::OnDisplayChanged});
}
void AProbabilityDisplay::OnDisplayChanged(ARewardDisplay& display) { UpdateDisplay(*Cast<RandomRewardDefinitionDisplay>(&display)); }

void ProbabilityNumericDisplay::Describe(TypeBuilder<ProbabilityNumericDisplay>& type) {
    type.Base<AProbabilityDisplay>().Field<&ProbabilityNumericDisplay::ProbabilityText>("ProbabilityText");
}
void ProbabilityNumericDisplay::UpdateDisplay(const RandomRewardDefinitionDisplay& rewardDefinitionDisplay) {
    if (!ProbabilityText) return;
    const float probability = rewardDefinitionDisplay.NormalizedProbability();
    ProbabilityText->SetText(RandomRewardDefinitionDisplay::PercentageText(probability));
}
void ProbabilityToggleDisplay::Describe(TypeBuilder<ProbabilityToggleDisplay>& type) {
    type.Base<AProbabilityDisplay>().Field<&ProbabilityToggleDisplay::ProbabilityToggle>("ProbabilityToggle");
}
void ProbabilityToggleDisplay::UpdateDisplay(const RandomRewardDefinitionDisplay& rewardDefinitionDisplay) {
    if (ProbabilityToggle) ProbabilityToggle->SetState(!rewardDefinitionDisplay.IsRandomTurnedOff);
}

void ProbabilityIntervalTranslator::ProbabilityInterval::Describe(TypeBuilder<ProbabilityInterval>& type) {
    type.Field<&ProbabilityInterval::ProbabilityCeil>("ProbabilityCeil").Field<&ProbabilityInterval::LocalizationTerm>("LocalizationTerm");
}
void ProbabilityIntervalTranslator::Describe(TypeBuilder<ProbabilityIntervalTranslator>& type) {
    type.Base<AProbabilityTranslator>()
        .Field<&ProbabilityIntervalTranslator::DefaultTerm>("DefaultTerm")
        .Field<&ProbabilityIntervalTranslator::ProbabilityIntervals>("ProbabilityIntervals");
}
std::string ProbabilityIntervalTranslator::GetTermForProbability(float normalizedProbability) const {
    for (const ProbabilityInterval& interval : ProbabilityIntervals)
        if (interval.ProbabilityCeil >= normalizedProbability) return interval.LocalizationTerm;
    return DefaultTerm;
}
void ProbabilityVerbalDisplay::Describe(TypeBuilder<ProbabilityVerbalDisplay>& type) {
    type.Base<AProbabilityDisplay>()
        .Field<&ProbabilityVerbalDisplay::LocalizedProbability>("LocalizedProbability")
        .Field<&ProbabilityVerbalDisplay::ProbabilityTranslator>("ProbabilityTranslator");
}
void ProbabilityVerbalDisplay::UpdateDisplay(const RandomRewardDefinitionDisplay& rewardDefinitionDisplay) {
    if (!LocalizedProbability) return;
    const float probability = rewardDefinitionDisplay.NormalizedProbability();
    LocalizedProbability->SetTerm(ProbabilityTranslator->GetTermForProbability(probability));
}

}  // namespace Orvik::Rewards::Displays
