#pragma once

#include "engine/math/Matrix.h"
#include "engine/scene/Component.h"

namespace merivo {

class Scene;
class UiRect;

enum class Inactive { Skip, Include };
/// What stays as it was when an object gets another parent.
enum class Keep { WorldPlacement, LocalPlacement };

/// A node of a scene: a name, a place, children and components.
class SceneObject final : public Object {
    TYPE(SceneObject, Object)
    static void Describe(TypeBuilder<SceneObject>& type);

public:
    /// Joins the active scene, or the parent's.
    static Ref<SceneObject> Create(std::string name, SceneObject* parent = nullptr);
    /// For templates and scenes that are being read: no scene, and no hook runs.
    SceneObject() = default;
    ~SceneObject() override;

    /// "Panel/Buttons/Ok", from the root down.
    std::string Path() const;
    /// The scene or template that it was read from; empty for others.
    const std::string& Document() const;
    std::string Whereabouts() const override;

    // Activity
    bool IsActive() const { return isActive; }
    bool IsActiveInHierarchy() const { return isActiveInHierarchy; }
    void SetActive(bool value);

    const std::string& Tag() const { return tag; }
    void SetTag(std::string value) { tag = std::move(value); }
    int Layer() const { return layer; }
    void SetLayer(int value) { layer = value; }

    // Hierarchy
    SceneObject* Parent() const { return parent; }
    SceneObject& Root();
    void SetParent(SceneObject* value, Keep keep = Keep::WorldPlacement);
    const std::vector<Ref<SceneObject>>& Children() const { return children; }
    int SiblingIndex() const;
    void SetSiblingIndex(int index);
    /// It is part of that one, or the same.
    bool IsBelow(const SceneObject& ancestor) const;
    /// A child by its name, or one further down by a path such as "Panel/Title".
    Ref<SceneObject> Find(std::string_view path) const;
    /// None for templates and while a scene is being read.
    const Ref<Scene>& GetScene() const { return scene; }

    // Place
    Vector3 LocalPosition() const;
    void SetLocalPosition(Vector3 value);
    const Quaternion& LocalRotation() const { return localRotation; }
    void SetLocalRotation(const Quaternion& value);
    Vector3 LocalEulerAngles() const { return localRotation.EulerAngles(); }
    void SetLocalEulerAngles(Vector3 value) { SetLocalRotation(Quaternion::Euler(value)); }
    Vector3 LocalScale() const { return localScale; }
    void SetLocalScale(Vector3 value);
    Vector3 Position() const { return WorldMatrix().Position(); }
    void SetPosition(Vector3 value);
    Quaternion Rotation() const;
    void SetRotation(const Quaternion& value);
    Vector3 EulerAngles() const { return Rotation().EulerAngles(); }
    Vector3 Forward() const { return Rotation() * Vector3{0, 0, 1}; }
    const Matrix& WorldMatrix() const;
    /// The point as seen from here; none when a scale with a zero has flattened the space.
    std::optional<Vector3> ToLocal(Vector3 worldPoint) const;
    Vector3 ToWorld(Vector3 localPoint) const { return WorldMatrix().Point(localPoint); }
    /// Whether this place or one above it was ever changed.
    bool HasMoved() const { return hasMoved; }
    /// None unless the object belongs to a user interface.
    UiRect* Rect() const { return rect; }

