/*
 * Looks up the function for each declaration of a rule by property name and calls it on the
 * object. Functions have to be added before a rule that needs them is applied, or the property is
 * logged as unknown.
 */
#include "ui/styling/Styler.h"

#include "engine/core/PerRun.h"
#include "engine/log/Console.h"

namespace merivo {

namespace {

struct Entry {
    StylePropertyApplier applier;
    // Used for error messages only. It is a view, so the characters must outlive the table.
    std::string_view function;
};
PerRun<std::map<std::string, Entry, std::less<>>> propertyAppliers;

std::string Describe(std::string_view function) {
    return "void " + std::string(function) + "(StyleTarget target, CssDeclaration declaration)";
}

}

void Styler::Add(std::string propertyName, StylePropertyApplier applier, std::string_view function) {
    auto [known, isNew] = propertyAppliers->try_emplace(propertyName, Entry{applier, function});
    // The first function stays in place. Adding the same one again is silent.
    if (!isNew && known->second.applier != applier)
        Console::Error("'" + propertyName + "' : Multiple handlers defined [" + Describe(known->second.function) +
                       "] and [" + Describe(function) + "]");
}

StylePropertyApplier Styler::Find(std::string_view propertyName) {
    auto known = propertyAppliers->find(propertyName);
    return known == propertyAppliers->end() ? nullptr : known->second.applier;
}

void Styler::ApplyStyleProperty(StyleTarget& target, const CssDeclaration& declaration) {
    // Names are compared exactly, so "Color" doesn't find "color".
    if (auto applier = Find(declaration.name)) {
        if (declaration.term.kind != CssTerm::Kind::None) applier(target, declaration);
    } else Console::Error("Unknown style-property: " + declaration.name);
}

void Styler::ApplyStyle(const Ref<SceneObject>& target, const CssRule& rule) {
    if (!target) return Console::Warning("Trying to apply a style to null target");
    // Shared by all declarations, so the graphic is looked up once at most.
    StyleTarget styled(*target);
    for (auto& declaration : rule.declarations) ApplyStyleProperty(styled, declaration);
}

}
