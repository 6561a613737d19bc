#pragma once
#include <string>

#include "engine/scene/Component.h"
#include "engine/ui/Image.h"
#include "framework/core/EventAggregator.h"
#include "framework/ui/localization/UniversalTranslation.h"

namespace Engine {
class RichTextLabel;
}

// The contents of toast notifications: a title with a description, or a single line of information. The icon is optional.
namespace Orvik::CustomUI::InGameNotifications {
using LocalizationUtils::UniversalTranslation::ParamList;
using Translation = LocalizationUtils::UniversalTranslation::UniversalTranslation;
using Icon = Engine::StrongRef<Engine::Sprite>;
inline constexpr Engine::Color White{1, 1, 1, 1};

class InGameNotificationView : public Engine::Component {  // the labels and images of a toast; each may be null
public:
    static void Describe(Engine::TypeBuilder<InGameNotificationView>& type);
    void EnableTitle() { SetLabelVisible(TitleText, true); }
    void DisableTitle() { SetLabelVisible(TitleText, false); }
    void EnableDescription() { SetLabelVisible(DescriptionText, true); }
    void DisableDescription() { SetLabelVisible(DescriptionText, false); }
    void EnableInfo() { SetLabelVisible(InfoText, true); }
    void DisableInfo() { SetLabelVisible(InfoText, false); }
    void SetTitleText(const std::string& text) { SetText(TitleText, TitleLocalize, text); }
    void SetDescriptionText(const std::string& text) { SetText(DescriptionText, DescriptionLocalize, text); }
    void SetInfoText(const std::string& text) { SetText(InfoText, InfoLocalize, text); }
    void SetTitleTerm(const std::string& term) { SetTerm(TitleLocalize, term); }
    void SetDescriptionTerm(const std::string& term) { SetTerm(DescriptionLocalize, term); }
    void SetInfoTerm(const std::string& term) { SetTerm(InfoLocalize, term); }
    // Set the parameters before the term, because setting the term updates the text.
    void SetTitleUniversalParams(const ParamList& params) { SetParams(TitleLocalize, params); }
    void SetDescriptionUniversalParams(const ParamList& params) { SetParams(DescriptionLocalize, params); }
    void SetInfoUniversalParams(const ParamList& params) { SetParams(InfoLocalize, params); }

