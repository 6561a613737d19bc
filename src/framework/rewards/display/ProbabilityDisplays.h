#pragma once
#include "engine/text/Localization.h"
#include "framework/rewards/display/RewardDefinitionDisplays.h"

// More ways to show the probability of a reward. These components sit on the object of a RandomRewardDefinitionDisplay and update with it.
namespace Orvik::Rewards::Displays {

class AProbabilityDisplay : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<AProbabilityDisplay>& type) { type.Base<AViewBehaviour>(); }

protected:
    void OnShow() override;
    void OnHide() override;
    virtual void UpdateDisplay(const RandomRewardDefinitionDisplay& rewardDefinitionDisplay) = 0;

private:
    void OnDisplayChanged(ARewardDisplay& display);
};
class ProbabilityNumericDisplay : public AProbabilityDisplay {  // "12.5 %"
public:
    static void Describe(Engine::TypeBuilder<ProbabilityNumericDisplay>& type);

protected:
    void UpdateDisplay(const RandomRewardDefinitionDisplay& rewardDefinitionDisplay) override;

private:
    Engine::Ref<Engine::RichTextLabel> ProbabilityText;
};
class ProbabilityToggleDisplay : public AProbabilityDisplay {  // on if chance decides whether the reward is given
public:
    static void Describe(Engine::TypeBuilder<ProbabilityToggleDisplay>& type);

protected:
    void UpdateDisplay(const RandomRewardDefinitionDisplay& rewardDefinitionDisplay) override;

private:
    Engine::Ref<StateControls::Toggle::AToggleableBehaviour> ProbabilityToggle;
};

class AProbabilityTranslator : public Engine::DataAsset {  // turns a probability into a word, e.g. "rare"
public:
    static void Describe(Engine::TypeBuilder<AProbabilityTranslator>& type) { type.Base<DataAsset>(); }
    virtual std::string GetTermForProbability(float normalizedProbability) const = 0;
    std::string GetTranslationForProbability(float normalizedProbability) const {
        return Engine::Localization::Translate(GetTermForProbability(normalizedProbability));
    }
};
// Uses the term of the first interval whose ProbabilityCeil is not below the probability.
class ProbabilityIntervalTranslator : public AProbabilityTranslator {
public:
    struct ProbabilityInterval {
        static void Describe(Engine::TypeBuilder<ProbabilityInterval>& type);
        float ProbabilityCeil = 0;  // inclusive
        std::string LocalizationTerm;
    };
    static void Describe(Engine::TypeBuilder<ProbabilityIntervalTranslator>& type);
    std::string GetTermForProbability(float normalizedProbability) const override;
    std::string DefaultTerm;
    std::vector<ProbabilityInterval> ProbabilityIntervals{{1, ""}};
};
class ProbabilityVerbalDisplay : public AProbabilityDisplay {
public:
    static void Describe(Engine::TypeBuilder<ProbabilityVerbalDisplay>& type);

protected:
    void UpdateDisplay(const RandomRewardDefinitionDisplay& rewardDefinitionDisplay) override;

private:
    Engine::Ref<Engine::Localize> LocalizedProbability;
    Engine::Ref<AProbabilityTranslator> ProbabilityTranslator;
};

}  // namespace Orvik::Rewards::Displays
