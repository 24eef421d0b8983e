/*
 * Finds or makes the one instance of a singleton class and keeps its registration in step with its
 * life. A lookup with nothing registered searches the active objects first and copies the template
 * only when that finds none. Instances that come to life by themselves register on creation.
 */
#include "binding/scene/TemplateSingleton.h"

#include "engine/log/Console.h"
#include "engine/resources/Resources.h"
#include "engine/scene/Scene.h"

namespace merivo {

void TemplateSingletonBase::Locate(Registration& instance, const Type& type, std::string_view templateName) {
    for (auto& active : Scenes::FindAllActive<TemplateSingletonBase>())
        if (active->GetType().IsA(type)) {
            instance = active;
            Console::Warning(Log::Class(type, "was located by a search of the scenes."), active);
            return;
        }

    std::string path = "Templates/Singletons/" + std::string(templateName);
    auto original = Resources::Load<SceneObject>(path);
    // Both exceptions leave the registration unset, so the next access tries again.
    if (!original) throw InvalidOperationException("No template found at path: " + path);
    auto object = Instantiate(original);
    object->SetName(type.Name() + " [TemplateSingleton]");
    auto made = As<TemplateSingletonBase>(object->GetComponent(type));
    if (!made) throw InvalidOperationException("The template " + path + " has no " + type.Name() + ".");
    instance = made; // an inactive copy has not registered itself
    Landerbase::Initialize(*made);
}

void TemplateSingletonBase::Created() {
    if (!IsTransient()) Scenes::KeepAcrossScenes(Host());
    auto& registered = Registered();
    if (!registered) registered = this;
    else Console::Error("Another 'T' already exists!", this);
    OnAwake();
}

void TemplateSingletonBase::Destroyed() {
    auto& registered = Registered();
    // Only the registered instance clears the entry. The end of a surplus one must not unregister
    // the first.
    if (registered == this) registered = nullptr;
    BaseClass::Destroyed();
}

}
