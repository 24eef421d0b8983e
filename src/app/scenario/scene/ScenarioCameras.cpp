/*
 * Finds virtual cameras by name, makes them the active one of their context, and lets flows wait
 * until the blend is over. SwitchCamera goes from FindCamera to a context holding the camera, and
 * then to WaitForBlend, whose end resolves the promise. Scenes' cameras are added to a shared
 * context and removed from whichever contexts hold them. A separate part switches the blur of a
 * post-processing volume.
 */
#include "app/scenario/scene/ScenarioCameras.h"

#include "engine/cameras/CameraBrain.h"
#include "engine/cameras/VirtualCamera.h"
#include "engine/cameras/Volume.h"
#include "engine/log/Console.h"
#include "engine/time/Routine.h"
#include "foundation/execution/Execute.h"
#include "foundation/logging/Log.h"
#include "world/cameras/VirtualCameraContext.h"
#include "world/cameras/VirtualCameraManager.h"

namespace merivo {

static void Write(const std::string& text) { Console::Log(Log::Class(TypeOf<CameraManager>(), text)); }

// The first match wins, so among cameras of the same name one in the current context is preferred
// to one in another context. The result is empty if nothing matches.
Ref<VirtualCamera> CameraManager::FindCamera(const std::string& name) {
    if (auto camera = VirtualCameraManager::TryGetCamera(name)) return camera;
    auto find = [&](const Ref<VirtualCameraContext>& context) -> Ref<VirtualCamera> {
        for (auto& camera : context->VirtualCameras())
            if (camera->Name() == name) return camera;
        return {};
    };
    if (auto camera = find(VirtualCameraContext::Current())) return camera;
    for (auto& context : VirtualCameraContext::All())
        if (auto camera = find(context)) return camera;
    for (auto& camera : VirtualCamera::All()) {
        Console::Log("name: '" + camera->Host().Name() + "' Name: '" + camera->Name() + "'");
        if (camera->Name() == name) return camera;
    }
    Console::Error("Failed to find virtual-camera '" + name + "'");
    return {};
}

// An unknown camera, or one in no context, gives a resolved promise too, so a waiting flow goes
// on.
Promise<> CameraManager::SwitchCamera(const std::string& cameraName) {
    Write("Switching to '" + cameraName + "'");
    auto camera = FindCamera(cameraName);
    if (!camera) return Promise<>::Resolved();
    auto contexts = VirtualCameraContext::All();
    std::erase_if(contexts, [&](auto& context) { return !context->Contains(camera); });
    if (contexts.empty()) return Promise<>::Resolved();
    auto active = std::ranges::find_if(contexts, [](auto& context) { return context->IsActive(); });
    // An active context is preferred because it needs no change to the stack; otherwise the first
    // one is pushed to the top before its camera is set.
    auto context = active != contexts.end() ? *active : contexts.front();
    if (active == contexts.end()) {
        Console::Warning("Virtual-camera '" + cameraName + "' found in inactive camera-context '" + context->Name() +
                         "', context will be pushed onto the VirtualCameraContext-Stack");
        VirtualCameraContext::LogStackState();
        context->PushToTop();
        VirtualCameraContext::LogStackState();
    }
    context->SetActiveCamera(camera);
    return Execute::RoutineAsPromise(WaitForBlend(CameraBrain::For(camera), camera));
}

// Takes its parameters by value: the coroutine outlives the call that starts it, and references
// could dangle after the first wait.
Routine CameraManager::WaitForBlend(Ref<CameraBrain> brain, Ref<VirtualCamera> camera) {
    // Gives the brain a frame to start the blend; checked at once, the loop could end before it
    // began. The loop also ends when another camera takes over, which leads to the warning below
    // but no failure.
    co_await Wait::EndOfFrame();
    while (brain && brain->IsBlending() && brain->IsLive(camera)) co_await Wait::EndOfFrame();
    if (camera && (!brain || !brain->IsLive(camera)))
        Console::Warning("Switching to the virtual-camera '" + camera->Name() + "' failed.", camera);
}

void CameraManager::AddCamera(const Ref<VirtualCamera>& camera) {
    Write("Adding '" + camera->Name() + "'");
    // The first camera creates the context and is already in it, so only later ones are added.
    if (auto context = VirtualCameraContext::TryGet(CameraContext)) context->AddCamera(camera);
    else VirtualCameraContext::Create(CameraContext, 10, {camera});
}

void CameraManager::RemoveCamera(const Ref<VirtualCamera>& camera) {
    Write("Removing '" + camera->Name() + "'");
    // Only this one: the next scene may have brought its own of the same name already.
    for (auto& context : VirtualCameraContext::All()) context->RemoveCamera(camera);
}

void CameraEffects::Describe(TypeBuilder<CameraEffects>& type) {
    type.Field("postProcessingVolume", &CameraEffects::postProcessingVolume)
        .Method("TestBlurOn", &CameraEffects::TestBlurOn)
        .Method("TestBlurOff", &CameraEffects::TestBlurOff);
}

// Switches in one step, without using the second argument, so the promise is already resolved.
// Without a volume or its depth of field, nothing changes.
Promise<> CameraEffects::BlurCamera(bool blur, float) {
    auto self = Self();
    if (auto* depthOfField = self->postProcessingVolume ? self->postProcessingVolume->GetDepthOfField() : nullptr)
        depthOfField->active = blur;
    return Promise<>::Resolved();
}

}
