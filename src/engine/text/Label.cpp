#include "engine/text/Label.h"
#include "engine/content/Content.h"
#include "engine/core/Log.h"
#include "engine/core/Resettable.h"
#include "engine/core/TypeBuilder.h"
#include "engine/render/Sprite.h"
#include "engine/render/Texture.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Fonts.h"

namespace Engine {

namespace {

// Sizes in em.
constexpr float maxOutlineWidth = 0.12f;
constexpr float outlineEffectWidth = 0.06f;
constexpr float spriteBottom = -0.165f;  // lower edge of inline sprites, relative to the baseline

void LogUnknownSpriteOnce(std::string_view name) {
    static constinit Resettable<std::vector<std::string>> loggedNames;
    const bool isLogged = std::ranges::find(*loggedNames, name) != loggedNames->end();
    if (isLogged) return;
    loggedNames->emplace_back(name);
    Log::Warning("[RichTextLabel] Unknown sprite '" + std::string(name) + "'");
}

// Returns a replacement if there is no sprite with this name.
Ref<Sprite> LoadInlineSprite(std::string_view name) {
    const Ref<Sprite> sprite = Content::Load<Sprite>("Sprites/" + std::string(name));
    if (sprite) return sprite;
    LogUnknownSpriteOnce(name);
    return Content::Load<Sprite>("Sprites/missing");
}

// Returns the width in em. Inline sprites are one em high, and their aspect ratio determines their width.
float InlineSpriteWidth(const Ref<Sprite>& sprite) {
    constexpr float defaultWidth = 1;
    if (!sprite) return defaultWidth;
    const Rect pixelRect = sprite->PixelRect();
    return pixelRect.height > 0 ? pixelRect.width / pixelRect.height : defaultWidth;
}

std::uint8_t EncodeOutlineWidth(float width) {
    constexpr float encodedAs255 = static_cast<float>(GlyphDistanceField::Spread) / GlyphDistanceField::PixelsPerEm;  // in em
    return static_cast<std::uint8_t>(std::clamp(width, 0.f, maxOutlineWidth) / encodedAs255 * 255 + 0.5f);
}

Rgba8 MultiplyAlpha(Rgba8 color, float alpha) {
    color.a = static_cast<std::uint8_t>(static_cast<float>(color.a) * Math::Clamp01(alpha) + 0.5f);
    return color;
}

}  // namespace

// Adds the glyphs and inline sprites of a label to its CanvasShape. All outlines are added before all letters; otherwise the outline of a
// letter could cover a part of the letter before it.
class ALabel::Painter {
public:
    Painter(const ALabel& label, CanvasShape& shape)
        : _label(label),
          _shape(shape),
          _fontSize(label.ActualFontSize()),
          _textColor(label._Color),
          _alpha(label._Color.a),
          _maxVisibleCharacters(label.MaxVisibleCharacters()) {}

    void AddText() {
        // The glow consists of translucent outlines with different widths, so that it fades towards the outside.
        constexpr int glowOutlineCount = 4;
        constexpr float glowOutlineAlpha = 0.4f;
        const Rgba8 glowColor = MultiplyAlpha(_label.GlowColor(), glowOutlineAlpha);
        for (int i = glowOutlineCount; i > 0; --i) AddOutline({glowColor, maxOutlineWidth * i / glowOutlineCount});

        AddOutline(_label.Outline());
        AddLines();
    }

private:
    void AddOutline(const OutlineStyle& outline) {
        if (outline.Width <= 0 || outline.Color.a == 0) return;
        _outlineColor = MultiplyAlpha(outline.Color, _alpha);
        _outlineWidth = EncodeOutlineWidth(outline.Width);
        AddLines();
        _outlineWidth = 0;
    }

    // If _outlineWidth is set, adds only the outlines of the letters. Otherwise, adds the letters and the inline sprites.
    void AddLines() {
        const Rect rectangle = _label.Rectangle().LocalRect();
        const FontFace& face = Fonts::Instance().Face(Fonts::MainFaceIndex(_label._Bold));
        const std::span<const TextBlock::Line> lines = _label._block.Lines();
        const float lineHeight = (face.Ascender() + face.Descender()) * _fontSize;
        const float textHeight = lineHeight * static_cast<float>(lines.size());
        const float alignX = static_cast<float>(_label._AlignX) / 2;  // 0 left, 0.5 center, 1 right
        const float alignY = static_cast<float>(_label._AlignY) / 2;  // 0 top, 0.5 middle, 1 bottom
        const float top = rectangle.y + rectangle.height - (rectangle.height - textHeight) * alignY;
        float baseline = top - face.Ascender() * _fontSize;
        for (const TextBlock::Line& line : lines) {
            const float lineStart = rectangle.x + (rectangle.width - line.Width * _fontSize) * alignX;
            AddLine(line, {lineStart, baseline});
            baseline -= lineHeight;
        }
    }

