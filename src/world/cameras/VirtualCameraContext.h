#pragma once

#include "engine/cameras/VirtualCamera.h"
#include "engine/scene/Scene.h"

namespace merivo {

/// A named set of virtual cameras, each recorded as on or off. The contexts that are in use stand on a stack by their
/// priority, and only the cameras of the one on top are switched as they are recorded. "Default" lies at the bottom,
/// with every camera of the loaded scenes.
///
///     auto context = VirtualCameraContext::Create("Dialogue", 20, {camera});
///     context->PushSelf();
class VirtualCameraContext final : public Object {
    TYPE(VirtualCameraContext, Object)
    static void Describe(TypeBuilder<VirtualCameraContext>& type);

public:
    static constexpr std::string_view DefaultName = "Default";
    static constexpr int DefaultPriority = -1;
    using Cameras = std::vector<Ref<VirtualCamera>>;

    /// Not on the stack yet. It ends with the scene that is active now.
    static Ref<VirtualCameraContext> Create(const std::string& name, int priority, const Cameras& cameras = {});
    /// Whatever the case; none when there is no such.
    static Ref<VirtualCameraContext> TryGet(std::string_view name);
    static Ref<VirtualCameraContext> Get(const std::string& name);
    static bool Exists(std::string_view name) { return TryGet(name) != nullptr; }
    static const Ref<VirtualCameraContext>& Default();
    /// The one on top.
    static Ref<VirtualCameraContext> Current();
    /// The highest priority first.
    static std::vector<Ref<VirtualCameraContext>> All();

    // The stack. Among equals the one that came earlier stays above.
    static void Push(const Ref<VirtualCameraContext>& context);
    static bool TryPush(const Ref<VirtualCameraContext>& context);
    static void Push(const std::string& name);
    static bool TryPush(const std::string& name);
    /// Takes the one on top away, unless it is the last one.
    static Ref<VirtualCameraContext> Pop();
    static void ClearStack();
    static std::vector<Ref<VirtualCameraContext>> PopAllAbove(const Ref<VirtualCameraContext>& context);
    static bool Remove(const Ref<VirtualCameraContext>& context);
    static bool Remove(const std::string& name);
    static bool TryPushToTop(const std::string& name);
    static void PushToTop(const std::string& name);
    static void Destroy(const std::string& name);
    static void Destroy(const char* name) { Destroy(std::string(name)); } // it would count as a bool
    static void LogStackState();

    void PushSelf() { Push(Ref(this)); }
    void PopSelf() { Remove(Ref(this)); }
    /// Raises its priority above the current one's, unless the two are equal.
    void PushToTop();
    void Activate();
    void Deactivate();
    void Destroy(bool deactivate);

    int Priority() const { return priority; }
    void SetPriority(int value);
    int OriginalPriority() const { return originalPriority; }
    void ResetPriority() { SetPriority(originalPriority); }
    bool IsDestroyed() const { return isDestroyed; }
    bool IsActive() const { return isActive; }
    bool IsOnStack() const;
    bool IsDefaultContext() const { return Default() == this; }
    bool HasActiveCameras() const;

    // Its cameras
    Cameras VirtualCameras() const;
    bool Contains(const Ref<VirtualCamera>& camera) const { return Find(camera) != nullptr; }
    bool IsCameraActive(const Ref<VirtualCamera>& camera) const;
    /// Recorded as it is now, or as it is told.
    void AddCamera(const Ref<VirtualCamera>& virtualCamera, std::optional<bool> enabled = {});
    void AddCameras(const Cameras& virtualCameras, std::optional<bool> enabled = {});
    void RemoveCamera(const Ref<VirtualCamera>& camera, std::optional<bool> enabled = {});
    void RemoveCameras(const Cameras& virtualCameras, std::optional<bool> enabled = {});
    /// Without touching any of them.
    void ClearCameras() { states.clear(); }
    /// All others are off then.
    void SetActiveCameras(const Cameras& virtualCamerasToShow);
    void SetActiveCameras(const std::vector<std::string>& names);
    void SetActiveCamera(const Ref<VirtualCamera>& virtualCamera);
    void SetActiveCamera(const std::string& cameraName);

    Ref<VirtualCameraContext> Clone(const std::string& cloneName) const;
    /// "Dialogue (20) [DialogueVCam ~ (●)]"
    std::string ToText() const override;
    std::string ToStringSimple() const;

    VirtualCameraContext(std::string name, int priority);

private:
    struct CameraState {
        Ref<VirtualCamera> camera;
        bool isOn;
        static void Describe(TypeBuilder<CameraState>& type);
    };
    CameraState* Find(const Ref<VirtualCamera>& camera) const;
    void Prune();
    void Record(const std::function<bool(const CameraState&)>& isOn);
    static void AddScene(const Ref<Scene>& scene);
    static void SceneUnloaded(const Ref<Scene>& scene);

    int priority, originalPriority;
    std::vector<CameraState> states;
    Ref<Scene> creationScene;
    bool isDestroyed = false, isActive = false;
};

/// Makes a context of the cameras below its object.
class VirtualCameraContextBehavior final : public Component {
    TYPE(VirtualCameraContextBehavior, Component)
    static void Describe(TypeBuilder<VirtualCameraContextBehavior>& type);

public:
    const Ref<VirtualCameraContext>& Context() const { return context; }
    void ActivateContext() { context->Activate(); }
    void DeactivateContext() { context->Deactivate(); }
    void PushToTop() { context->PushToTop(); }
    void PushSelf() { context->PushSelf(); }
    void PopSelf() { context->PopSelf(); }
    void ResetPriority() { context->ResetPriority(); }
    void SetPriority(int value) { context->SetPriority(value); }

protected:
    void Created() override;

private:
    std::string contextName;
    int initialPriority = 0;
    Ref<VirtualCameraContext> context;
};

}
