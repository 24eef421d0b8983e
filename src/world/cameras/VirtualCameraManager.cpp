/*
 * Keeps a list of the scenes' virtual cameras and hands it to the "Default" context. On waking,
 * the list is filled by a search or from defaultCameras and then put into that context. A later
 * search changes the list alone, until AddManagedCamerasToDefaultContext is called again. Lookups
 * by name read the list, while activation goes straight to the context. References to destroyed
 * cameras leave the list when a scene is unloaded or a lookup meets one.
 */
#include "world/cameras/VirtualCameraManager.h"

#include "engine/cameras/CameraBrain.h"
#include "engine/log/Console.h"
#include "world/cameras/VirtualCameraContext.h"

namespace merivo {

void VirtualCameraManager::Describe(TypeBuilder<VirtualCameraManager>& type) {
    type.Field("defaultCameras", &VirtualCameraManager::defaultCameras)
        .Field("autoFindVirtualCameras", &VirtualCameraManager::autoFindVirtualCameras)
        .Field("findsInactiveVirtualCameras", &VirtualCameraManager::findsInactiveVirtualCameras)
        .Refers(&VirtualCameraManager::managedCameras);
}

void VirtualCameraManager::OnAwake() {
    if (autoFindVirtualCameras) ManageAllVirtualCameras();
    else managedCameras = defaultCameras;
    AddManagedCamerasToDefaultContext(true);
    Scenes::SceneUnloaded().AddListener(Bind(this, [this] { Prune(" when scene unloaded."); }));
}

// A Ref to a destroyed camera differs from nullptr but tests false, so both kinds are taken out.
// The sum is the same whichever of the two runs first.
void VirtualCameraManager::Prune(const std::string& when) {
    if (size_t count =
            std::erase(managedCameras, nullptr) + std::erase_if(managedCameras, [](auto& camera) { return !camera; }))
        Console::Log("Pruned " + std::to_string(count) + " references to destroyed VirtualCameras" + when, this);
}

Ref<VirtualCamera> VirtualCameraManager::TryGetCamera(const std::string& cameraName) {
    auto self = Self();
    for (auto& camera : self->managedCameras) {
        if (camera == nullptr || camera->Name() != cameraName) continue;
        if (camera) return camera;
        Console::Warning("Found camera with name " + cameraName + ", but it has been destroyed", self);
        // This shrinks the vector that the loop is walking, so the function has to return right
        // after it.
        self->Prune("");
        return {};
    }
    return {};
}

Ref<VirtualCamera> VirtualCameraManager::GetCamera(const std::string& cameraName) {
    auto camera = TryGetCamera(cameraName);
    if (!camera) throw ArgumentException("No managed camera with name " + cameraName, "cameraName");
    return camera;
}

void VirtualCameraManager::ActivateCamera(const std::string& cameraName) {
    VirtualCameraContext::Default()->SetActiveCamera(cameraName);
}

Ref<VirtualCamera> VirtualCameraManager::GetCurrentActiveVirtualCamera() {
    auto& brains = CameraBrain::Active();
    if (brains.empty()) return {};
    // Both warnings only report; the first brain is used all the same.
    if (brains.size() > 1) Console::Warning(std::to_string(brains.size()) + " CameraBrains are active");
    if (brains.front()->Host().Tag() != "MainCamera")
        Console::Warning(
            "VirtualCameraManager: Active brain resolved to a SceneObject that is not tagged 'MainCamera'");
    return brains.front()->Live();
}

void VirtualCameraManager::AddManagedCamerasToDefaultContext(bool clearContext) {
    auto& standard = VirtualCameraContext::Default();
    // While another context is shown, all of them are off, and only this one knows which are to come back.
    std::vector<std::pair<Ref<VirtualCamera>, std::optional<bool>>> cameras;
    // Read before ClearCameras() wipes the records. With another context on top, a camera that
    // Default has as on is added with true, though it is off in the scene. One that Default does
    // not hold gets nullopt and is recorded as it is now.
    for (auto& camera : ManagedCameras())
        if (camera)
            cameras.emplace_back(camera, !standard->IsActive() && standard->Contains(camera)
                                             ? std::optional(standard->IsCameraActive(camera))
                                             : std::nullopt);
    if (clearContext) standard->ClearCameras();
    for (auto& [camera, isOn] : cameras) standard->AddCamera(camera, isOn);
}

void VirtualCameraManager::ManageAllVirtualCameras() {
    auto self = Self();
    self->managedCameras =
        Scenes::FindAllActive<VirtualCamera>(self->findsInactiveVirtualCameras ? Inactive::Include : Inactive::Skip);
}

}
