#pragma once

#include "binding/scene/Highlander.h"
#include "dialogue/DialogEvents.h"
#include "services/config/Settings.h"

namespace merivo {

class VirtualCamera;
class VirtualCameraContext;

class DialogCameraSettings : public SettingsAsset {
    TYPE(DialogCameraSettings, SettingsAsset)
    static void Describe(TypeBuilder<DialogCameraSettings>& type);

public:
    bool zoomInDuringDialog = true;
    float talkZoomDistance = 1; ///< from the head
    bool useCustomCameraPosition = true;
    float npcDialogOffset = 0.5f;
};

/// Looks at the one who talks, from the side where the learner's view was. Does nothing where the settings want neither
/// of it.
class DialogueCameraManager final : public Lowlander<DialogueCameraManager> {
    TYPE(DialogueCameraManager, Lowlander<DialogueCameraManager>)
    static void Describe(TypeBuilder<DialogueCameraManager>& type);

public:
    static constexpr const char* ContextName = "Dialogue";

    static void StartCamera(const Ref<Character>& character);
    static void PositionCamera(const Ref<Character>& character);
    /// The way from a head to a camera, turned aside where others stand in the view, as they do in a queue.
    static Vector3 FindFreeView(const Ref<Character>& character, Vector3 direct);
    /// The same for a place where that head is going to be.
    static Vector3 FindFreeView(const Ref<Character>& character, Vector3 head, Vector3 direct);
    static void StopCamera();
    /// Without a way between, at the end of the frame.
    static void SnapCameraToPosition(const Ref<SceneObject>& place);

    const DialogCameraSettings& DialogueSettings();

protected:
    void OnStart() override;

private:
    void HandleStart(const DialogEvent::Start& message);
    void HandleEnd();
    void BuildCamera();
    Ref<VirtualCameraContext> Context();

    int cameraPriority = 20;
    Ref<DialogCameraSettings> settings;
    Ref<SceneObject> dialogCamTweakObject;
    Ref<VirtualCamera> dialogueCam;
};

}
