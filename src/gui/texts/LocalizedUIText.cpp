/*
 * Looks up the text of a token and writes it into the text component beside it, through
 * ITextContent so that all kinds of text are treated alike. Localize takes the string through
 * lookup, format and letter case before SetText shows it. The mobile token is tried first, then
 * the ordinary one, and if both fail the token itself is shown. The content wrapper is looked for
 * on first use and kept, and methods reach it by way of IsLocalizable.
 */
#include "gui/texts/LocalizedUIText.h"

#include "engine/ui/RichTextUi.h"
#include "engine/ui/Text.h"
#include "foundation/extensions/CompositeFormat.h"
#include "foundation/extensions/Strings.h"
#include "foundation/logging/Log.h"
#include "services/texts/Texts.h"

namespace merivo {

// Makes a graphic usable as ITextContent. Without a graphic it reads as empty and ignores what is
// written.
class LocalizedUIText::TextContentAdapter final : public Shared, public ITextContent {
    TYPE(TextContentAdapter, Shared)
    static void Describe(TypeBuilder<TextContentAdapter>& type) {
        type.Implements<ITextContent>().Refers(&TextContentAdapter::text);
    }

public:
    explicit TextContentAdapter(Ref<TextGraphic> text) : text(std::move(text)) {}
    std::string GetContent() const override { return text ? text->GetText() : ""; }
    void SetContent(std::string localized) override {
        if (text) text->SetText(std::move(localized));
    }

private:
    Ref<TextGraphic> text;
};

void LocalizedUIText::Describe(TypeBuilder<LocalizedUIText>& type) {
    type.Field("token", &LocalizedUIText::token)
        .Field("formatString", &LocalizedUIText::formatString)
        .Field("mobileToken", &LocalizedUIText::mobileToken)
        .Field("useTextAsToken", &LocalizedUIText::useTextAsToken)
        .Field("upperCaseFirstCharacter", &LocalizedUIText::upperCaseFirstCharacter)
        .Field("toUpper", &LocalizedUIText::toUpper)
        .Field("toLower", &LocalizedUIText::toLower)
        .Field("isDebugEnabled", &LocalizedUIText::isDebugEnabled)
        .Refers(&LocalizedUIText::textContentWrapper)
        .Method("SetToken", &LocalizedUIText::SetToken, {"newToken"})
        .Method("FormatInjectValue", &LocalizedUIText::FormatInjectValue, {"value"});
}

const Ref<ITextContent>& LocalizedUIText::GetTextContentWrapper() const {
    // A failed search is repeated at the next call until Created has set hasNoText; from then on
    // the answer stays empty.
    if (textContentWrapper || hasNoText) return textContentWrapper;
    Ref<TextGraphic> graphic = GetComponent<merivo::Text>();
    if (!graphic) graphic = GetComponent<RichTextUi>();
    if (graphic) textContentWrapper = New<TextContentAdapter>(graphic);
    else textContentWrapper = GetComponent<ITextContent>();
    return textContentWrapper;
}

void LocalizedUIText::Created() {
    // The check itself runs the search and fills the wrapper.
    if (IsLocalizable()) return;
    hasNoText = true;
    Console::Error("No valid text-content components found!");
}

void LocalizedUIText::Started() {
    // Has to happen before registering, because Localize overwrites the authored text that serves
    // as the token.
    if (useTextAsToken && IsLocalizable()) token = Text();
    // Before the texts are loaded a lookup would miss, log an error and show the bare token.
    Texts::Loaded().Then(this, [this] { Localizer::Register(*this); });
}

void LocalizedUIText::SetText(std::string value) {
    // More than a guard: the call fills textContentWrapper, which is dereferenced right after it.
    if (IsLocalizable()) textContentWrapper->SetContent(std::move(value));
}

void LocalizedUIText::SetToken(std::string newToken) {
    token = std::move(newToken);
    // Shows the new token at once, unlike the setters for the format and the mobile token, which
    // take effect at the next Localize.
    Localize();
}

void LocalizedUIText::Localize() {
    if (!IsLocalizable()) return;
    if (isDebugEnabled) Console::Log(Log::Method(this, "Localize").Message("token:" + token));
    std::string localized = GetLocalizedFormattedString();
    // Upper case wins when both are set. The namespace is needed because the members of the same
    // name hide the free functions.
    if (toUpper) localized = merivo::ToUpper(localized);
    else if (toLower) localized = merivo::ToLower(localized);
    // Comes after the change of case, so that together with toLower "HELLO World" becomes "Hello
    // world".
    if (upperCaseFirstCharacter && !localized.empty()) localized = FirstCharToUpper(localized);
    SetText(std::move(localized));
}

std::string LocalizedUIText::Format(const std::string& format, const std::string& value,
                                    const std::string& otherwise) const {
    try {
        return CompositeFormat(format, {value});
    } catch (const FormatException&) {
        Console::Exception(std::current_exception(), &SharedPart());
        return otherwise;
    }
}

std::string LocalizedUIText::GetLocalizedFormattedString() const {
    auto localized = TryGetLocalizedText();
    // A token that stands in for a missing text is not put into the format. Otherwise "{0}:" turns
    // "Score" into "Score:".
    if (!localized) return token;
    return formatString.empty() ? *localized : Format(formatString, *localized, *localized);
}

std::optional<std::string> LocalizedUIText::TryGetLocalizedText() const {
    if (!mobileToken.empty()) {
        if (isDebugEnabled) Console::Log("Getting localized text for (mobiletoken): " + mobileToken);
        // A miss here is not reported as long as the ordinary token has a text; the error below is
        // for when neither is found.
        if (auto found = Texts::TryGet(mobileToken)) return found;
    }
    if (isDebugEnabled) Console::Log("Getting localized text for " + token);
    if (auto found = Texts::TryGet(token)) return found;
    Console::Error(mobileToken.empty() ? "Missing token: '" + token + "'"
                                       : "Missing tokens: '" + token + "' and '" + mobileToken + "'",
                   &SharedPart());
    return {};
}

void LocalizedUIText::FormatInjectValue(std::string value) {
    // Brings the placeholder back, which an earlier call has replaced: after 5, a call with 7
    // turns "{0} points" into "7 points". The value isn't kept, so a later Localize shows the
    // placeholder again. It also goes in after the change of case and keeps its own.
    Localize();
    const std::string shown = Text();
    if (shown.find('{') != std::string::npos && shown.find('}') != std::string::npos)
        SetText(Format(shown, value, shown));
}

}
