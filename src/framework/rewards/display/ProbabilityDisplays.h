#pragma once
#include "engine/text/Localization.h"
#include "framework/rewards/display/RewardDefinitionDisplays.h"

// Further views of a reward's chance. They stand beside a RandomRewardDefinitionDisplay and follow it while they are shown.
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
class ProbabilityToggleDisplay : public AProbabilityDisplay {  // on: it takes luck
public:
    static void Describe(Engine::TypeBuilder<ProbabilityToggleDisplay>& type);

protected:
    void UpdateDisplay(const RandomRewardDefinitionDisplay& rewardDefinitionDisplay) override;

private:
    Engine::Ref<StateControls::Toggle::AToggleableBehaviour> ProbabilityToggle;
};

class AProbabilityTranslator : public Engine::DataAsset {  // "rare", "likely"
public:
    static void Describe(Engine::TypeBuilder<AProbabilityTranslator>& type) { type.Base<DataAsset>(); }
    virtual std::string GetTermForProbability(float normalizedProbability) const = 0;
    std::string GetTranslationForProbability(float normalizedProbability) const {
        return Engine::Localization::Translate(GetTermForProbability(normalizedProbability));
    }
};
class ProbabilityIntervalTranslator : public AProbabilityTranslator {  // the first interval that reaches up to the chance
public:
    struct ProbabilityInterval {
        static void Describe(Engine::TypeBuilder<ProbabilityInterval>& type);
        float ProbabilityCeil = 0;  // included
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
