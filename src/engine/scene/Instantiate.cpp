/*
 * Copies a tree of scene objects in two passes. CopyTree makes all objects and components and
 * notes which copy belongs to which original; CopyAllFields then fills in the stored fields. The
 * fields have to wait, since one may refer to a component that comes later in the tree. References
 * into the copied tree are turned to the copies, while those that lead out of it stay as they are.
 * Instantiate puts the finished copy below a parent or into the active scene.
 */
#include <unordered_map>

#include "engine/events/AuthoredListeners.h"
#include "engine/scene/Scene.h"

namespace merivo {

struct Cloner {
    // Plain pointers, valid as long as the caller holds the original and the copied tree.
    std::unordered_map<const Shared*, Shared*> copies;
    std::vector<std::pair<const Component*, Component*>> components;

    Ref<SceneObject> CopyTree(const SceneObject& original) {
        auto copy = New<SceneObject>();
        copies[&original] = copy.Get();
        copy->SetName(original.Name());
        copy->document = original.document;
        copy->tag = original.tag;
        copy->layer = original.layer;
        copy->isActive = original.isActive;
        copy->localPosition = original.localPosition;
        copy->localRotation = original.localRotation;
        copy->localScale = original.localScale;
        copy->components.reserve(original.components.size());
        for (auto& component : original.components) {
            // Made from its type alone; apart from isEnabled, its fields keep their initial values
            // until the second pass.
            auto part = As<Component>(component->GetType().Create());
            if (!part) throw InvalidOperationException("A " + component->GetType().Name() + " can't be copied.");
            part->isEnabled = component->isEnabled;
            copies[component.Get()] = part.Get();
            components.emplace_back(component.Get(), part.Get());
            copy->Attach(std::move(part));
        }
        copy->children.reserve(original.children.size());
        for (auto& child : original.children) {
            copy->children.push_back(CopyTree(*child));
            copy->children.back()->parent = copy.Get();
        }
        return copy;
    }

    // A component that refers to a child of the copied object gets the copied child; one that
    // refers to something outside keeps it. Null isn't in the map and stays null.
    Shared* Counterpart(Shared* object) const {
        auto copy = copies.find(object);
        return copy != copies.end() ? copy->second : object;
    }

    // Both pointers must lead to a value of this very type, since after void* nothing checks it
    // any more.
    void CopyFields(const Type& type, void* to, const void* from) const {
        for (auto& field : type.Fields())
            if (field.isStored) CopyValue(field.type(), field.In(to), field.In(from));
    }

    void CopyValue(const Type& type, void* to, const void* from) const {
        // What can't contain a reference is assigned as a whole. A type without an assignment is
        // skipped, and the copy keeps its initial value.
        if (!type.LeadsToObjects()) {
            if (type.Values().assign) type.Values().assign(to, from);
            return;
        }
        switch (type.GetKind()) {
            case Kind::Reference:
                type.Reference().set(to, Counterpart(type.Reference().get(from)));
                break;
            case Kind::Record:
                CopyFields(type, to, from);
                break;
            case Kind::List:
            // An optional goes through the same interface as a list. It is cleared first, because
            // a new component may come with entries of its own. Each element is appended and then
            // filled, so references inside a list of records are turned to the copies too.
            case Kind::Optional: {
                auto& list = type.List();
                list.clear(to);
                size_t count = list.size(from);
                for (size_t i = 0; i < count; i++)
                    CopyValue(type.Argument(0), list.append(to), list.at(const_cast<void*>(from), i));
                break;
            }
            // Keys are taken over as they are; just the values can lead to objects.
            case Kind::Map:
                type.Map().clear(to);
                type.Map().each(const_cast<void*>(from), [&](const std::string& key, void* value) {
                    CopyValue(type.Argument(0), type.Map().insert(to, key), value);
                });
                break;
            case Kind::Holder:
                // A holder that offers no authored listeners stays as it was created.
                if (type.Holder().authored)
                    CopyListeners(*type.Holder().authored(to), *type.Holder().authored(const_cast<void*>(from)));
                break;
            default:
                break;
        }
    }

    // Takes over the whole list, then corrects the two places that can point into the tree: the
    // target and an object given as constant argument. A listener that calls a component of the
    // original tree thus calls its copy.
    void CopyListeners(AuthoredListeners& to, const AuthoredListeners& from) const {
        to = from;
        for (auto& listener : to) {
            listener.target = Counterpart(listener.target.Get());
            if (auto object = listener.constant.Object()) listener.constant = Ref<Shared>(Counterpart(object.Get()));
        }
    }

    void CopyAllFields() const {
        for (auto& [original, copy] : components)
            CopyFields(original->GetType(), static_cast<Shared*>(copy), static_cast<const Shared*>(original));
    }
};

Ref<SceneObject> SceneObject::Copy() const {
    Cloner cloner;
    // This reference owns the new tree while the cloner works on it with plain pointers.
    Ref<SceneObject> copy = cloner.CopyTree(*this);
    cloner.CopyAllFields();
    // Fields of rectangles were written past their setters.
    copy->PlaceChanged();
    return copy;
}

Ref<SceneObject> Instantiate(const Ref<SceneObject>& original, SceneObject* parent) {
    if (!original) throw ArgumentNullException("original", "There is nothing to copy.");
    Ref<SceneObject> copy = original->Copy();
    if (parent) copy->SetParent(parent, Keep::LocalPlacement);
    else copy->Enter(Scenes::Active());
    return copy;
}

}
