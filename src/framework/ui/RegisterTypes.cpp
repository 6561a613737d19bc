#include "engine/content/Content.h"
#include "engine/scene/Loop.h"
#include "framework/RegisterFramework.h"
#include "framework/data/Variables.h"
#include "framework/ui/localization/LocalizableString.h"
#include "framework/ui/localization/UniversalTranslation.h"
#include "framework/ui/localization/VariableDisplay.h"
#include "framework/ui/notifications/InGameNotificationManager.h"
#include "framework/ui/platform/FrameRate.h"
#include "framework/ui/platform/IosSettings.h"
#include "framework/ui/platform/PhoneBridges.h"
#include "framework/ui/platform/SoundTriggers.h"
#include "framework/ui/skins/GameFactoryAudio.h"
#include "framework/ui/skins/GameFactorySkin.h"
#include "framework/ui/skins/GameFactorySwitchers.h"
#include "framework/ui/states/MultiStateBehaviour.h"
#include "framework/ui/states/StateAction.h"
#include "framework/ui/states/StateValuePresets.h"
#include "framework/ui/states/Toggles.h"
#include "framework/ui/tweens/TweenAnimationController.h"
#include "framework/ui/tweens/TweenObjectAction.h"
#include "framework/ui/tweens/TweenSegments.h"
#include "framework/ui/widgets/AnchoredProgressBarFill.h"
#include "framework/ui/widgets/CanvasMeshRendering.h"
#include "framework/ui/widgets/MeshImages.h"
#include "framework/ui/widgets/ProgressBarControllers.h"
#include "framework/ui/widgets/ProgressBarDecorators.h"
#include "framework/ui/widgets/ProgressBarViews.h"
#include "framework/ui/widgets/RectButton.h"
#include "framework/ui/widgets/ToggleObserverButton.h"

using namespace Engine;

