#pragma once

#include "engine/scene/Component.h"
#include "services/texts/Localizer.h"

namespace merivo {

/// Anything else with a text that can be read and written.
class ITextContent {
    INTERFACE(ITextContent)
    virtual std::string GetContent() const = 0;
    virtual void SetContent(std::string localized) = 0;
};

/// Shows the text of a token in the learner's language, in the text beside it.
class LocalizedUIText final : public Component, public ILocalizable {
    TYPE(LocalizedUIText, Component)
    static void Describe(TypeBuilder<LocalizedUIText>& type);

public:
    const std::string& Token() const { return token; }
    void SetToken(std::string newToken);
    /// The localized text takes the place of {0} in it.
    const std::string& FormatString() const { return formatString; }
    void SetFormatString(std::string value) { formatString = std::move(value); }
    /// Comes first where there is such a text.
    const std::string& MobileToken() const { return mobileToken; }
    void SetMobileToken(std::string value) { mobileToken = std::move(value); }
    /// The text that was authored is the token.
    bool UseTextAsToken() const { return useTextAsToken; }
    void SetUseTextAsToken(bool value) { useTextAsToken = value; }
    bool UpperCaseFirstCharacter() const { return upperCaseFirstCharacter; }
    void SetUpperCaseFirstCharacter(bool value) { upperCaseFirstCharacter = value; }
    bool ToUpper() const { return toUpper; }
    void SetToUpper(bool value) { toUpper = value; }
    bool ToLower() const { return toLower; }
    void SetToLower(bool value) { toLower = value; }
    bool IsDebugEnabled() const { return isDebugEnabled; }
    void SetIsDebugEnabled(bool value) { isDebugEnabled = value; }

    /// What is shown; writing it lasts until the language changes.
    std::string Text() const { return IsLocalizable() ? textContentWrapper->GetContent() : ""; }
    void SetText(std::string value);
    /// Leads to the text beside it: a plain one, else a rich one, else whatever has one. None where there is no text.
    const Ref<ITextContent>& GetTextContentWrapper() const;
    bool IsLocalizable() const { return !!GetTextContentWrapper(); }
    bool IsMobile() const { return true; }

    void Localize() override;
    /// For texts with a place for a value: "{0} points".
    void FormatInjectValue(std::string value);
    /// The token where there is no text for it.
    std::string GetLocalizedFormattedString() const;
    std::optional<std::string> TryGetLocalizedText() const;

protected:
    void Created() override;
    void Started() override;

private:
    class TextContentAdapter;
    /// As it was, with the fault in the log, when the format is broken.
    std::string Format(const std::string& format, const std::string& value, const std::string& otherwise) const;

    std::string token, formatString, mobileToken;
    bool useTextAsToken = false, upperCaseFirstCharacter = false, toUpper = false, toLower = false,
         isDebugEnabled = false;
    mutable Ref<ITextContent> textContentWrapper; ///< who asks may come before the object was ever active
    bool hasNoText = false;                       ///< at the beginning; one that comes later is left alone
};

}