    // Components
    const std::vector<Ref<Component>>& Components() const { return components; }
    template <class T>
    Ref<T> AddComponent() {
        return As<T>(AddComponent(TypeOf<T>()));
    }
    Ref<Component> AddComponent(const Type& type);
    /// The first one of this class or with this interface.
    template <class T>
    Ref<T> GetComponent() const {
        for (auto& component : components)
            if (T* found = Match<T>(component)) return found;
        return {};
    }
    Ref<Component> GetComponent(const Type& type) const;
    template <class T>
    Ref<T> GetOrAddComponent() {
        auto found = GetComponent<T>();
        return found ? found : AddComponent<T>();
    }
    template <class T>
    std::vector<Ref<T>> GetComponents() const {
        std::vector<Ref<T>> found;
        Collect<T>(found);
        return found;
    }
    /// Depth first, this object first.
    template <class T>
    Ref<T> FindBelow(Inactive inactive = Inactive::Skip) const {
        if (inactive == Inactive::Skip && !isActiveInHierarchy) return {};
        if (auto found = GetComponent<T>()) return found;
        for (auto& child : children)
            if (auto found = child->FindBelow<T>(inactive)) return found;
        return {};
    }
    template <class T>
    std::vector<Ref<T>> FindAllBelow(Inactive inactive = Inactive::Skip) const {
        std::vector<Ref<T>> found;
        CollectBelow<T>(found, inactive);
        return found;
    }
    /// The nearest first, this object included.
    template <class T>
    Ref<T> FindAbove(Inactive inactive = Inactive::Skip) const {
        for (auto* object = this; object; object = object->parent)
            if (inactive == Inactive::Include || object->isActiveInHierarchy)
                if (auto found = object->GetComponent<T>()) return found;
        return {};
    }
    template <class T>
    void CollectBelow(std::vector<Ref<T>>& found, Inactive inactive) const {
        if (inactive == Inactive::Skip && !isActiveInHierarchy) return;
        Collect<T>(found);
        for (auto& child : children) child->CollectBelow<T>(found, inactive);
    }

    /// An equal tree in no scene: a template, whose hooks don't run.
    Ref<SceneObject> Copy() const;

private:
    friend class Component;
    friend class Scene;
    friend class Scenes;
    friend class UiRect;
    friend struct Cloner;
    friend class SceneReader;
    friend Ref<SceneObject> Instantiate(const Ref<SceneObject>&, SceneObject*);

    template <class T>
    static T* Match(const Ref<Component>& component) {
        T* found;
        if constexpr (std::is_final_v<T>) // goes without a search through the bases
            found = &component->GetType() == &TypeOf<T>() ? static_cast<T*>(component.Get()) : nullptr;
        else found = dynamic_cast<T*>(component.Get());
        return found && component->IsAlive() ? found : nullptr;
    }
    template <class T>
    void Collect(std::vector<Ref<T>>& found) const {
        for (auto& component : components)
            if (T* match = Match<T>(component)) found.push_back(match);
    }

    void BeDestroyed() override { DieWithAll(); }
    /// Adds without hooks, for objects that are not yet awake.
    Component& Attach(Ref<Component> component);
    void Remove(Component& component);
    /// Makes the whole tree part of the scene, and wakes what is active in it when the scene itself is awake.
    void Enter(const Ref<Scene>& value);
    /// Several trees that wake as one.
    static void EnterTogether(const std::vector<Ref<SceneObject>>& roots, const Ref<Scene>& value);
    void SetScene(const Ref<Scene>& value);
    void Detach();
    void Awaken();
    bool RunsHooks() const;
    void ActivityChanged();
    void SpreadActivity(bool isParentActive, std::vector<Ref<Component>>& changed, bool all = false);
    void PlaceChanged();
    void CollectAll(std::vector<Ref<SceneObject>>& objects, std::vector<Ref<Component>>& parts);
    void DieWithAll();

    SceneObject* parent = nullptr;
    std::vector<Ref<SceneObject>> children;
    std::vector<Ref<Component>> components;
    Ref<Scene> scene;
    UiRect* rect = nullptr; // one of the components
    std::shared_ptr<const std::string> document;
    std::string tag;
    int layer = 0;
    bool isActive = true, isActiveInHierarchy = false, hadHooks = false;

    Vector3 localPosition;
    Quaternion localRotation;
    Vector3 localScale{1, 1, 1};
    mutable Matrix world;
    mutable bool isWorldStale = true;
    bool hasMoved = false;
};

/// A copy below `parent`, with its local placement kept; its hooks run before the call returns. Templates and living
/// objects are copied alike.
Ref<SceneObject> Instantiate(const Ref<SceneObject>& original, SceneObject* parent = nullptr);
/// The copied object's component that stands for this one.
template <class T>
    requires std::derived_from<T, Component>
Ref<T> Instantiate(const Ref<T>& original, SceneObject* parent = nullptr) {
    auto& components = original->Host().Components();
    size_t index = std::ranges::find(components, original.Get(), &Ref<Component>::Get) - components.begin();
    return As<T>(Instantiate(Ref<SceneObject>(&original->Host()), parent)->Components().at(index));
}

template <class T>
Ref<T> Component::GetComponent() const {
    return host->GetComponent<T>();
}

}
