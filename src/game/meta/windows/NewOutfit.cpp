#include "game/meta/windows/NewOutfit.h"

#include "engine/audio/AudioManager.h"
#include "engine/core/Random.h"
#include "engine/core/Text.h"
#include "engine/motion/Animator.h"
#include "engine/motion/Tweens.h"
#include "engine/text/Label.h"
#include "engine/ui/Controls.h"
#include "game/flow/LevelIdentifiers.h"
#include "game/items/kinds/OutfitDefinition.h"
#include "game/items/model/ItemDisplay.h"
#include "game/items/rewards/GlobalRewardClaimer.h"

using namespace Engine;
using Orvik::Core::AGame;

namespace Kelmar {
namespace Windows::Controllers {

void NewOutfitViewController::Describe(TypeBuilder<NewOutfitViewController>& type) {
    type.Base<AModularViewBehaviourOf>()
        .Field<&NewOutfitViewController::_OutfitDisplay>("_OutfitDisplay")
        .Field<&NewOutfitViewController::_ClaimButton>("_ClaimButton")
        .Field<&NewOutfitViewController::_DeclineButton>("_DeclineButton")
        .Field<&NewOutfitViewController::outfitDisplayAnimator>("outfitDisplayAnimator")
        .Field<&NewOutfitViewController::outfitNameDisplay>("outfitNameDisplay");
}
void NewOutfitViewController::InitializeWithContext(const ContextPtr& context) {
    Items::Outfits::OutfitItem& outfit = context->OfferedOutfit;
    _OutfitDisplay->LinkItem(&outfit);
    outfit.SetTimesOffered(outfit.TimesOffered() + 1);
    outfitNameDisplay->SetText(outfit.Definition().DisplayName().ToText());
}
void NewOutfitViewController::OnShow() {
    AModularViewBehaviourOf::OnShow();
    _ClaimButton->SignalVideoWatched.AddListener({this, &NewOutfitViewController::OnVideoWatched});
    ListenWhileShown(_DeclineButton->SignalClicked(), {this, &NewOutfitViewController::OnDeclineClicked});
    constexpr int DanceCount = 7;
    outfitDisplayAnimator->Play("Idle");  // ends the dance of the previous outfit, because only this state leads to another dance
    outfitDisplayAnimator->SetInteger("RandomDance", GlobalRandom().Range(0, DanceCount));
}
void NewOutfitViewController::OnVideoWatched() {
    const Ref<Items::Outfits::OutfitDefinition> outfit = &Context()->OfferedOutfit.Definition();
    Items::Outfits::OutfitRewardInstance reward(outfit);
    const auto price = Rewards::PurchasePrice::SingleRewardedVideo(_ClaimButton->LocationID());
    AGame::RequiredService<Rewards::IGlobalRewardClaimer>().TryClaim(&reward, Rewards::RewardSource::NewOutfitWindow, price);
    AGame::RequiredService<Items::_Common::AItemsManager<Items::Outfits::OutfitDefinition>>().SetActiveItem(outfit);
    CloseWithResult(/*isClaimed=*/true);
}
void NewOutfitViewController::CloseWithResult(bool isClaimed) {
    ParentView()->Close(Value(Results::NewOutfitResult{&Context()->OfferedOutfit.Definition(), isClaimed}));
}

}  // namespace Windows::Controllers
namespace UI {

void NewOutfitProgressDisplay::Describe(TypeBuilder<NewOutfitProgressDisplay>& type) {
    type.Base<AModularViewBehaviourOf>()
        .Field<&NewOutfitProgressDisplay::progressBar>("progressBar")
        .Field<&NewOutfitProgressDisplay::progressPercentageText>("progressPercentageText");
}
void NewOutfitProgressDisplay::InitializeWithContext(const ContextPtr& context) {
    // Show the progress bar after a level of the main flow if there is an outfit left to unlock.
    const auto* level = dynamic_cast<const Level::Identification::LevelIdentifierDefault*>(context->LevelIdentifier().get());
    const auto* outfits = AGame::Service<OutfitUnlockingManager>();
    const bool hasNextOutfit = level && outfits && outfits->TryChooseOutfitToUnlock() != nullptr;
    GetSceneObject().SetActive(hasNextOutfit);
    if (hasNextOutfit) ShowProgressInLevel(level->LevelIndex(), *outfits);
}
void NewOutfitProgressDisplay::ShowProgressInLevel(int levelIndex, const OutfitUnlockingManager& outfits) {
    // The bar grows from the progress after the previous level to the progress after this level.
    const float newProgress = outfits.GetUnlockProgressByLevelIndex(levelIndex);
    float previousProgress = outfits.GetUnlockProgressByLevelIndex(levelIndex - 1);
    const bool isFirstLevelForOutfit = newProgress < previousProgress;  // the progress bar was full after the previous level
    if (isFirstLevelForOutfit) previousProgress = 0;
    AnimateProgress(previousProgress, newProgress);
}
void NewOutfitProgressDisplay::AnimateProgress(float from, float to) {
    constexpr float DelaySeconds = 0.4f, FillSeconds = 0.5f;
    AudioManager::Play("reward_fill");
    SetProgress(from);
    _progressTween.Kill();
    _progressTween = Tweens::Run(*this, from, to, FillSeconds, [this](float progress) { SetProgress(progress); });
    _progressTween.SetDelay(DelaySeconds).SetUnscaled().OnComplete({this, [] { AudioManager::Stop("reward_fill"); }});
}
void NewOutfitProgressDisplay::OnHide() {
    _progressTween.Kill(/*complete=*/true);  // OnComplete also stops the sound
    AModularViewBehaviourOf::OnHide();
}
void NewOutfitProgressDisplay::SetProgress(float progress) {
    if (progressBar) progressBar->SetFillAmount(progress);
    if (progressPercentageText) progressPercentageText->SetText(Text::Format("{0:0}%", {progress * 100}));
}

}  // namespace UI
}  // namespace Kelmar
