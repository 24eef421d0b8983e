#pragma once

#include "binding/scene/Highlander.h"
#include "engine/promises/Promise.h"

namespace merivo {

class CameraBrain;
class Routine;
class VirtualCamera;
class Volume;

/// Switches between the views of the scenario scenes, by the names of their cameras. Those belong to the context
/// "Game".
class CameraManager {
public:
    static constexpr const char* CameraContext = "Game";
    static constexpr const char* PlayerCamera = "PlayerCamera";

    /// Resolved when it is shown, at once when there is no such camera.
    static Promise<> SwitchCamera(const std::string& cameraName);
    /// None, with a line in the log.
    static Ref<VirtualCamera> FindCamera(const std::string& name);
    static void AddCamera(const Ref<VirtualCamera>& camera);
    static void RemoveCamera(const Ref<VirtualCamera>& camera);
    /// Ends when the camera is shown, or when another one has taken its place, which the log says.
    static Routine WaitForBlend(Ref<CameraBrain> brain, Ref<VirtualCamera> camera);
};

/// Blurs the scene behind menus, quizzes and the summary.
class CameraEffects final : public Lowlander<CameraEffects> {
    TYPE(CameraEffects, Lowlander<CameraEffects>)
    static void Describe(TypeBuilder<CameraEffects>& type);

public:
    /// At once, whatever the duration.
    static Promise<> BlurCamera(bool blur, float duration = 0);
    // To see what it looks like.
    void TestBlurOn() { BlurCamera(true); }
    void TestBlurOff() { BlurCamera(false); }

private:
    Ref<Volume> postProcessingVolume;
};

}
