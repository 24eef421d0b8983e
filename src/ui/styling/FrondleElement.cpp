/*
 * Gives objects the id and class names that style rules match. A changed class list is reported to
 * the object's HierarchyElement, if it has one, which is how a new styling is asked for.
 */
#include "ui/styling/FrondleElement.h"

namespace merivo {

void FrondleElement::Describe(TypeBuilder<FrondleElement>& type) {
    type.AtMostOnePerObject()
        .Field("id", &FrondleElement::id)
        .Field("class", &FrondleElement::classes)
        .Method("AddToClass", &FrondleElement::AddToClass, {"className"})
        .Method("RemoveFromClass", &FrondleElement::RemoveFromClass, {"className"});
}

Ref<FrondleElement> FrondleElement::AddComponentInitializedWith(const Ref<SceneObject>& object,
                                                                std::vector<std::string> classes, std::string id) {
    auto element = object->GetOrAddComponent<FrondleElement>();
    element->classes = std::move(classes);
    element->id = std::move(id);
    return element;
}

void FrondleElement::AddToClass(const std::string& className) {
    // A class that is already there is neither added twice nor reported.
    if (CssInterfaceExtensions::IsClassMember(this, className)) return;
    classes.push_back(className);
    NotifyChanged();
}

void FrondleElement::RemoveFromClass(const std::string& className) {
    if (std::erase(classes, className) > 0) NotifyChanged();
}

void FrondleElement::NotifyChanged() {
    if (auto element = GetComponent<HierarchyElement>()) element->ReportChanged();
}

void FrondleTextClass::Describe(TypeBuilder<FrondleTextClass>& type) {
    type.Field("textClass", &FrondleTextClass::textClass);
}

const std::vector<std::string>& FrondleTextClass::Class() const {
    // Made anew at each call and kept in a member because the method returns a reference; the next
    // call replaces what it refers to.
    names = {Value(textClass).ToText()};
    return names;
}

}
