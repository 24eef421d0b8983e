#pragma once

#include "engine/ui/Graphic.h"
#include "ui/styling/StyleSheet.h"

namespace merivo {

/// Hears the declarations "hover", "press", "select" and "disable" of its object.
class ICssAnimation {
    INTERFACE(ICssAnimation)
    virtual void Setup(const CssDeclaration& declaration) = 0;
};

/// An object while it is styled.
class StyleTarget {
public:
    explicit StyleTarget(SceneObject& object) : object(object) {}

    SceneObject& Object() const { return object; }
    /// The first one, texts included; or none.
    const Ref<Graphic>& GetGraphic() {
        if (!graphic) graphic = object.GetComponent<Graphic>();
        return *graphic;
    }

private:
    SceneObject& object;
    std::optional<Ref<Graphic>> graphic;
};

using StylePropertyApplier = void (*)(StyleTarget& target, const CssDeclaration& declaration);

/// What the properties of style sheets do. Each room adds its own before the first scene:
/// `Styler::Add<&ApplyBorderRadius>("border-radius")`.
class Styler {
public:
    template <auto applier>
    static void Add(std::string propertyName) {
        Add(std::move(propertyName), applier, names::OfValue<applier>());
    }

    /// None when nobody has added one.
    static StylePropertyApplier Find(std::string_view propertyName);
    static void ApplyStyleProperty(StyleTarget& target, const CssDeclaration& declaration);
    static void ApplyStyle(const Ref<SceneObject>& target, const CssRule& rule);

private:
    static void Add(std::string propertyName, StylePropertyApplier applier, std::string_view function);
};

class StyleAppliers {
public:
    static void Add();
    /// Throws for what is no colour.
    static Color ExtractColorValue(const CssDeclaration& declaration);
};

}
