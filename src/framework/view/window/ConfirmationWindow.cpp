#include "framework/view/window/ConfirmationWindow.h"

#include "engine/render/Sprite.h"
#include "engine/text/Label.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Image.h"
#include "framework/data/PictureHelpers.h"

using namespace Engine;

namespace Orvik::View::Window::Util {

static Color ColorFromHex(std::string_view text) { return Utils::ColorHelper::ConvertStringToColor(text); }

ConfirmationWindowSetup::ConfirmationWindowSetup()
    : TitleTerm(/*useColor=*/false, ColorFromHex("FFFFFFFF"), /*useSecondaryColor=*/false, ColorFromHex("000000FF")),
      MainTextTerm(/*useColor=*/false, ColorFromHex("000000FF"), /*useSecondaryColor=*/false, ColorFromHex("CACACAFF")),
      YesTerm(/*useColor=*/true, ColorFromHex("325800FF"), /*useSecondaryColor=*/true, ColorFromHex("D7FF7CDA")),
      YesButtonColor(ColorFromHex("98E800FF")),
      NoTerm(/*useColor=*/true, ColorFromHex("4F1500FF"), /*useSecondaryColor=*/true, ColorFromHex("FFAA7CDA")),
      NoButtonColor(ColorFromHex("FF6400FF")) {}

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
    if (const auto* mainText = context.As<std::string>()) {
        SetMainText(*mainText);
        return;
    }

    const auto* setup = context.As<ConfirmationWindowSetup>();
    if (!setup) return;
    _currentSetup = setup;
    ApplyCurrentSetup();
}

void ConfirmationWindowController::SetMainText(const std::string& mainText) {
    if (!MainTextLocalize) return;
    MainTextLocalize->SetEnabled(false);
    if (auto* label = MainTextLocalize->Get<RichTextLabel>()) label->SetText(mainText);
}

void ConfirmationWindowController::ApplyCurrentSetup() {
    if (IconImage) {
        const bool hasIcon = bool(_currentSetup->IconSprite);
        IconImage->SetSprite(_currentSetup->IconSprite);
        IconImage->SetEnabled(hasIcon);
    }
    SetText(TitleLocalize, _currentSetup->TitleTerm);
    SetText(MainTextLocalize, _currentSetup->MainTextTerm);
    SetupAnswer(Position::Left);
    SetupAnswer(Position::Right);
}

static void SetupButton(Ref<Button> button, Color backgroundColor, bool isActive) {
    if (!button) return;
    if (auto* background = button->Get<Image>()) background->SetColor(backgroundColor);
    button->GetSceneObject().SetActive(isActive);
}

void ConfirmationWindowController::SetupAnswer(Position position) {
    const bool isLeft = position == Position::Left;
    const Ref<Button> button = isLeft ? LeftButton : RightButton;
    const Ref<Localize> text = isLeft ? LeftLocalize : RightLocalize;

    // One of the two buttons means yes, the other means no. The setup decides which.
    const ConfirmationWindowSetup& setup = *_currentSetup;
    const bool isYes = position == setup.YesButtonPosition;
    if (isYes) {
        SetupButton(button, setup.YesButtonColor, setup.YesEnabled);
        SetText(text, setup.YesTerm);
    } else {
        SetupButton(button, setup.NoButtonColor, setup.NoEnabled);
        SetText(text, setup.NoTerm);
    }
}

void ConfirmationWindowController::OnShow() {
    if (LeftButton) ListenWhileShown(LeftButton->SignalClicked(), {this, &ConfirmationWindowController::OnLeftClicked});
    if (RightButton) ListenWhileShown(RightButton->SignalClicked(), {this, &ConfirmationWindowController::OnRightClicked});
}

// Until the window gets its first ConfirmationWindowSetup, yes is on the right, and the back key presses the left button.
void ConfirmationWindowController::CloseWithAnswer(Position pressedButton) {
    const Position yesButton = _currentSetup ? _currentSetup->YesButtonPosition : Position::Right;
    const bool isYes = pressedButton == yesButton;
    CloseWindow(isYes);
}
void ConfirmationWindowController::HandleBackKeyPress() {
    const Position pressedButton = _currentSetup ? _currentSetup->BackPressCall : Position::Left;
    if (pressedButton == Position::Left)
        OnLeftClicked();
    else
        OnRightClicked();
}

}  // namespace Orvik::View::Window::Util
