#pragma once

#include "engine/promises/Promise.h"
#include "ui/styling/CssSource.h"
#include "ui/styling/StyleSheet.h"

namespace merivo {

/// The product's own style sheet, for those who need it before the main scene is styled by it. Its colours are those
/// that documents call by the names of its classes: "primary".
class ThemeSheet {
public:
    static constexpr std::string_view ConsumerId = "A01A6C9A-4385-4146-8372-ED4B5C4EE838";
    static Promise<> HandleThemeReady(const std::string& css);
    /// The packaged one when the product brings none.
    static std::string Text();
    using NamedColors = std::map<std::string, Color, std::less<>>;
    /// What the sheet doesn't say is as in the packaged one. Without a sheet all is. `colors` stand before both.
    static void NameColors(const StyleSheet* sheet, NamedColors colors = {});
};

/// Gives that sheet to the `Frondler` beside it.
class ThemeCssSource final : public CssSource {
    TYPE(ThemeCssSource, CssSource)
protected:
    void Created() override { SetCssString(ThemeSheet::Text()); }
    std::string DocumentName() const override { return "Theme.css"; }
};

}
