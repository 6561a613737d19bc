#pragma once
#include "framework/ui/notifications/InGameNotificationManager.h"

// A notification that pops up, stays for three seconds and disappears.
class GalleryToast : public Orvik::CustomUI::InGameNotifications::AInGameNotificationController {
public:
    static void Describe(Engine::TypeBuilder<GalleryToast>& type);
    Orvik::CustomUI::InGameNotifications::InGameNotificationView& View() override { return *_View; }
    void StartAnimation(Orvik::SequenceActions::ISequencer& sequencer, const std::string& onCompleteSoundName) override;

private:
    Engine::Ref<Orvik::CustomUI::InGameNotifications::InGameNotificationView> _View;
};

// Shows three notifications: with a title, with one line, and without an icon. This component must be on the same object as the
// InGameNotificationManager.
class Toasts : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<Toasts>& type);

protected:
    void OnStart() override;

private:
    Engine::Ref<Engine::Sprite> _Icon;
};
