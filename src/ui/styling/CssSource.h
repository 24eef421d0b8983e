#pragma once

#include "engine/events/Event.h"
#include "engine/scene/SceneObject.h"

namespace merivo {

/// Where the `Frondler` beside it gets its sheet from.
class ICssSource {
    INTERFACE(ICssSource)
    using Listener = Action<Ref<ICssSource>, std::string>;
    /// Hears each new text, and at once the one that is there.
    virtual void AddCssChangedListener(Listener listener) = 0;
    virtual void RemoveCssChangedListener(const Listener& listener) = 0;
    /// Logs an error with its place, each once.
    virtual void Report(const std::string& problem, int line) const = 0;
};

/// One that holds its text.
class CssSource : public Component, public ICssSource {
    TYPE(CssSource, Component)
    static void Describe(TypeBuilder<CssSource>& type);

public:
    void AddCssChangedListener(Listener listener) override;
    void RemoveCssChangedListener(const Listener& listener) override { cssChanged.RemoveListener(listener); }
    void RemoveAllListeners() { cssChanged.RemoveAllListeners(); }
    void InvokeCssChanged() { cssChanged.Invoke(this, CssString()); }

    virtual std::string CssString() const { return cssString.value_or(""); }
    virtual void SetCssString(std::string value);
    /// "Theme.css, line 12"
    virtual std::string PlaceOf(int line) const { return DocumentName() + ", line " + std::to_string(line); }
    void Report(const std::string& problem, int line) const override;

protected:
    virtual std::string DocumentName() const { return ToText(); }
    void Destroyed() override { RemoveAllListeners(); }

private:
    Event<Ref<ICssSource>, std::string> cssChanged;
    std::optional<std::string> cssString;
};

/// A text that stands in a document, or is set by code.
class StringCssSource final : public CssSource {
    TYPE(StringCssSource, CssSource)
    static void Describe(TypeBuilder<StringCssSource>& type);

public:
    std::string CssString() const override { return text; }
    void SetCssString(std::string value) override {
        text = value;
        CssSource::SetCssString(std::move(value));
    }
    void SetCSS(std::string newCss) { SetCssString(std::move(newCss)); }
    /// Where the next text comes from.
    void SetDocumentName(std::string value) { documentName = std::move(value); }

protected:
    std::string DocumentName() const override { return documentName.empty() ? ToText() : documentName; }
    void Created() override {
        if (!text.empty()) SetCssString(text);
    }

private:
    std::string text, documentName;
};

/// One of the files that came with the app. It is empty when it can't be read.
class PackagedFileCssSource final : public CssSource {
    TYPE(PackagedFileCssSource, CssSource)
    static void Describe(TypeBuilder<PackagedFileCssSource>& type);

public:
    void SetPackagedFileName(std::string value);
    /// None for one that would lie elsewhere.
    std::optional<std::string> PackagedFilePath() const;
    void LoadCss();

protected:
    std::string DocumentName() const override { return packagedFileName; }
    void Enabled() override { LoadCss(); }

private:
    std::string packagedFileName;
};

/// The texts of several others, one after another.
class CssSources final : public CssSource {
    TYPE(CssSources, CssSource)
    static void Describe(TypeBuilder<CssSources>& type);

public:
    void AddSource(const Ref<CssSource>& source);
    void UpdateCssString();
    std::string PlaceOf(int line) const override;

protected:
    void Enabled() override;
    void Disabled() override;

private:
    std::vector<Ref<CssSource>> sources;
};

}
