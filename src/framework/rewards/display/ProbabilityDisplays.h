#pragma once
#include "engine/text/Localization.h"
#include "framework/rewards/display/RewardDefinitionDisplays.h"

// Components that show the probability of a reward as a number, a toggle or a word. Add them to the object of a
// RandomRewardDefinitionDisplay.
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
class ProbabilityNumericDisplay : public AProbabilityDisplay {  // shows a text such as "12.5 %"
public:
    static void Describe(Engine::TypeBuilder<ProbabilityNumericDisplay>& type);

protected:
    void UpdateDisplay(const RandomRewardDefinitionDisplay& rewardDefinitionDisplay) override;

private:
    Engine::Ref<Engine::RichTextLabel> ProbabilityText;
};
class ProbabilityToggleDisplay : public AProbabilityDisplay {  // switches a toggle off for RandomMode::WithoutRandom, and on otherwise
public:
    static void Describe(Engine::TypeBuilder<ProbabilityToggleDisplay>& type);

protected:
    void UpdateDisplay(const RandomRewardDefinitionDisplay& rewardDefinitionDisplay) override;

private:
    Engine::Ref<StateControls::Toggle::AToggleableBehaviour> ProbabilityToggle;
};

class AProbabilityTranslator : public Engine::DataAsset {  // translates a probability to a word such as "rare"
public:
    static void Describe(Engine::TypeBuilder<AProbabilityTranslator>& type) { type.Base<DataAsset>(); }
    virtual std::string GetTermForProbability(float normalizedProbability) const = 0;
    std::string GetTranslationForProbability(float normalizedProbability) const {
        return Engine::Localization::Translate(GetTermForProbability(normalizedProbability));
    }
};
// Has a word for each interval of probabilities. The intervals must be sorted by ProbabilityCeil in ascending order.
class ProbabilityIntervalTranslator : public AProbabilityTranslator {
public:
    struct ProbabilityInterval {
        static void Describe(Engine::TypeBuilder<ProbabilityInterval>& type);
        float ProbabilityCeil = 0;  // the highest probability in this interval
        std::string LocalizationTerm;
    };
    static void Describe(Engine::TypeBuilder<ProbabilityIntervalTranslator>& type);
    std::string GetTermForProbability(float normalizedProbability) const override;
    std::string DefaultTerm;  // for probabilities above all intervals
    std::vector<ProbabilityInterval> ProbabilityIntervals{{1, ""}};
};
class ProbabilityVerbalDisplay : public AProbabilityDisplay {  // shows a word such as "rare"
public:
    static void Describe(Engine::TypeBuilder<ProbabilityVerbalDisplay>& type);

protected:
    void UpdateDisplay(const RandomRewardDefinitionDisplay& rewardDefinitionDisplay) override;

private:
    Engine::Ref<Engine::Localize> LocalizedProbability;
    Engine::Ref<AProbabilityTranslator> ProbabilityTranslator;
};

}  // namespace Orvik::Rewards::Displays
