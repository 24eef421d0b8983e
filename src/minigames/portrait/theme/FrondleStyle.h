#pragma once

#include "engine/promises/Promise.h"
#include "ui/styling/CssSource.h"

namespace merivo {

class Frondler;
class StyleTarget;
struct CssDeclaration;

namespace portrait {

/// The downloaded sheet for quizzes.
class FrondleStyle final : public CssSource {
    TYPE(FrondleStyle, CssSource)
    static void Describe(TypeBuilder<FrondleStyle>& type);

public:
    static constexpr std::string_view ConsumerId = "B7AB152E-F958-48C4-AFE1-FC7205F9DD2E";
    static Promise<> HandleCSSReady(const std::string& cssData);

protected:
    void Created() override;

private:
    bool usesTheme = false; ///< where the product has no sheet for quizzes
};

/// Paints the graphic beside it, but for texts, in the background colour of a class.
class FrondleBackgroundColorApplier final : public Component {
    TYPE(FrondleBackgroundColorApplier, Component)
    static void Describe(TypeBuilder<FrondleBackgroundColorApplier>& type);

public:
    void ApplyColor();

protected:
    void Started() override { ApplyColor(); }

private:
    Ref<Frondler> frondler;
    std::string className;
};

/// What style sheets can say because of quizzes.
class DependantStyleAppliers {
public:
    static void ApplyBorderRadius(StyleTarget& target, const CssDeclaration& styleProperty);
};

}

}
