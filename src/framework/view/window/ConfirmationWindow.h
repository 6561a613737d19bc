#pragma once
#include "framework/ui/localization/LocalizableString.h"
#include "framework/view/window/WindowController.h"

namespace Engine {
class Button;
class Image;
class Sprite;
}  // namespace Engine

namespace Orvik::View::Window::Util {

enum class Position : int { Left = 0, Right = 1 };
inline std::array<Engine::EnumName, 2> EnumNames(Position) { return {{{"Left", 0}, {"Right", 1}}}; }

class ConfirmationWindowSetup : public Engine::DataAsset {  // texts, icon and buttons of a confirmation window
public:
    using ColoredTerm = LocalizationUtils::ColoredTermSelector;
    static void Describe(Engine::TypeBuilder<ConfirmationWindowSetup>& type);
    ConfirmationWindowSetup();

    ColoredTerm TitleTerm;
    Engine::Ref<Engine::Sprite> IconSprite;  // null hides the icon
    ColoredTerm MainTextTerm;
    Position YesButtonPosition = Position::Right;
    bool YesEnabled = true;
    ColoredTerm YesTerm;
    Engine::Color YesButtonColor;
    bool NoEnabled = true;
    ColoredTerm NoTerm;
    Engine::Color NoButtonColor;
    Position BackPressCall = Position::Left;  // the button that the back key presses
};

// A window that asks a question. Its result is true for yes and false for no. The window is opened with a ConfirmationWindowSetup, or with
// a string for the main text.
class ConfirmationWindowController : public BaseWindowController {
public:
    static void Describe(Engine::TypeBuilder<ConfirmationWindowController>& type);
    void PrepareToOpenWindow(const Engine::Value& context) override;
    void HandleBackKeyPress() override;

protected:
    void OnShow() override;
    virtual void OnLeftClicked() { CloseWithAnswer(Position::Left); }
    virtual void OnRightClicked() { CloseWithAnswer(Position::Right); }

private:
    void CloseWithAnswer(Position pressedButton);
    void SetMainText(const std::string& mainText);
    void ApplyCurrentSetup();
    void SetupAnswer(Position position);

    // Each of these components translates the RichTextLabel on its own object.
    Engine::Ref<Engine::Localize> TitleLocalize, MainTextLocalize, LeftLocalize, RightLocalize;
    Engine::Ref<Engine::Image> IconImage;
    Engine::Ref<Engine::Button> LeftButton, RightButton;
    Engine::Ref<const ConfirmationWindowSetup> _currentSetup;
};

}  // namespace Orvik::View::Window::Util
