#include "framework/ui/notifications/InGameNotification.h"

#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Label.h"
#include "framework/data/TweenExtensions.h"

using namespace Engine;
using Orvik::LocalizationUtils::UniversalTranslation::UniversalParamProvider;

namespace Orvik::CustomUI::InGameNotifications {

void InGameNotificationView::Describe(TypeBuilder<InGameNotificationView>& type) {
    type.Base<Component>()
        .Field<&InGameNotificationView::Icon>("Icon")
        .Field<&InGameNotificationView::IconBkg>("IconBkg")
        .Field<&InGameNotificationView::IconTransform>("IconTransform")
        .Field<&InGameNotificationView::TitleText>("TitleText")
        .Field<&InGameNotificationView::DescriptionText>("DescriptionText")
        .Field<&InGameNotificationView::InfoText>("InfoText")
        .Field<&InGameNotificationView::TitleLocalize>("TitleLocalize")
        .Field<&InGameNotificationView::DescriptionLocalize>("DescriptionLocalize")
        .Field<&InGameNotificationView::InfoLocalize>("InfoLocalize");
}
void InGameNotificationView::OnWake() {
    for (const Ref<Image>& image : {Icon, IconBkg})
        if (image) Utils::GraphicExtensionMethods::SetAlpha(*image, 0);
}
void InGameNotificationView::SetLabelVisible(const Label& label, bool visible) {
    if (label) label->GetSceneObject().SetActive(visible);
}
void InGameNotificationView::SetText(const Label& label, const Localize& localize, const std::string& text) {
    if (localize) localize->SetEnabled(false);  // An enabled Localize component could overwrite the text later.
    if (label) label->SetText(text);
}
void InGameNotificationView::SetTerm(const Localize& localize, const std::string& term) {
    if (!localize) return;
    localize->SetEnabled(true);
    localize->SetTerm(term);
}
void InGameNotificationView::SetParams(const Localize& localize, const ParamList& params) {
    if (!localize) return;
    if (auto* provider = localize->Get<UniversalParamProvider>()) provider->Params = params;
}

// ---- Notifications

static void ShowTitleAndDescription(InGameNotificationView& view, Color titleColor, const Icon& icon) {
    view.DisableInfo();
    view.EnableTitle();
    view.EnableDescription();
    if (view.TitleText) view.TitleText->SetColor(titleColor);
    if (view.Icon) Utils::ImageExtensionMethods::SetSprite(*view.Icon, icon);
}
static void ShowInfo(InGameNotificationView& view, const Icon& icon) {
    view.DisableTitle();
    view.DisableDescription();
    view.EnableInfo();
    if (view.Icon) Utils::ImageExtensionMethods::SetSprite(*view.Icon, icon);
}

InGameNotification::InGameNotification(std::string titleText, std::string descriptionText, Color titleColor, InGameNotifications::Icon icon)
    : TitleText(std::move(titleText)), DescriptionText(std::move(descriptionText)), TitleColor(titleColor), Icon(std::move(icon)) {}
void InGameNotification::Apply(InGameNotificationView& view) const {
    ShowTitleAndDescription(view, TitleColor, Icon);
    view.SetTitleText(TitleText);
    view.SetDescriptionText(DescriptionText);
}

InGameInfoNotification::InGameInfoNotification(std::string infoText, InGameNotifications::Icon icon)
    : InfoText(std::move(infoText)), Icon(std::move(icon)) {}
void InGameInfoNotification::Apply(InGameNotificationView& view) const {
    ShowInfo(view, Icon);
    view.SetInfoText(InfoText);
}

LocalizedInGameNotification::LocalizedInGameNotification(std::string titleTerm, std::string descriptionTerm, Color titleColor,
                                                         InGameNotifications::Icon icon, std::string soundName)
    : TitleTerm(std::move(titleTerm)),
      DescriptionTerm(std::move(descriptionTerm)),
      TitleColor(titleColor),
      Icon(std::move(icon)),
      SoundName(std::move(soundName)) {}
void LocalizedInGameNotification::Apply(InGameNotificationView& view) const {
    ShowTitleAndDescription(view, TitleColor, Icon);
    view.SetTitleTerm(TitleTerm);
    view.SetDescriptionTerm(DescriptionTerm);
}

LocalizedInGameInfoNotification::LocalizedInGameInfoNotification(std::string infoTerm, InGameNotifications::Icon icon, ParamList params)
    : InfoTerm(std::move(infoTerm)), Icon(std::move(icon)), Params(std::move(params)) {}
void LocalizedInGameInfoNotification::Apply(InGameNotificationView& view) const {
    ShowInfo(view, Icon);
    if (!Params.empty()) view.SetInfoUniversalParams(Params);
    view.SetInfoTerm(InfoTerm);
}

UniversalInGameNotification::UniversalInGameNotification(InGameNotifications::Translation translation, std::string descriptionTerm,
                                                         Color titleColor, InGameNotifications::Icon icon)
    : Translation(std::move(translation)), DescriptionTerm(std::move(descriptionTerm)), TitleColor(titleColor), Icon(std::move(icon)) {}
void UniversalInGameNotification::Apply(InGameNotificationView& view) const {
    ShowTitleAndDescription(view, TitleColor, Icon);
    view.SetTitleUniversalParams(Translation.LocalizeParams);
    view.SetTitleTerm(Translation.Term);
    view.SetDescriptionTerm(DescriptionTerm);
}

UniversalDescInGameNotification::UniversalDescInGameNotification(std::string titleTerm,
                                                                 InGameNotifications::Translation descriptionTranslation, Color titleColor,
                                                                 InGameNotifications::Icon icon)
    : DescriptionTranslation(std::move(descriptionTranslation)),
      TitleTerm(std::move(titleTerm)),
      TitleColor(titleColor),
      Icon(std::move(icon)) {}
void UniversalDescInGameNotification::Apply(InGameNotificationView& view) const {
    ShowTitleAndDescription(view, TitleColor, Icon);
    view.SetTitleTerm(TitleTerm);
    view.SetDescriptionUniversalParams(DescriptionTranslation.LocalizeParams);
    view.SetDescriptionTerm(DescriptionTranslation.Term);
}

UniversalInGameInfoNotification::UniversalInGameInfoNotification(InGameNotifications::Translation translation,
                                                                 InGameNotifications::Icon icon)
    : Translation(std::move(translation)), Icon(std::move(icon)) {}
void UniversalInGameInfoNotification::Apply(InGameNotificationView& view) const {
    ShowInfo(view, Icon);
    view.SetInfoUniversalParams(Translation.LocalizeParams);
    view.SetInfoTerm(Translation.Term);
}

}  // namespace Orvik::CustomUI::InGameNotifications