    void AddLine(const TextBlock::Line& line, Vec2 pen) {
        const std::span<const TextBlock::Glyph> glyphs = _label._block.Glyphs();
        for (int i = line.First; i < line.End; ++i) {
            const int glyphIndex = _label._block.GlyphIndexInDrawingOrder(i);
            const TextBlock::Glyph& glyph = glyphs[static_cast<std::size_t>(glyphIndex)];
            const bool isVisible = _maxVisibleCharacters < 0 || glyphIndex < _maxVisibleCharacters;
            if (isVisible) AddGlyph(glyph, pen);
            pen.x += glyph.Advance * _fontSize;
        }
    }

    void AddGlyph(const TextBlock::Glyph& glyph, Vec2 pen) {
        const std::optional<Rgba8>& tagColor = _label._runs[glyph.Run].Color;
        if (glyph.Type == TextBlock::GlyphType::Letter) {
            AddLetter(glyph, pen, tagColor ? MultiplyAlpha(*tagColor, _alpha) : _textColor);
        } else if (glyph.Type == TextBlock::GlyphType::Sprite) {
            const Rgba8 white = Engine::Color(1, 1, 1, 1);
            AddInlineSprite(glyph, pen, MultiplyAlpha(tagColor.value_or(white), _alpha));
        }
    }

    void AddInlineSprite(const TextBlock::Glyph& glyph, Vec2 pen, Rgba8 color) {
        const Ref<Sprite> sprite = _label._sprites[glyph.Run];
        if (!sprite) {
            const TextBlock::Glyph emptyBox{};  // glyph 0 of the main font
            AddLetter(emptyBox, pen, color);
            return;
        }
        const bool addsOnlyOutlines = _outlineWidth > 0;  // sprites have no outline
        if (addsOnlyOutlines) return;
        AddSprite(*sprite, {pen.x, pen.y + spriteBottom * _fontSize, glyph.Advance * _fontSize, _fontSize}, color);
    }

    void AddLetter(const TextBlock::Glyph& glyph, Vec2 pen, Rgba8 color) {
        const AtlasGlyph& atlasGlyph = Fonts::Instance().GetOrDraw(glyph.Face, glyph.Index);
        const Rect& bounds = atlasGlyph.Bounds;
        if (bounds.width == 0) return;
        const Rect area{pen.x + (glyph.X + bounds.x) * _fontSize, pen.y + (glyph.Y + bounds.y) * _fontSize, bounds.width * _fontSize,
                        bounds.height * _fontSize};
        if (_outlineWidth > 0) {
            const Rgba8 transparent{};
            _shape.AddGlyph(area, atlasGlyph.UVRect, transparent, _outlineColor, _outlineWidth);
        } else {
            _shape.AddGlyph(area, atlasGlyph.UVRect, color);
        }
    }

    void AddSprite(const Sprite& sprite, const Rect& area, Rgba8 color) {
        const Ref<Texture> texture = sprite.Texture();
        if (!texture) return;
        const Rect pixels = sprite.TextureRect();
        const auto width = static_cast<float>(texture->Width()), height = static_cast<float>(texture->Height());
        const Rect uv{pixels.x / width, pixels.y / height, pixels.width / width, pixels.height / height};
        _shape.AddSprite(area, uv, texture, color);
    }

