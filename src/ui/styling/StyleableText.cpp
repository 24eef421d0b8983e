/*
 * Carries style sheet values over to a text component, be it plain or rich. GetStyleableText finds
 * the component, binds it to one of two static adapters and returns a pointer whose deleter
 * unbinds it again; the setters write to that component in between. Weight and italics are handled
 * in the shared base, which calls SetFlag of the concrete kind, while alignment and letter case
 * differ by kind. Values that a kind can't show end in a warning and leave the text as it was.
 */
#include "ui/styling/StyleableText.h"

#include "engine/log/Console.h"
#include "foundation/extensions/Strings.h"

namespace merivo {

// Takes the names of type and value from reflection, so one template serves all the enums. The
// text goes along as the context of the message.
template <class Value>
static void WarnAbout(Value value, const Ref<TextGraphic>& text) {
    Console::Warning(TypeOf<Value>().Name() + " " + merivo::Value(value).ToText() + " is not implemented for " +
                         text->GetType().Name(),
                     text);
}

/// False, with a warning, for a number that no enumerator has.
template <class Value>
static bool Knows(Value value, const Ref<TextGraphic>& text) {
    // Sheet values may have been cast from plain numbers, so the number itself is looked up among
    // the declared enumerators. Callers must leave the text alone when this is false.
    if (TypeOf<Value>().FindMember(static_cast<int64_t>(value))) return true;
    WarnAbout(value, text);
    return false;
}

// Changes the start of the whole text and not of each word, as CSS would. An empty text has no
// first character and is left alone.
static void Capitalize(TextGraphic& text) {
    if (!text.GetText().empty()) text.SetText(FirstCharToUpper(text.GetText()));
}

// Both kinds

template <class TText>
void StyleableTextBase<TText>::Bind(const Ref<TText>& component) {
    // The adapters are shared, so binding a second text while the first is still held would send
    // the first holder's settings to the wrong component. Dispose has to come in between.
    if (text) throw InvalidOperationException("Object must be disposed before it can be initialized again");
    text = component;
}

template <class TText>
void StyleableTextBase<TText>::SetWeight(StyleableFontWeight value) {
    // Light is a declared enumerator, so Knows would let it pass and the flag would then be
    // cleared as for Normal. Asking for it first keeps the present weight and gives a warning
    // instead.
    if (value == StyleableFontWeight::Light) WarnAbout(value, text);
    else if (Knows(value, text)) SetFlag(FontStyles::Bold, value == StyleableFontWeight::Bold);
}

template <class TText>
void StyleableTextBase<TText>::SetStyle(StyleableFontStyle value) {
    // Normal takes the flag away again, so a later rule can undo an earlier italic.
    if (Knows(value, text)) SetFlag(FontStyles::Italic, value == StyleableFontStyle::Italic);
}

// Plain texts

static int PlaceOf(TextAnchor anchor) {
    // The arithmetic below needs the nine anchors numbered row by row from 0: the place is 3 * row
    // + column. An anchor outside that range is taken for MiddleCenter, which is 4.
    const bool isKnown = anchor >= TextAnchor::UpperLeft && anchor <= TextAnchor::LowerRight;
    return static_cast<int>(isKnown ? anchor : TextAnchor::MiddleCenter);
}

// Keeps the column, the remainder by 3. LowerRight is 8, so row 0 gives 0 + 8 % 3 = 2, UpperRight.
// The row must be 0 to 2.
TextAnchor CssTextAnchorer::WithRow(TextAnchor anchor, int row) {
    return static_cast<TextAnchor>(3 * row + PlaceOf(anchor) % 3);
}

// Keeps the row: the integer division drops the old column. LowerRight with column 0 gives 8 / 3 *
// 3 + 0 = 6, LowerLeft.
TextAnchor CssTextAnchorer::WithColumn(TextAnchor anchor, int column) {
    return static_cast<TextAnchor>(PlaceOf(anchor) / 3 * 3 + column);
}

void StyleableText::SetAlignment(StyleableTextAlignment value) {
    // Both helpers start from the present anchor and change one axis, so a horizontal and a
    // vertical value add up in either order. From MiddleCenter (4), Left gives 3 and Top then
    // gives 0, UpperLeft.
    auto setRow = [this](int row) { text->SetAnchor(CssTextAnchorer::WithRow(text->Anchor(), row)); };
    auto setColumn = [this](int column) { text->SetAnchor(CssTextAnchorer::WithColumn(text->Anchor(), column)); };
    switch (value) {
        case StyleableTextAlignment::Left:
            return setColumn(0);
        case StyleableTextAlignment::Center:
            return setColumn(1);
        case StyleableTextAlignment::Right:
            return setColumn(2);
        case StyleableTextAlignment::Top:
            return setRow(0);
        case StyleableTextAlignment::VerticalCenter:
            return setRow(1);
        case StyleableTextAlignment::Bottom:
            return setRow(2);
        // Justify ends here too, as no anchor stands for it.
        default:
            WarnAbout(value, text);
    }
}

void StyleableText::SetFlag(FontStyles flag, bool isOn) {
    // The styles of plain texts are the first flags of rich ones.
    const auto now = static_cast<FontStyles>(text->Style());
    // Only the given flag changes, so bold and italic can be set independently of each other.
    text->SetStyle(static_cast<FontStyle>(isOn ? now | flag : now & ~flag));
}

// The changed letters replace the old ones, so None can't bring back what an earlier call changed.
void StyleableText::SetTextTransfrom(StyleableTextTransform value) {
    if (!Knows(value, text)) return;
    if (value == StyleableTextTransform::Uppercase) text->SetText(ToUpper(text->GetText()));
    else if (value == StyleableTextTransform::Lowercase) text->SetText(ToLower(text->GetText()));
    else if (value == StyleableTextTransform::Capitalize) Capitalize(*text);
}

// Rich texts

void StyleableRichTextUi::SetAlignment(StyleableTextAlignment value) {
    auto setVertical = [this](VerticalAlignment part) {
        if (RichTextUiStyleHelper::IsAlignedInWidth(*text)) text->SetVertical(part);
    };
    auto setHorizontal = [this](HorizontalAlignment part) {
        if (RichTextUiStyleHelper::IsAlignedInHeight(*text)) text->SetHorizontal(part);
    };
    switch (value) {
        case StyleableTextAlignment::Justify:
            return setHorizontal(HorizontalAlignment::Justified);
        case StyleableTextAlignment::Left:
            return setHorizontal(HorizontalAlignment::Left);
        case StyleableTextAlignment::Center:
            return setHorizontal(HorizontalAlignment::Center);
        case StyleableTextAlignment::Right:
            return setHorizontal(HorizontalAlignment::Right);
        case StyleableTextAlignment::Top:
            return setVertical(VerticalAlignment::Top);
        case StyleableTextAlignment::VerticalCenter:
            return setVertical(VerticalAlignment::Middle);
        case StyleableTextAlignment::Bottom:
            return setVertical(VerticalAlignment::Bottom);
        // All declared values have a case above, so only a number without an enumerator gets here.
        default:
            WarnAbout(value, text);
    }
}

void StyleableRichTextUi::SetFlag(FontStyles flag, bool isOn) {
    if (isOn) RichTextUiStyleHelper::SetStyle(*text, flag);
    else RichTextUiStyleHelper::RemoveStyle(*text, flag);
}

// Upper and lower case are style flags here and the characters stay as they are, so None undoes
// them. Both flags are written each time, or Lowercase after Uppercase would leave both set.
// Capitalize has no flag in use here: it clears both and rewrites the text.
void StyleableRichTextUi::SetTextTransfrom(StyleableTextTransform value) {
    if (!Knows(value, text)) return;
    SetFlag(FontStyles::UpperCase, value == StyleableTextTransform::Uppercase);
    SetFlag(FontStyles::LowerCase, value == StyleableTextTransform::Lowercase);
    if (value == StyleableTextTransform::Capitalize) Capitalize(*text);
}

// Either

StyleExtentions::BoundText StyleExtentions::GetStyleableText(const SceneObject& transform) {
    // For the whole library: sheets are applied often, and to one text after the other.
    static StyleableText plain;
    // One adapter for each kind, so a plain and a rich text can be bound at the same time, but not
    // two of the same kind.
    static StyleableRichTextUi rich;
    if (auto text = transform.GetComponent<Text>()) {
        plain.SetTextComponent(text);
        // The deleter calls Dispose and doesn't free the static adapter. That also drops the
        // reference, without which the next Bind would throw.
        return BoundText(&plain);
    }
    if (auto text = transform.GetComponent<RichTextUi>()) {
        rich.SetComponent(text);
        return BoundText(&rich);
    }
    // Callers have to check for this before they use the result.
    return nullptr;
}

}
