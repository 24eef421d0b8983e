#pragma once

#include <memory>

#include "engine/ui/RichTextUi.h"
#include "engine/ui/Text.h"

namespace merivo {

enum class StyleableTextAlignment { Justify, Center, Left, Right, VerticalCenter, Top, Bottom };
enum class StyleableFontWeight { Light, Normal, Bold };
enum class StyleableTextTransform { Uppercase, Lowercase, Capitalize, None };
enum class StyleableFontStyle { Normal, Italic };

/// A text of either kind, for style sheets. What a kind can't do is left out, or warned about.
class IStyleableText {
public:
    virtual Color GetColor() const = 0;
    virtual void SetColor(Color value) = 0;
    virtual void SetAlignment(StyleableTextAlignment value) = 0;
    virtual void SetWeight(StyleableFontWeight value) = 0;
    virtual void SetTextTransfrom(StyleableTextTransform value) = 0;
    virtual void SetStyle(StyleableFontStyle value) = 0;
    virtual void SetFontSize(int value) = 0;
    virtual void SetLetterSpacing(float value) = 0;
    virtual void SetWordSpacing(float value) = 0;
    virtual void SetLineHeight(float value) = 0;
    virtual void SetMargins(float value) = 0;
    /// Lets go of the text.
    virtual void Dispose() = 0;

protected:
    ~IStyleableText() = default;
};

/// What both kinds do alike.
template <class TText>
class StyleableTextBase : public IStyleableText {
public:
    Color GetColor() const override { return text->GetColor(); }
    void SetColor(Color value) override { text->SetColor(value); }
    void SetWeight(StyleableFontWeight value) override;
    void SetStyle(StyleableFontStyle value) override;
    void SetFontSize(int value) override { text->SetFontSize(static_cast<float>(value)); }
    void Dispose() override { text = nullptr; }

protected:
    ~StyleableTextBase() = default;
    /// One text at a time.
    void Bind(const Ref<TText>& component);
    virtual void SetFlag(FontStyles flag, bool isOn) = 0;

    Ref<TText> text;
};

class StyleableText final : public StyleableTextBase<Text> {
public:
    void SetTextComponent(const Ref<Text>& component) { Bind(component); }

    void SetAlignment(StyleableTextAlignment value) override;
    /// Rewrites the text.
    void SetTextTransfrom(StyleableTextTransform value) override;
    void SetLetterSpacing(float) override {}
    void SetWordSpacing(float) override {}
    void SetLineHeight(float) override {}
    void SetMargins(float) override {}

private:
    void SetFlag(FontStyles flag, bool isOn) override;
};

class StyleableRichTextUi final : public StyleableTextBase<RichTextUi> {
public:
    void SetComponent(const Ref<RichTextUi>& component) { Bind(component); }

    void SetAlignment(StyleableTextAlignment value) override;
    void SetTextTransfrom(StyleableTextTransform value) override;
    void SetLetterSpacing(float value) override { text->SetCharacterSpacing(value); }
    void SetWordSpacing(float value) override { text->SetWordSpacing(value); }
    void SetLineHeight(float value) override { text->SetLineSpacing(value); }
    void SetMargins(float value) override { text->SetMargins({value, value, value, value}); }

private:
    void SetFlag(FontStyles flag, bool isOn) override;
};

/// Moves plain texts between the nine places of their rectangle: a row or a column at a time.
class CssTextAnchorer {
public:
    // What is none of them counts as the middle.
    static TextAnchor WithRow(TextAnchor anchor, int row);
    static TextAnchor WithColumn(TextAnchor anchor, int column);
};

class RichTextUiStyleHelper {
public:
    /// At the top, in the middle or at the bottom, as opposed to the places that fonts define.
    static bool IsAlignedInHeight(const RichTextUi& text) { return text.Vertical() <= VerticalAlignment::Bottom; }
    /// To the left, in the middle, to the right or to both sides.
    static bool IsAlignedInWidth(const RichTextUi& text) { return text.Horizontal() <= HorizontalAlignment::Justified; }
    static void SetStyle(RichTextUi& text, FontStyles flags) { text.SetStyle(text.Style() | flags); }
    static void RemoveStyle(RichTextUi& text, FontStyles flags) { text.SetStyle(text.Style() & ~flags); }
};

class StyleExtentions {
    struct Disposal {
        void operator()(IStyleableText* text) const { text->Dispose(); }
    };

public:
    /// Must be gone before the next text of its kind is asked for.
    using BoundText = std::unique_ptr<IStyleableText, Disposal>;
    /// A plain text comes before a rich one. None when there is neither.
    static BoundText GetStyleableText(const SceneObject& transform);
};

}
