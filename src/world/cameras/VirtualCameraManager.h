#pragma once

#include "binding/scene/Highlander.h"
#include "engine/cameras/VirtualCamera.h"

namespace merivo {

/// Knows the virtual cameras of the scenes by name, and the one that is shown.
class VirtualCameraManager final : public Lowlander<VirtualCameraManager> {
    TYPE(VirtualCameraManager, Lowlander<VirtualCameraManager>)
    static void Describe(TypeBuilder<VirtualCameraManager>& type);

public:
    static const std::vector<Ref<VirtualCamera>>& ManagedCameras() { return Self()->managedCameras; }
    static Ref<VirtualCamera> TryGetCamera(const std::string& cameraName);
    static Ref<VirtualCamera> GetCamera(const std::string& cameraName);
    /// Makes it the only one that the "Default" context shows.
    static void ActivateCamera(const std::string& cameraName);
    /// None while nothing is shown.
    static Ref<VirtualCamera> GetCurrentActiveVirtualCamera();
    static void AddManagedCamerasToDefaultContext(bool clearContext);
    static void ManageAllVirtualCameras();

protected:
    void OnAwake() override;

private:
    void Prune(const std::string& when);

    std::vector<Ref<VirtualCamera>> defaultCameras; ///< unless they are searched for
    bool autoFindVirtualCameras = true, findsInactiveVirtualCameras = true;
    std::vector<Ref<VirtualCamera>> managedCameras;
};

}
