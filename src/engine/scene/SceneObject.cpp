/*
 * Keeps trees of objects in order: who is below whom, what scene they are in, what is active,
 * where it is in the world and when hooks run. Parents hold their children, which point back with
 * a bare pointer. Activity and world matrices are cached: changes spread downwards, and a matrix
 * is worked out again, from the top, when it is next read. A new parent or the end of a tree goes
 * through fixed steps, because hooks may change the tree while they run; lists are therefore
 * gathered or copied before hooks are called.
 */
#include "engine/scene/SceneObject.h"

#include "engine/scene/Scene.h"
#include "engine/time/Routine.h"
#include "engine/ui/UiRect.h"

namespace merivo {

void SceneObject::Describe(TypeBuilder<SceneObject>& type) {
    type.Refers(&SceneObject::children)
        .Refers(&SceneObject::components)
        .Refers(&SceneObject::scene)
        .Property("active", &SceneObject::IsActive, &SceneObject::SetActive)
        .Property("name", &SceneObject::Name, &SceneObject::SetName)
        .Property("tag", &SceneObject::Tag, &SceneObject::SetTag)
        .Property("layer", &SceneObject::Layer, &SceneObject::SetLayer)
        .Property("position", &SceneObject::LocalPosition, &SceneObject::SetLocalPosition)
        .Property("rotation", &SceneObject::LocalEulerAngles, &SceneObject::SetLocalEulerAngles)
        .Property("scale", &SceneObject::LocalScale, &SceneObject::SetLocalScale)
        .Method("SetActive", &SceneObject::SetActive);
}

Ref<SceneObject> SceneObject::Create(std::string name, SceneObject* parent) {
    auto object = New<SceneObject>();
    object->SetName(std::move(name));
    if (parent) object->SetParent(parent, Keep::LocalPlacement);
    else object->Enter(Scenes::Active());
    return object;
}

std::string SceneObject::Path() const { return parent ? parent->Path() + "/" + Name() : Name(); }

const std::string& SceneObject::Document() const {
    static const std::string none;
    return document ? *document : none;
}

std::string SceneObject::Whereabouts() const { return document ? Path() + ", " + *document : Path(); }

SceneObject::~SceneObject() {
    // Others may still hold a child, whose bare pointer to this object would dangle.
    for (auto& child : children) child->parent = nullptr;
}

// Activity

bool SceneObject::RunsHooks() const { return scene && scene->isAwake; }

void SceneObject::SetActive(bool value) {
    if (isActive == value) return;
    isActive = value;
    ActivityChanged();
}

// Stops where the result stays the same, for then nothing below can change either: an object
// switched off by itself stays off when its parent is switched on. With `all` it visits the whole
// tree and gathers only what is active, since at first waking no component has been activated yet,
// whatever the flags say.
void SceneObject::SpreadActivity(bool isParentActive, std::vector<Ref<Component>>& changed, bool all) {
    bool now = isActive && isParentActive;
    if (now == isActiveInHierarchy && !all) return;
    isActiveInHierarchy = now;
    if (now || !all) changed.insert(changed.end(), components.begin(), components.end());
    for (auto& child : children) child->SpreadActivity(now, changed, all);
}

static void Wake(std::vector<Ref<Component>>& components, void (*activate)(Component&)) {
    auto order = [](auto& component) { return component->GetType().ExecutionOrder(); };
    // Stable, so that components of equal order wake as they were gathered, parents before
    // children.
    if (!std::ranges::is_sorted(components, {}, order)) std::ranges::stable_sort(components, {}, order);
    for (auto& component : components) activate(*component);
}

void SceneObject::ActivityChanged() {
    std::vector<Ref<Component>> changed;
    SpreadActivity(!parent || parent->isActiveInHierarchy, changed);
    if (!RunsHooks()) return;
    if (isActiveInHierarchy) return Wake(changed, [](Component& component) { component.Activate(); });
    Routines::StopInactive();
    for (auto& component : changed)
        if (!component->IsActiveAndEnabled()) component->Deactivate(); // else a hook has brought the object back
}

void SceneObject::Awaken() {
    std::vector<Ref<Component>> active;
    SpreadActivity(!parent || parent->isActiveInHierarchy, active, true);
    if (RunsHooks()) Wake(active, [](Component& component) { component.Activate(); });
}

// Hierarchy

SceneObject& SceneObject::Root() {
    SceneObject* root = this;
    while (root->parent) root = root->parent;
    return *root;
}

bool SceneObject::IsBelow(const SceneObject& ancestor) const {
    for (const SceneObject* object = this; object; object = object->parent)
        if (object == &ancestor) return true;
    return false;
}

void SceneObject::SetScene(const Ref<Scene>& value) {
    scene = value;
    for (auto& child : children) child->SetScene(value);
}

// The tree must have left its former parent or roots before, as this only adds. One that already
// ran hooks is moved without waking a second time.
void SceneObject::Enter(const Ref<Scene>& value) {
    bool ranHooks = RunsHooks();
    SetScene(value);
    if (value && !parent) value->roots.push_back(this);
    if (!ranHooks) Awaken();
}

void SceneObject::EnterTogether(const std::vector<Ref<SceneObject>>& roots, const Ref<Scene>& value) {
    // All trees are in the scene before the first hook runs, so hooks can find each other's
    // objects, and the execution order holds across the trees.
    std::vector<Ref<Component>> active;
    for (auto& root : roots) {
        root->SetScene(value);
        value->roots.push_back(root);
        root->SpreadActivity(true, active, true);
    }
    Wake(active, [](Component& component) { component.Activate(); });
}

void SceneObject::Detach() {
    // This can let go of the last reference to the object, so callers hold one of their own.
    if (parent) std::erase(parent->children, this);
    else if (scene) std::erase(scene->roots, this);
    parent = nullptr;
}

void SceneObject::SetParent(SceneObject* value, Keep keep) {
    // A root without a scene passes even with no parent given: a template's tree enters the active
    // scene that way.
    if (value == parent && (value || scene)) return;
    if (!IsAlive()) return; // hooks of its end can't save it
    if (value && value->IsBelow(*this)) throw ArgumentException("An object can't be moved below itself.", "parent");
    if (value && !value->IsAlive()) throw ArgumentException("The parent was destroyed.", "parent");

    Ref<SceneObject> self = this, before = parent;
    // Both depend on the parent, so they are taken before it changes.
    Matrix placement = WorldMatrix();
    Quaternion rotation = Rotation();
    Detach();
    parent = value;
    if (value) value->children.push_back(this);
    PlaceChanged();
    if (keep == Keep::WorldPlacement) {
        SetPosition(placement.Position());
        SetRotation(rotation);
        // The rows of a matrix are its axes, and their lengths the scale in the world: 6 under a
        // parent with 2 becomes 3. Lengths have no sign, so that comes from the old local scale.
        // Under a flattened axis the wanted scale is kept, not divided by nearly nothing.
        auto length = [](const float* axis) { return Vector3(axis[0], axis[1], axis[2]).Length(); };
        auto divided = [](float wanted, float above) { return above > 1e-6f ? wanted / above : wanted; };
        const Matrix above = value ? value->WorldMatrix() : Matrix();
        Vector3 sign{localScale.x < 0 ? -1.0f : 1.0f, localScale.y < 0 ? -1.0f : 1.0f, localScale.z < 0 ? -1.0f : 1.0f};
        SetLocalScale(sign * Vector3(divided(length(placement.m[0]), length(above.m[0])),
                                     divided(length(placement.m[1]), length(above.m[1])),
                                     divided(length(placement.m[2]), length(above.m[2]))));
    }

    // The parent's scene counts; a root stays in its own, or joins the active one. A root enters
    // even when the scene is the same, since only Enter puts it on the list of roots.
    Ref<Scene> next = value ? value->scene : scene ? scene : Scenes::Active();
    if (next != scene || !value) Enter(next);
    ActivityChanged();

    std::vector<Ref<Component>> below;
    CollectBelow<Component>(below, Inactive::Include);
    for (auto& component : below) component->Guarded([&] { component->ParentChanged(); });
    for (auto* list : {before.Get(), value})
        if (list)
            for (auto& component : std::vector(list->components))
                component->Guarded([&] { component->ChildrenChanged(); });
}

static int IndexIn(const std::vector<Ref<SceneObject>>& list, const SceneObject* object) {
    return static_cast<int>(std::ranges::find(list, object, &Ref<SceneObject>::Get) - list.begin());
}

int SceneObject::SiblingIndex() const {
    return parent ? IndexIn(parent->children, this) : scene ? IndexIn(scene->roots, this) : 0;
}

void SceneObject::SetSiblingIndex(int index) {
    if (!parent && !scene) return;
    auto& list = parent ? parent->children : scene->roots;
    // Beyond the ends means the first or last place. Rotating moves only the stretch between: in A
    // B C D, B sent from 1 to 3 gives A C D B, and D sent from 3 to 1 gives A D B C.
    int now = IndexIn(list, this), then = std::clamp(index, 0, static_cast<int>(list.size()) - 1);
    if (now < then) std::rotate(list.begin() + now, list.begin() + now + 1, list.begin() + then + 1);
    else std::rotate(list.begin() + then, list.begin() + now, list.begin() + now + 1);
    if (parent && now != then)
        for (auto& component : std::vector(parent->components))
            component->Guarded([&] { component->ChildrenChanged(); });
}

Ref<SceneObject> SceneObject::Find(std::string_view path) const {
    // Siblings can share a name: when the first "Panel" has no "Title" below it, "Panel/Title" is
    // looked for in the next one.
    std::string_view name = path.substr(0, path.find('/'));
    for (auto& child : children)
        if (child->Name() == name) {
            if (name.size() == path.size()) return child;
            if (auto found = child->Find(path.substr(name.size() + 1))) return found;
        }
    return {};
}

// Place

void SceneObject::PlaceChanged() {
    // Reading a matrix refreshes those above it first, so a stale object has no fresh one below. A
    // new object is stale but hasn't moved, and so still passes the mark on.
    if (isWorldStale && hasMoved && (!rect || rect->isStale)) return; // then all below are as well
    isWorldStale = hasMoved = true;
    if (rect) rect->MarkStale();
    for (auto& child : children) child->PlaceChanged();
}

Vector3 SceneObject::LocalPosition() const { return rect ? rect->LocalPosition() : localPosition; }

void SceneObject::SetLocalPosition(Vector3 value) {
    // The rectangle keeps the position while there is one; the field here waits until Remove
    // writes it back.
    if (rect) return rect->SetLocalPosition(value);
    localPosition = value;
    PlaceChanged();
}

void SceneObject::SetLocalRotation(const Quaternion& value) {
    localRotation = value;
    PlaceChanged();
}

void SceneObject::SetLocalScale(Vector3 value) {
    localScale = value;
    PlaceChanged();
}

const Matrix& SceneObject::WorldMatrix() const {
    if (isWorldStale) {
        world = Matrix::Placing(LocalPosition(), localRotation, localScale);
        if (parent) world = parent->WorldMatrix() * world;
        isWorldStale = false;
    }
    return world;
}

std::optional<Vector3> SceneObject::ToLocal(Vector3 worldPoint) const {
    auto inverse = WorldMatrix().Inverse();
    return inverse ? std::optional(inverse->Point(worldPoint)) : std::nullopt;
}

void SceneObject::SetPosition(Vector3 value) {
    if (!parent) return SetLocalPosition(value);
    // A flat parent hides one direction; along the others the object still goes where it should.
    const Matrix& above = parent->WorldMatrix();
    if (auto inverse = above.Inverse()) return SetLocalPosition(inverse->Point(value));
    // A row with no length is replaced by the direction that axis would have. Under an unrotated
    // parent at the origin with scale (1, 0, 1), the second row becomes (0, 1, 0), and (2, 5, 3)
    // is stored as it is. When the matrix still has no inverse, the object stays where it was.
    Matrix thick = above;
    for (int axis = 0; axis < 3; axis++)
        if (Vector3(thick.m[axis][0], thick.m[axis][1], thick.m[axis][2]).Length() < 1e-6f) {
            Vector3 direction = parent->Rotation() * Vector3(axis == 0, axis == 1, axis == 2);
            for (int i = 0; i < 3; i++) thick.m[axis][i] = i == 0 ? direction.x : i == 1 ? direction.y : direction.z;
        }
    if (auto inverse = thick.Inverse()) SetLocalPosition(inverse->Point(value));
}

Quaternion SceneObject::Rotation() const { return parent ? parent->Rotation() * localRotation : localRotation; }

void SceneObject::SetRotation(const Quaternion& value) {
    SetLocalRotation(parent ? parent->Rotation().Inverse() * value : value);
}

// Components

Ref<Component> SceneObject::GetComponent(const Type& type) const {
    for (auto& component : components)
        if (component->IsAlive() && component->GetType().IsA(type)) return component;
    return {};
}

Component& SceneObject::Attach(Ref<Component> component) {
    component->host = this;
    if (auto* isRect = Match<UiRect>(component)) {
        // The position set so far is handed over, because from here on the rectangle answers for
        // it.
        isRect->StartFrom(localPosition);
        rect = isRect;
        PlaceChanged();
    }
    components.push_back(std::move(component));
    return *components.back();
}

Ref<Component> SceneObject::AddComponent(const Type& type) {
    if (!IsAlive()) throw InvalidOperationException("A " + type.Name() + " can't be added to a destroyed object.");
    if (type.IsSingle())
        if (auto existing = GetComponent(type))
            throw InvalidOperationException(ToText() + " has a " + type.Name() + " already.");
    for (auto& needed : type.Needs())
        if (!GetComponent(needed())) AddComponent(needed());

    auto component = As<Component>(type.Create());
    if (!component) throw ArgumentException(type.Name() + " is not a component.", "type");
    Attach(component);
    if (RunsHooks() && isActiveInHierarchy) component->Activate();
    return component;
}

void SceneObject::Remove(Component& component) {
    // The object may hold the last reference, and the component is still used until it is off the
    // list.
    Ref<Component> self = &component;
    component.Deactivate();
    if (std::exchange(component.wasCreated, false)) component.Guarded([&] { component.Destroyed(); });
    component.Die();
    if (rect == &component) {
        // Still asks the rectangle, so it has to come before the pointer is cleared.
        localPosition = LocalPosition();
        rect = nullptr;
    }
    std::erase(components, self);
}

// The end

void SceneObject::CollectAll(std::vector<Ref<SceneObject>>& objects, std::vector<Ref<Component>>& parts) {
    objects.push_back(this);
    parts.insert(parts.end(), components.begin(), components.end());
    for (auto& child : children) child->CollectAll(objects, parts);
}

void SceneObject::DieWithAll() {
    std::vector<Ref<SceneObject>> objects;
    std::vector<Ref<Component>> parts;
    CollectAll(objects, parts);
    for (auto& part : parts) part->Deactivate();

    // Once more: the hooks may have added something.
    objects.clear(), parts.clear();
    CollectAll(objects, parts);
    Ref<SceneObject> above = parent;
    for (auto& object : objects) { // their place stays readable
        // Rectangles and parents are gone afterwards; the position is copied and the world matrix
        // cached while they are there.
        object->localPosition = object->LocalPosition();
        object->WorldMatrix();
    }
    Detach();
    // Objects die first, so that what their components still announce no longer reaches the tree.
    for (auto& object : objects) object->Die();
    // Deactivated again for what the hooks of the first round added or woke.
    for (auto& part : parts) {
        part->Deactivate();
        if (std::exchange(part->wasCreated, false)) part->Guarded([&] { part->Destroyed(); });
        part->Die();
    }
    // Last, so that the hooks before still find parents and rectangles within the tree.
    for (auto& object : objects) {
        object->rect = nullptr;
        object->parent = nullptr;
    }
    if (above && above->IsAlive())
        for (auto& component : std::vector(above->components))
            component->Guarded([&] { component->ChildrenChanged(); });
}

}
