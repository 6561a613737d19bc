#pragma once
#include "framework/ui/notifications/InGameNotificationManager.h"

// A toast that pops up, stays for some seconds and goes.
class GalleryToast : public Orvik::CustomUI::InGameNotifications::AInGameNotificationController {
public:
    static void Describe(Engine::TypeBuilder<GalleryToast>& type);
    Orvik::CustomUI::InGameNotifications::InGameNotificationView& View() override { return *_View; }
    void StartAnimation(Orvik::SequenceActions::ISequencer& sequencer, const std::string& onCompleteSoundName) override;

private:
    Engine::Ref<Orvik::CustomUI::InGameNotifications::InGameNotificationView> _View;
};

// Sends one toast of each form to the manager on its object.
class Toasts : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<Toasts>& type);

protected:
    void OnStart() override;

private:
    Engine::Ref<Engine::Sprite> _Icon;
};