    Engine::Ref<Engine::Image> Icon, IconBkg;  // OnWake() makes both images transparent; the toast's animation has to show them
    Engine::Ref<Engine::RectTransform> IconTransform;
    Engine::Ref<Engine::RichTextLabel> TitleText, DescriptionText, InfoText;
    Engine::Ref<Engine::Localize> TitleLocalize, DescriptionLocalize, InfoLocalize;

protected:
    void OnWake() override;

private:
    using Label = Engine::Ref<Engine::RichTextLabel>;
    using Localize = Engine::Ref<Engine::Localize>;
    static void SetLabelVisible(const Label& label, bool visible);
    static void SetText(const Label& label, const Localize& localize, const std::string& text);
    static void SetTerm(const Localize& localize, const std::string& term);
    static void SetParams(const Localize& localize, const ParamList& params);
};

class IInGameNotification {
public:
    virtual ~IInGameNotification() = default;
};
class AInGameNotification : public IInGameNotification {
public:
    virtual void Apply(InGameNotificationView& notificationPopupView) const = 0;
};

struct InGameNotification final : AInGameNotification {
    InGameNotification(std::string titleText, std::string descriptionText, Engine::Color titleColor, InGameNotifications::Icon icon);
    void Apply(InGameNotificationView& view) const override;
    std::string TitleText, DescriptionText;
    Engine::Color TitleColor;
    InGameNotifications::Icon Icon;
};
struct InGameInfoNotification final : AInGameNotification {
    InGameInfoNotification(std::string infoText, InGameNotifications::Icon icon);
    void Apply(InGameNotificationView& view) const override;
    std::string InfoText;
    InGameNotifications::Icon Icon;
};
struct LocalizedInGameNotification final : AInGameNotification {
    LocalizedInGameNotification(std::string titleTerm, std::string descriptionTerm, Engine::Color titleColor,
                                InGameNotifications::Icon icon, std::string soundName);
    void Apply(InGameNotificationView& view) const override;
    std::string TitleTerm, DescriptionTerm;
    Engine::Color TitleColor;
    InGameNotifications::Icon Icon;
    std::string SoundName;
};
struct LocalizedInGameInfoNotification final : AInGameNotification {
    LocalizedInGameInfoNotification(std::string infoTerm, InGameNotifications::Icon icon, ParamList params);
    void Apply(InGameNotificationView& view) const override;
    std::string InfoTerm;
    InGameNotifications::Icon Icon;
    ParamList Params;
};

// The three notifications below show the text of a UniversalTranslation, but ignore its colour.
struct UniversalInGameNotification final : AInGameNotification {
    UniversalInGameNotification(InGameNotifications::Translation translation, std::string descriptionTerm, Engine::Color titleColor,
                                InGameNotifications::Icon icon);
    void Apply(InGameNotificationView& view) const override;
    InGameNotifications::Translation Translation;
    std::string DescriptionTerm;
    Engine::Color TitleColor;
    InGameNotifications::Icon Icon;
};
struct UniversalDescInGameNotification final : AInGameNotification {
    UniversalDescInGameNotification(std::string titleTerm, InGameNotifications::Translation descriptionTranslation,
                                    Engine::Color titleColor, InGameNotifications::Icon icon);
    void Apply(InGameNotificationView& view) const override;
    InGameNotifications::Translation DescriptionTranslation;
    std::string TitleTerm;
    Engine::Color TitleColor;
    InGameNotifications::Icon Icon;
};
struct UniversalInGameInfoNotification final : AInGameNotification {
    UniversalInGameInfoNotification(InGameNotifications::Translation translation, InGameNotifications::Icon icon);
    void Apply(InGameNotificationView& view) const override;
    InGameNotifications::Translation Translation;
    InGameNotifications::Icon Icon;
};

// Events for which the InGameNotificationManager shows a notification, if RegisterListeners() was called. InfoText and InfoTerm contain the
// description. Without a title, the notification shows only the description, as a single line of information.
struct CustomNotificationEvent : Core::Events::IEvent {
    CustomNotificationEvent() = default;
    CustomNotificationEvent(std::string titleText, std::string descriptionText, InGameNotifications::Icon icon, Engine::Color titleColor)
        : TitleText(std::move(titleText)), InfoText(std::move(descriptionText)), Icon(std::move(icon)), TitleColor(titleColor) {}
    CustomNotificationEvent(std::string infoText, InGameNotifications::Icon icon) : InfoText(std::move(infoText)), Icon(std::move(icon)) {}
    std::string TitleText, InfoText;
    InGameNotifications::Icon Icon;
    Engine::Color TitleColor = White;
};
struct CustomLocalizedNotificationEvent : Core::Events::IEvent {
    CustomLocalizedNotificationEvent() = default;
    CustomLocalizedNotificationEvent(std::string titleTerm, std::string descriptionTerm, InGameNotifications::Icon icon,
                                     Engine::Color titleColor)
        : TitleTerm(std::move(titleTerm)), InfoTerm(std::move(descriptionTerm)), Icon(std::move(icon)), TitleColor(titleColor) {}
    CustomLocalizedNotificationEvent(std::string infoTerm, InGameNotifications::Icon icon)
        : InfoTerm(std::move(infoTerm)), Icon(std::move(icon)) {}
    std::string TitleTerm, InfoTerm;
    InGameNotifications::Icon Icon;
    Engine::Color TitleColor = White;
};
struct CustomUniversalNotificationEvent : Core::Events::IEvent {
    InGameNotifications::Translation Translation;
    InGameNotifications::Icon Icon;
};

}  // namespace Orvik::CustomUI::InGameNotifications
