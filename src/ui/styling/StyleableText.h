#pragma once

#include "engine/ui/RichTextUi.h"
#include "engine/ui/Text.h"

namespace merivo {

enum class StyleableTextAlignment { Justify, Center, Left, Right, VerticalCenter, Top, Bottom };
enum class StyleableFontWeight { Light, Normal, Bold };
enum class StyleableTextTransform { Uppercase, Lowercase, Capitalize, None };
enum class StyleableFontStyle { Normal, Italic };

/// Either kind of text, for style sheets. What a kind can't do is left out, or warned about.
class StyleableText {
public:
    StyleableText() = default;
    /// A plain text comes before a rich one.
    explicit StyleableText(const SceneObject& object);
    explicit operator bool() const { return graphic.Get(); }

    void SetColor(Color value) { graphic->SetColor(value); }
    void SetFontSize(int value) { graphic->SetFontSize(static_cast<float>(value)); }
    void SetAlignment(StyleableTextAlignment value);
    void SetWeight(StyleableFontWeight value);
    void SetStyle(StyleableFontStyle value);
    /// A plain text is rewritten.
    void SetTextTransform(StyleableTextTransform value);
    // Of rich texts.
    void SetLetterSpacing(float value);
    void SetWordSpacing(float value);
    void SetLineHeight(float value);
    void SetMargins(float value);

private:
    void SetFlag(FontStyles flag, bool isOn);
    void Capitalize();
    template <class Value>
    void WarnAbout(Value value) const;
    /// False, with a warning, for a number that no enumerator has.
    template <class Value>
    bool Knows(Value value) const;

    Ref<TextGraphic> graphic;
    Text* plain = nullptr; ///< one of the two is that graphic
    RichTextUi* rich = nullptr;
};

}