    const ALabel& _label;
    CanvasShape& _shape;
    float _fontSize;
    Rgba8 _textColor, _outlineColor;
    float _alpha;  // of the label
    int _maxVisibleCharacters;
    std::uint8_t _outlineWidth = 0;  // 0 while letters are drawn; unit as in CanvasShape::Corner
};

void ALabel::SetText(std::string_view text) {
    if (text == _Text) return;
    _Text = text;
    MarkTextDirty();
}
void ALabel::SetFontSize(float size) {
    if (size == _FontSize) return;
    _FontSize = size;
    MarkTextDirty();
}
void ALabel::SetAlignX(Engine::AlignX align) {
    if (align == _AlignX) return;
    _AlignX = align;
    MarkVerticesDirty();
}
void ALabel::SetAlignY(Engine::AlignY align) {
    if (align == _AlignY) return;
    _AlignY = align;
    MarkVerticesDirty();
}
void ALabel::SetWrap(bool wrap) {
    if (wrap == _Wrap) return;
    _Wrap = wrap;
    MarkTextDirty();
}

void ALabel::MarkTextDirty() {
    _isShaped = false;
    MarkVerticesDirty();
    MarkForLayout(Rectangle());
}

float ALabel::PreferredWidth() const {
    ShapeText();
    return _block.NaturalWidth() * _FontSize;
}

float ALabel::ActualFontSize() const {
    const bool canShrink = _Shrinks && !_Wrap;
    if (!canShrink) return _FontSize;
    const float width = PreferredWidth(), availableWidth = Rectangle().LocalRect().width;
    return width > availableWidth ? _FontSize * availableWidth / width : _FontSize;
}

float ALabel::PreferredHeight() const {
    if (_Text.empty()) return 0;
    BreakLines();
    const FontFace& face = Fonts::Instance().Face(Fonts::MainFaceIndex(_Bold));
    return static_cast<float>(_block.Lines().size()) * (face.Ascender() + face.Descender()) * _FontSize;
}

int ALabel::CharacterCount() const {
    ShapeText();
    return static_cast<int>(_block.Glyphs().size());
}

void ALabel::FillShape(CanvasShape& shape) {
    if (_Text.empty()) return;
    BreakLines();
    Painter(*this, shape).AddText();
}

void ALabel::SplitIntoRuns(std::vector<TextRun>& runs) const {
    runs.clear();
    runs.push_back({.Text = _Text, .Sprite = {}, .Color = {}});
}

void ALabel::LoadInlineSprites() const {
    _sprites.clear();
    const bool hasSprites = std::ranges::any_of(_runs, [](const TextRun& run) { return !run.Sprite.empty(); });
    if (!hasSprites) return;

    _sprites.resize(_runs.size());
    for (std::size_t i = 0; i < _runs.size(); ++i) {
        TextRun& run = _runs[i];
        if (run.Sprite.empty()) continue;
        _sprites[i] = LoadInlineSprite(run.Sprite);
        run.SpriteWidth = InlineSpriteWidth(_sprites[i]);
    }
}

void ALabel::ShapeText() const {
    if (_isShaped) return;
    _isShaped = true;
    SplitIntoRuns(_runs);
    LoadInlineSprites();
    _block.Shape(_runs, _Bold);
}

void ALabel::BreakLines() const {
    ShapeText();
    constexpr float withoutWrapping = -1;
    const bool canWrap = _Wrap && _FontSize > 0;
    _block.BreakLines(canWrap ? Rectangle().LocalRect().width / _FontSize : withoutWrapping);
}

TextLabel::OutlineStyle TextLabel::Outline() const {
    const OutlineEffect* effect = Get<OutlineEffect>();
    if (!effect || !effect->IsEnabled()) return {};
    return {effect->EffectColor(), outlineEffectWidth};
}

void OutlineEffect::SetEffectColor(Color color) {
    if (color == _EffectColor) return;
    _EffectColor = color;
    MarkLabelDirty();
}
void OutlineEffect::OnEnable() { MarkLabelDirty(); }
void OutlineEffect::OnDisable() { MarkLabelDirty(); }
void OutlineEffect::MarkLabelDirty() {
    if (auto* label = Get<TextLabel>()) label->MarkVerticesDirty();
}

void RichTextLabel::SetOutlineColor(Rgba8 color) {
    if (color == OutlineColor()) return;
    _OutlineColor = color;
    MarkVerticesDirty();
}
void RichTextLabel::SetOutlineWidth(float width) {
    if (width == _OutlineWidth) return;
    _OutlineWidth = width;
    MarkVerticesDirty();
}
void RichTextLabel::SetGlowColor(Rgba8 color) {
    if (color == GlowColor()) return;
    _GlowColor = color;
    MarkVerticesDirty();
}
void RichTextLabel::SetMaxVisibleCharacters(int count) {
    if (count == _MaxVisibleCharacters) return;
    _MaxVisibleCharacters = count;
    MarkVerticesDirty();
}
void RichTextLabel::SplitIntoRuns(std::vector<TextRun>& runs) const { ParseRichText(Text(), runs); }
RichTextLabel::OutlineStyle RichTextLabel::Outline() const { return {_OutlineColor, _OutlineWidth}; }

void ALabel::Describe(TypeBuilder<ALabel>& type) {
    type.Base<Graphic>()
        .Field<&ALabel::_Text>("_Text")
        .Field<&ALabel::_FontSize>("_FontSize")
        .Field<&ALabel::_AlignX>("_AlignX")
        .Field<&ALabel::_AlignY>("_AlignY")
        .Field<&ALabel::_Wrap>("_Wrap")
        .Field<&ALabel::_Shrinks>("_Shrinks")
        .Field<&ALabel::_Bold>("_Bold");
}
void TextLabel::Describe(TypeBuilder<TextLabel>& type) { type.Base<ALabel>(); }
void OutlineEffect::Describe(TypeBuilder<OutlineEffect>& type) {
    type.Base<Component>().Field<&OutlineEffect::_EffectColor>("_EffectColor");
}
void RichTextLabel::Describe(TypeBuilder<RichTextLabel>& type) {
    type.Base<ALabel>()
        .Field<&RichTextLabel::_OutlineColor>("_OutlineColor")
        .Field<&RichTextLabel::_OutlineWidth>("_OutlineWidth")
        .Field<&RichTextLabel::_GlowColor>("_GlowColor")
        .Field<&RichTextLabel::_MaxVisibleCharacters>("_MaxVisibleCharacters");
}

}  // namespace Engine
