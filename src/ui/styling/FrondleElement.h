#pragma once

#include "ui/styling/HierarchyElement.h"

namespace merivo {

/// Gives an object an id and classes for style sheets.
class FrondleElement final : public Component, public ICssId, public ICssClass, public ITransform {
    TYPE(FrondleElement, Component)
    static void Describe(TypeBuilder<FrondleElement>& type);

public:
    /// In place of those it has. Nothing is styled anew for that alone.
    static Ref<FrondleElement> AddComponentInitializedWith(const Ref<SceneObject>& object,
                                                           std::vector<std::string> classes, std::string id = {});

    const std::string& Id() const override { return id; }
    const std::vector<std::string>& Class() const override { return classes; }
    SceneObject& Transform() const override { return Host(); }
    void AddToClass(const std::string& className);
    void RemoveFromClass(const std::string& className);
    /// Has the object and all below it styled anew.
    void NotifyChanged();

private:
    std::string id;
    std::vector<std::string> classes;
};

/// Makes a text one of the kinds that typography knows.
class FrondleTextClass final : public Component, public ICssClass, public ITransform {
    TYPE(FrondleTextClass, Component)
    static void Describe(TypeBuilder<FrondleTextClass>& type);

public:
    enum class TextClass { h1, h2, h3, h4, h5, h6, subtitle1, subtitle2, body1, body2, button, caption, overline };
    const std::vector<std::string>& Class() const override;
    SceneObject& Transform() const override { return Host(); }

private:
    TextClass textClass = TextClass::body1;
    mutable std::vector<std::string> names;
};

}
