#include "framework/view/window/ConfirmationWindow.h"

#include "engine/render/Sprite.h"
#include "engine/text/Label.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Image.h"
#include "framework/data/PictureHelpers.h"

using namespace Engine;

namespace Orvik::View::Window::Util {

static Color Hex(std::string_view text) { return Utils::ColorHelper::ConvertStringToColor(text); }

ConfirmationWindowSetup::ConfirmationWindowSetup()
    : TitleTerm(false, Hex("FFFFFFFF"), false, Hex("000000FF")),
      MainTextTerm(false, Hex("000000FF"), false, Hex("CACACAFF")),
      YesTerm(true, Hex("325800FF"), true, Hex("D7FF7CDA")),
      YesButtonColor(Hex("98E800FF")),
      NoTerm(true, Hex("4F1500FF"), true, Hex("FFAA7CDA")),
      NoButtonColor(Hex("FF6400FF")) {}

void ConfirmationWindowSetup::Describe(TypeBuilder<ConfirmationWindowSetup>& type) {
    type.Base<DataAsset>()
        .Field<&ConfirmationWindowSetup::TitleTerm>("TitleTerm")
        .Field<&ConfirmationWindowSetup::IconSprite>("IconSprite")
        .Field<&ConfirmationWindowSetup::MainTextTerm>("MainTextTerm")
        .Field<&ConfirmationWindowSetup::YesButtonPosition>("YesButtonPosition")
        .Field<&ConfirmationWindowSetup::YesEnabled>("YesEnabled")
        .Field<&ConfirmationWindowSetup::YesTerm>("YesTerm")
        .Field<&ConfirmationWindowSetup::YesButtonColor>("YesButtonColor")
        .Field<&ConfirmationWindowSetup::NoEnabled>("NoEnabled")
        .Field<&ConfirmationWindowSetup::NoTerm>("NoTerm")
        .Field<&ConfirmationWindowSetup::NoButtonColor>("NoButtonColor")
        .Field<&ConfirmationWindowSetup::BackPressCall>("BackPressCall");
}

void ConfirmationWindowController::Describe(TypeBuilder<ConfirmationWindowController>& type) {
    type.Base<BaseWindowController>()
        .Field<&ConfirmationWindowController::TitleLocalize>("TitleLocalize")
        .Field<&ConfirmationWindowController::MainTextLocalize>("MainTextLocalize")
        .Field<&ConfirmationWindowController::LeftLocalize>("LeftLocalize")
        .Field<&ConfirmationWindowController::RightLocalize>("RightLocalize")
        .Field<&ConfirmationWindowController::IconImage>("IconImage")
        .Field<&ConfirmationWindowController::LeftButton>("LeftButton")
        .Field<&ConfirmationWindowController::RightButton>("RightButton");
}

static void SetText(Ref<Localize> localize, const ConfirmationWindowSetup::ColoredTerm& term) {
    if (!localize) return;
    localize->SetEnabled(true);
    localize->SetTerm(term.Term);
    auto* label = localize->Get<RichTextLabel>();
    if (!label) return;
    if (term.UseColor) label->SetColor(term.Color);
    if (term.UseSecondaryColor) label->SetOutlineColor(term.SecondaryColor);
}

void ConfirmationWindowController::PrepareToOpenWindow(const Value& context) {
    if (const auto* text = context.As<std::string>()) {
        if (!MainTextLocalize) return;
        MainTextLocalize->SetEnabled(false);
        if (auto* label = MainTextLocalize->Get<RichTextLabel>()) label->SetText(*text);
    }
    const auto* setup = context.As<ConfirmationWindowSetup>();
    if (!setup) return;
    _currentSetup = const_cast<ConfirmationWindowSetup*>(setup);
    if (IconImage) {
        IconImage->SetSprite(setup->IconSprite);
        IconImage->SetEnabled(bool(setup->IconSprite));
    }
    SetText(TitleLocalize, setup->TitleTerm);
    SetText(MainTextLocalize, setup->MainTextTerm);
    SetupButton(Position::Left);
    SetupButton(Position::Right);
}

void ConfirmationWindowController::SetupButton(Position position) {
    const bool isYes = position == _currentSetup->YesButtonPosition;
    const Ref<Button> button = position == Position::Left ? LeftButton : RightButton;
    if (button) {
        if (auto* background = button->Get<Image>())
            background->SetColor(isYes ? _currentSetup->YesButtonColor : _currentSetup->NoButtonColor);
        button->GetSceneObject().SetActive(isYes ? _currentSetup->YesEnabled : _currentSetup->NoEnabled);
    }
    SetText(position == Position::Left ? LeftLocalize : RightLocalize, isYes ? _currentSetup->YesTerm : _currentSetup->NoTerm);
}

void ConfirmationWindowController::OnShow() {
    if (LeftButton) ListenWhileShown(LeftButton->SignalClicked(), {this, &ConfirmationWindowController::OnLeftClicked});
    if (RightButton) ListenWhileShown(RightButton->SignalClicked(), {this, &ConfirmationWindowController::OnRightClicked});
}
// Without a setup, the defaults of ConfirmationWindowSetup apply: yes is on the right, and the back key presses the left button.
void ConfirmationWindowController::CloseWithAnswer(Position pressed) {
    CloseWindow(pressed == (_currentSetup ? _currentSetup->YesButtonPosition : Position::Right));
}
void ConfirmationWindowController::HandleBackKeyPress() {
    const Position pressed = _currentSetup ? _currentSetup->BackPressCall : Position::Left;
    if (pressed == Position::Left)
        OnLeftClicked();
    else
        OnRightClicked();
}

}  // namespace Orvik::View::Window::Util
