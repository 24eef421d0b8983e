/*
 * Holds the template of a pool and the inactive object that collects its copies. Copies are made
 * directly under that object, so they start out inactive in the hierarchy.
 */
#include "binding/scene/ObjectPool.h"

#include "binding/scene/IInitializable.h"
#include "engine/log/Console.h"
#include "engine/scene/Scene.h"

namespace merivo {

static constexpr std::string_view prototypePostFix = "-[Proto]";

void PoolContainer::Describe(TypeBuilder<PoolContainer>& type) {
    type.Refers(&PoolContainer::prototype).Refers(&PoolContainer::object);
}

PoolContainer::PoolContainer(Ref<Component> original, std::string_view className) : prototype(std::move(original)) {
    SceneObject& host = prototype->Host();
    name = "ObjectPool-" + std::string(className) + "-" + std::to_string(prototype->InstanceId());
    // A packaged template belongs to others too.
    if (!host.GetScene()) return;
    // A second pool for the same template finds the ending in place: "Coin" becomes "Coin-[Proto]"
    // once.
    if (!host.Name().ends_with(prototypePostFix)) host.SetName(host.Name() + std::string(prototypePostFix));
    // This already creates the container, so the name must be set by now.
    host.SetParent(&Object());
}

SceneObject& PoolContainer::Object() {
    if (!object) {
        if (!prototype) throw InvalidOperationException("The prototype of " + name + " was destroyed.");
        object = SceneObject::Create(name);
        // The container shares the scene of its template, and so is unloaded with it.
        if (auto& scene = prototype->Host().GetScene()) Scenes::MoveTo(scene, *object);
        object->SetActive(false);
    }
    return *object;
}

Ref<Component> PoolContainer::Copy() {
    if (!prototype) throw InvalidOperationException("The prototype of " + name + " was destroyed.");
    return Instantiate(prototype, &Object());
}

void PoolContainer::Initialize(Component& component, bool isExpected) {
    // GetInstance expects an initializable component and gets a warning otherwise; Reset passes
    // false and skips the others silently.
    if (auto* initializable = As<IInitializable>(&component)) initializable->Initialize();
    else if (isExpected) Console::Warning("Instance was not initializable", &component.Host());
}

}
