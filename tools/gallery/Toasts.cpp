#include "tools/gallery/Toasts.h"

#include "engine/motion/TransformTweens.h"
#include "engine/motion/UiTweens.h"
#include "engine/render/Sprite.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

using namespace Engine;
using namespace Orvik::CustomUI::InGameNotifications;
using Orvik::SequenceActions::Actions::TweenSequenceAction;

void GalleryToast::Describe(TypeBuilder<GalleryToast>& type) {
    type.Base<AInGameNotificationController>().Field<&GalleryToast::_View>("_View");
}
void GalleryToast::StartAnimation(Orvik::SequenceActions::ISequencer& sequencer, const std::string&) {
    constexpr float ShowDuration = 0.3f, VisibleDuration = 3, HideDuration = 0.2f;
    GetTransform().SetLocalScale(Vec3(0, 1, 1));
    _View->IconBkg->GetSceneObject().SetActive(_View->Icon->IsEnabled());
    TweenSequence animation = Tweens::Sequence(*this);
    animation.Append(Tweens::ScaleX(GetTransform(), 1, ShowDuration).SetEase(Ease::OutBack));
    animation.Join(Tweens::Fade(*_View->IconBkg, 1, ShowDuration));
    animation.Join(Tweens::Fade(*_View->Icon, 1, ShowDuration));
    animation.AppendInterval(VisibleDuration);
    animation.Append(Tweens::ScaleX(GetTransform(), 0, HideDuration).SetEase(Ease::InBack));
    SequenceAction = std::make_shared<TweenSequenceAction>(animation);
    SequenceAction->OnComplete.Add({this, &GalleryToast::OnSequenceComplete});
    sequencer.AddSingleImmediate(SequenceAction);
}

void Toasts::Describe(TypeBuilder<Toasts>& type) { type.Base<Component>().Field<&Toasts::_Icon>("_Icon"); }
void Toasts::OnStart() {
    auto& manager = *Get<InGameNotificationManager>();
    const Color yellow(1, 0.79f, 0.2f, 1);
    manager.ShowNotification(std::make_unique<InGameNotification>("New weapon for sale!", "The trader is glad to show it.", yellow, _Icon));
    manager.ShowNotification(std::make_unique<InGameInfoNotification>("Three villains to go", _Icon));
    manager.ShowNotification(std::make_unique<LocalizedInGameInfoNotification>("Hints/TryAgainLater", nullptr, ParamList()));
}
