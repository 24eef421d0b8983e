#include "ui/styling/StyleableText.h"

#include "engine/log/Console.h"
#include "foundation/extensions/Strings.h"

namespace merivo {

StyleableText::StyleableText(const SceneObject& object) {
    if (auto text = object.GetComponent<Text>()) graphic = plain = text.Get();
    else if (auto richText = object.GetComponent<RichTextUi>()) graphic = rich = richText.Get();
}

template <class Value>
void StyleableText::WarnAbout(Value value) const {
    Console::Warning(TypeOf<Value>().Name() + " " + merivo::Value(value).ToText() + " is not implemented for " +
                         graphic->GetType().Name(),
                     graphic);
}

template <class Value>
bool StyleableText::Knows(Value value) const {
    if (TypeOf<Value>().FindMember(static_cast<int64_t>(value))) return true;
    WarnAbout(value);
    return false;
}

void StyleableText::SetAlignment(StyleableTextAlignment value) {
    using Alignment = StyleableTextAlignment;
    if (!Knows(value)) return;
    const bool isVertical = value >= Alignment::VerticalCenter;
    if (plain) {
        if (value == Alignment::Justify) return WarnAbout(value);
        const int anchor = static_cast<int>(plain->Anchor());
        int row = anchor / 3, column = anchor % 3;
        if (isVertical) row = value == Alignment::Top ? 0 : value == Alignment::VerticalCenter ? 1 : 2;
        else column = value == Alignment::Left ? 0 : value == Alignment::Center ? 1 : 2;
        plain->SetAnchor(static_cast<TextAnchor>(3 * row + column));
    } else if (isVertical) {
        if (rich->Horizontal() > HorizontalAlignment::Justified) return;
        rich->SetVertical(value == Alignment::Top              ? VerticalAlignment::Top
                          : value == Alignment::VerticalCenter ? VerticalAlignment::Middle
                                                               : VerticalAlignment::Bottom);
    } else {
        if (rich->Vertical() > VerticalAlignment::Bottom) return;
        rich->SetHorizontal(value == Alignment::Left     ? HorizontalAlignment::Left
                            : value == Alignment::Center ? HorizontalAlignment::Center
                            : value == Alignment::Right  ? HorizontalAlignment::Right
                                                         : HorizontalAlignment::Justified);
    }
}

void StyleableText::SetFlag(FontStyles flag, bool isOn) {
    // The styles of plain texts are the first flags of rich ones.
    auto now = plain ? static_cast<FontStyles>(plain->Style()) : rich->Style();
    auto then = isOn ? now | flag : now & ~flag;
    if (plain) plain->SetStyle(static_cast<FontStyle>(then));
    else rich->SetStyle(then);
}

void StyleableText::SetWeight(StyleableFontWeight value) {
    if (value == StyleableFontWeight::Light) WarnAbout(value);
    else if (Knows(value)) SetFlag(FontStyles::Bold, value == StyleableFontWeight::Bold);
}

void StyleableText::SetStyle(StyleableFontStyle value) {
    if (Knows(value)) SetFlag(FontStyles::Italic, value == StyleableFontStyle::Italic);
}

void StyleableText::Capitalize() {
    if (!graphic->GetText().empty()) graphic->SetText(FirstCharToUpper(graphic->GetText()));
}

void StyleableText::SetTextTransform(StyleableTextTransform value) {
    if (!Knows(value)) return;
    if (rich) {
        SetFlag(FontStyles::UpperCase, value == StyleableTextTransform::Uppercase);
        SetFlag(FontStyles::LowerCase, value == StyleableTextTransform::Lowercase);
    } else if (value == StyleableTextTransform::Uppercase) {
        plain->SetText(ToUpper(plain->GetText()));
    } else if (value == StyleableTextTransform::Lowercase) {
        plain->SetText(ToLower(plain->GetText()));
    }
    if (value == StyleableTextTransform::Capitalize) Capitalize();
}

void StyleableText::SetLetterSpacing(float value) {
    if (rich) rich->SetCharacterSpacing(value);
}

void StyleableText::SetWordSpacing(float value) {
    if (rich) rich->SetWordSpacing(value);
}

void StyleableText::SetLineHeight(float value) {
    if (rich) rich->SetLineSpacing(value);
}

void StyleableText::SetMargins(float value) {
    if (rich) rich->SetMargins({value, value, value, value});
}

}
