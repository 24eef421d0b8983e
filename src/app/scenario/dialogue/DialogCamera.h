#pragma once

#include "binding/scene/IInitializable.h"
#include "engine/promises/Promise.h"
#include "engine/scene/SceneObject.h"

namespace merivo {

class UiRect;
class Character;
class VirtualCamera;

/// Frames the face of whoever talks: a rig that is put at somebody's feet, turned to the player, with the camera
/// "DialogueCamera" in it. Where the screen is wide enough they stand beside the words, not behind them.
class DialogCamera final : public Component, public IInitializable {
    TYPE(DialogCamera, Component)
    static void Describe(TypeBuilder<DialogCamera>& type);

public:
    static constexpr const char* CameraName = "DialogueCamera";

    void Initialize() override;
    static void PlaceCameraInFrontOfTransform(const Ref<SceneObject>& target);
    /// Whether somebody has come between, and it could stand better.
    static bool IsBlocked(const Ref<Character>& framed);
    /// From whoever it was placed at.
    static float DistanceTo(const SceneObject& target);
    static void AimCamera(const Ref<SceneObject>& target);
    static Promise<> EnableCamera();
    /// The player's eyes see again.
    static Promise<> DisableCamera();

protected:
    void Created() override { Initialize(); }
    void Destroyed() override;
    void Update() override;

private:
    Ref<VirtualCamera> cam;
    Ref<UiRect> words;
};

}
