#include "framework/ui/localization/RichTextBuilder.h"

#include "engine/core/Resettable.h"

using namespace Engine;

namespace Orvik::LocalizationUtils {

RichTextBuilder& RichTextBuilder::CachedBuilder() {
    static constinit Resettable<RichTextBuilder> builder;
    return *builder;
}

RichTextBuilder& RichTextBuilder::Reset() {
    _stringBuilder.clear();
    return *this;
}
RichTextBuilder& RichTextBuilder::AddText(std::string_view text) {
    _stringBuilder += text;
    return *this;
}
RichTextBuilder& RichTextBuilder::BeginColor(std::string_view hex) { return AddText("<color=#").AddText(hex).AddText(">"); }
RichTextBuilder& RichTextBuilder::BeginColorRGB(Color color) { return BeginColor(ToHexRGB(color)); }
RichTextBuilder& RichTextBuilder::BeginColorRGBA(Color color) { return BeginColor(ToHexRGBA(color)); }
RichTextBuilder& RichTextBuilder::AddTextSprite(std::string_view name) { return AddText(" <sprite name=\"").AddText(name).AddText("\">"); }
RichTextBuilder& RichTextBuilder::AddTextHexColoredSprite(std::string_view name, std::string_view hex) {
    return AddText(" <sprite name=\"").AddText(name).AddText("\" color=#").AddText(hex).AddText(">");
}
RichTextBuilder& RichTextBuilder::AddTextColoredRGBSprite(std::string_view name, Color color) {
    return AddTextHexColoredSprite(name, ToHexRGB(color));
}
RichTextBuilder& RichTextBuilder::AddTextColoredRGBASprite(std::string_view name, Color color) {
    return AddTextHexColoredSprite(name, ToHexRGBA(color));
}
std::string RichTextBuilder::Export(bool clear) {
    std::string text = _stringBuilder;
    if (clear) _stringBuilder.clear();
    return text;
}

std::string ToHexRGBA(Color color) {
    constexpr std::string_view HexDigits = "0123456789ABCDEF";
    const Rgba8 bytes(color);
    std::string hex;
    for (const std::uint8_t channel : {bytes.r, bytes.g, bytes.b, bytes.a}) {
        hex += HexDigits[channel / 16];
        hex += HexDigits[channel % 16];
    }
    return hex;
}
std::string ToHexRGB(Color color) { return ToHexRGBA(color).substr(0, 6); }

}  // namespace Orvik::LocalizationUtils