namespace Orvik {

static void RegisterSkinTypes() {
    using namespace GameFactory::Skin;
    RegisterType<GameFactory::GameFactorySettings>();
    RegisterType<GameFactorySkin>();
    RegisterType<Reference::GameFactoryAudioGroupReference>();
    RegisterType<Reference::GameFactoryColorReference>();
    RegisterType<Reference::GameFactoryCurrencySkinReference>();
    RegisterType<Reference::GameFactoryGlobalDataAssetReference>();
    RegisterType<Reference::GameFactoryLocalizedStringReference>();
    RegisterType<Reference::GameFactoryManagerReference>();
    RegisterType<Reference::GameFactoryTemplateReference>();
    RegisterType<Reference::GameFactoryRectTransformReference>();
    RegisterType<Reference::GameFactorySpriteReference>();
    RegisterType<Reference::GameFactoryStringReference>();
    RegisterType<Reference::GameFactoryTextureReference>();
    RegisterType<Reference::GameFactoryTransformReference>();
    RegisterType<Switchers::GameFactoryColorSwitcher>();
    RegisterType<Switchers::GameFactorySpriteSwitcher>();
    RegisterType<Switchers::GameFactoryLocalizeTermSwitcher>();
    RegisterType<Switchers::GameFactoryTemplateSwitcher>();
    RegisterType<Switchers::GameFactoryRectTransformSwitcher>();
    RegisterType<Switchers::GameFactoryTransformSwitcher>();
    RegisterType<GameFactory::Utils::GameFactoryAudioGroupHandler>();
    RegisterType<GameFactory::Utils::GameFactoryAudioManager>();
}

static void RegisterStateTypes() {
    using namespace StateControls;
    RegisterType<StateChange::StatePresetBehaviour>();
    RegisterType<StateChange::MultiStatePresetBehaviour>();
    RegisterType<StateChange::MultiStateSceneObjectBehaviour>();
    RegisterType<StateChange::StateAction>();
    Content::AddCheck(&StateChange::CheckStateTargets);

    using namespace StateChange::StateValuePresets;
    RegisterType<AnimatorPlayPreset>();
    RegisterType<BehaviourEnabledPreset>();
    RegisterType<CanvasGroupAlphaPreset>();
    RegisterType<SceneObjectActivePreset>();
    RegisterType<GraphicColorPreset>();
    RegisterType<GraphicMaterialPreset>();
    RegisterType<GraphicStyleColorPreset>();
    RegisterType<ImageSpritePreset>();
    RegisterType<RectTransformAnchoredPositionPreset>();
    RegisterType<RectTransformPivotPreset>();
    RegisterType<RectTransformSizeDeltaPreset>();
    RegisterType<SelectableInteractablePreset>();
    RegisterType<StatePresetApply>();
    RegisterType<ToggleableStatePreset>();
    RegisterType<TransformPositionPreset>();
    RegisterType<TransformRotationPreset>();
    RegisterType<TransformScalePreset>();

    RegisterType<Toggle::AToggleableBehaviour>();
    RegisterType<Toggle::ToggleObjectState>();
    RegisterType<Toggle::ToggleByBoolVariable>();
    RegisterType<Toggle::ToggleAnimator>();
    RegisterType<Toggle::ToggleBehaviour>();
    RegisterType<Toggle::ToggleSceneObject>();
    RegisterType<Toggle::ToggleImage>();
    RegisterType<Toggle::ToggleImageStyle>();
    RegisterType<Toggle::ToggleText>();
    RegisterType<Toggle::ToggleTextStyle>();
    RegisterType<Toggle::ToggleItems>();
    RegisterType<Toggle::ToggleItemsGroup>();
    RegisterType<Toggle::ToggleList>();
    RegisterType<Toggle::ToggleState>();
}

static void RegisterLocalizationTypes() {
    using namespace LocalizationUtils;
    RegisterType<LocalizableString>();
    RegisterType<SingleIntParam>();
    RegisterType<SingleStringParam>();
    RegisterType<UniversalTranslation::IntLocalizeParam>();
    RegisterType<UniversalTranslation::StringLocalizeParam>();
    RegisterType<UniversalTranslation::TermLocalizeParam>();
    RegisterType<UniversalTranslation::ColoredTermLocalizeParam>();
    RegisterType<UniversalTranslation::UniversalParamProvider>();
    RegisterType<UniversalTranslation::UniversalTranslationBehaviour>();
    RegisterType<UniversalTranslation::UniversalTranslationPreset>();
    RegisterType<UniversalTranslation::FormatTranslations>();
    RegisterType<DataStructures::Variables::View::VariableDisplay>();
    RegisterType<DataStructures::Variables::View::Localized::VariableDisplayLocalizationParamsManager>();
    Content::AddCheck(&CheckLocalizableStrings);
}

static void RegisterProgressBarTypes() {
    using namespace CustomUI::Progress;
    RegisterType<AnchoredProgressBarFill>();
    RegisterType<BasicProgressBarController>();
    RegisterType<AnimatedProgressBarController>();
    RegisterType<DeltaProgressBarController>();
    RegisterType<BasicProgressBarView>();
    RegisterType<DeltaProgressBarView>();
    RegisterType<DeltaProgressBarViewSliced>();
    RegisterType<Decorators::DeltaProgressBarColorController>();
    RegisterType<Decorators::ProgressBarGradientColorController>();
    RegisterType<Decorators::ProgressBarPercentageDisplay>();
    RegisterType<Decorators::ProgressBarSegmentsController>();
}

static void RegisterWidgetTypes() {
    RegisterType<CustomUI::Buttons::RectButton>();
    RegisterType<CustomUI::Buttons::ToggleObserverButton>();
    RegisterType<CustomUI::Gradients::SmoothGradient>();
    RegisterType<Assets::Scripts::Orvik::CustomUI::ImageWithOverriddenUvs>();
    RegisterType<CustomUI::InGameNotifications::InGameNotificationView>();
    RegisterType<CustomUI::InGameNotifications::InGameNotificationManager>();
}

static void RegisterCanvasMeshTypes() {
    using namespace CustomUI::CanvasMeshRendering;
    RegisterType<ACanvasMeshProvider>();
    RegisterType<CanvasMeshProvider>();
    RegisterType<CanvasMultiMeshProvider>();
    RegisterType<CanvasSceneMeshProvider>();
    RegisterType<CanvasSkinnedMeshProvider>();
    RegisterType<CanvasMeshRenderer>();
}

static void RegisterPlatformTypes() {
    RegisterType<Sounds::PlaySoundGroup>();
    RegisterType<Sounds::ButtonSound>();
    RegisterType<Sounds::AnimatorTriggerSounds>();
    RegisterType<Sounds::PlaySoundOnCollision>();
    RegisterType<Utils::OpenWebsiteButton>();
    RegisterType<Utils::PlatformObjectDisabler>();
    RegisterType<Utils::FrameRateSetting::FrameRateAnimatedToggleDisplay>();
    RegisterType<Utils::iOS::PListEntries::PListAdditionalEntries>();
    RegisterType<Utils::iOS::CrashDiagnostics::FakeUploadTokenSetting>();
    Loop::AddAfterFirstWake(&Utils::FrameRateSetting::FrameRateSetter::ApplySavedFrameRate);
}

static void RegisterTweenTypes() {
    RegisterType<Tweens::TweenAnimationController>();
    RegisterType<Tweens::TweenAnimationPreset>();
    RegisterType<Tweens::Segments::TweenSequenceSegment>();
    RegisterType<Tweens::Segments::TweenPresetSequenceSegment>();
    RegisterType<Tweens::Segments::IntervalTweenSequenceSegment>();
    RegisterType<Tweens::Segments::CallbackTweenSequenceSegment>();
    RegisterType<Tweens::Segments::PresetTweenSequenceSegment>();
    Tweens::RegisterTweenActions();
    Content::AddCheck(&Tweens::CheckTweenTargets);
}

void RegisterUiTypes() {
    RegisterTweenTypes();
    RegisterWidgetTypes();
    RegisterCanvasMeshTypes();
    RegisterPlatformTypes();
    RegisterLocalizationTypes();
    RegisterStateTypes();
    RegisterSkinTypes();
    RegisterProgressBarTypes();
}

}  // namespace Orvik
