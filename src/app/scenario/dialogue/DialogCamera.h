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
    /// Calmly round them, to where it sees them again.
    static void SwingRound(const Ref<Character>& framed);
    /// Waits where they are going, so that they come towards it. False while it couldn't see them from there.
    static bool Await(const Ref<Character>& framed, Vector3 destination);
    /// From whoever it was placed at.
    static float DistanceTo(Vector3 place);
    static void AimCamera(const Ref<SceneObject>& target);
    /// The others stay out of what it shows behind and before somebody. True when some of them were put elsewhere.
    static bool ClearPicture(const Character& framed);
    static Promise<> EnableCamera();
    /// Shows it now, without gliding there.
    static void Cut();
    /// The player's eyes see again.
    static Promise<> DisableCamera();

protected:
    void Created() override { Initialize(); }
    void Destroyed() override;
    void Update() override;
    void LateUpdate() override;

private:
    /// From the head of whom it sees to the camera, with this length.
    Vector3 Way() const;
    /// Long phones show more above and below, not less at the sides: hands that wave stay in the picture.
    void FitScreen();
    /// How far a camera has to look past a face, for each metre to it, until that stands beside the words.
    float PastFace(const VirtualCamera& camera) const;
    Ref<VirtualCamera> cam;
    Ref<UiRect> words;
    float fieldOfView = 0; ///< on usual screens
};

}
