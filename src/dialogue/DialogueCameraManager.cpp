/*
 * Puts a virtual camera in front of a character while a dialogue runs. OnStart builds the camera
 * and a helper object for it to follow; the start event then leads through StartCamera and
 * PositionCamera to FindFreeView, which picks a spot with a clear view of the head. Pushing the
 * camera context makes the camera take part, and the end event removes that context again. The
 * static functions work on the one instance that Self gives and return early when it has no
 * camera.
 */
#include "dialogue/DialogueCameraManager.h"

#include "dialogue/DialogContext.h"
#include "engine/cameras/VirtualCamera.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Screen.h"
#include "engine/physics/Physics.h"
#include "foundation/events/EventBus.h"
#include "foundation/execution/Execute.h"
#include "npc/characters/Character.h"
#include "world/cameras/VirtualCameraContext.h"
#include "world/player/Player.h"

namespace merivo {

void DialogCameraSettings::Describe(TypeBuilder<DialogCameraSettings>& type) {
    type.Field("ZoomInDuringDialog", &DialogCameraSettings::zoomInDuringDialog)
        .Field("TalkZoomDistance", &DialogCameraSettings::talkZoomDistance)
        .Field("UseCustomCameraPosition", &DialogCameraSettings::useCustomCameraPosition)
        .Field("NpcDialogOffset", &DialogCameraSettings::npcDialogOffset);
}

void DialogueCameraManager::Describe(TypeBuilder<DialogueCameraManager>& type) {
    type.Field("cameraPriority", &DialogueCameraManager::cameraPriority)
        .Field("dialogueSettings", &DialogueCameraManager::settings)
        .Refers(&DialogueCameraManager::dialogCamTweakObject)
        .Refers(&DialogueCameraManager::dialogueCam);
}

static Ref<DialogCameraSettings> LoadedSettings() {
    auto loaded = Settings::TryGet<DialogCameraSettings>();
    return loaded ? loaded : New<DialogCameraSettings>();
}

const DialogCameraSettings& DialogueCameraManager::DialogueSettings() {
    // Settings that the component already holds win; the loaded ones, or plain defaults, only fill
    // a gap and are then kept.
    if (!settings) settings = LoadedSettings();
    return *settings;
}

void DialogueCameraManager::OnStart() {
    auto& wanted = DialogueSettings();
    // Leaves before subscribing, so with both options off no event reaches the manager and no
    // camera is built.
    if (!wanted.useCustomCameraPosition && !wanted.zoomInDuringDialog) return SetEnabled(false);
    EventBus::Subscribe(Bind<&DialogueCameraManager::HandleStart>(this));
    EventBus::Subscribe<DialogEvent::End>(Bind<&DialogueCameraManager::HandleEnd>(this));
    BuildCamera();
}

void DialogueCameraManager::BuildCamera() {
    auto& wanted = DialogueSettings();
    // By way of its own object, since another scene can be the active one, and take them along when it goes.
    auto make = [this](const char* name) {
        auto object = SceneObject::Create(name, &Host());
        object->SetParent(nullptr);
        return object;
    };
    dialogCamTweakObject = make("dialogCamTweakObject");
    dialogueCam = make("DialogueVCam")->AddComponent<VirtualCamera>();
    dialogueCam->SetHeadingBias(180);
    // The helper object already stands at the talking distance from the head, so a follow offset
    // in z would come on top of it. Offsets in x and y stay.
    if (wanted.zoomInDuringDialog) {
        Vector3 offset = dialogueCam->FollowOffset();
        dialogueCam->SetFollowOffset({offset.x, offset.y, 0});
    }
    // A little below the face, since words and answers take the lower half of a phone.
    if (wanted.useCustomCameraPosition) dialogueCam->SetAimOffset({-0.05f, -0.07f, wanted.npcDialogOffset});
    // A context left under this name would be returned by Context and would hold another camera,
    // so it has to go before the new one is made.
    if (auto former = VirtualCameraContext::TryGet(ContextName)) former->Destroy(true);
    Context();
}

// Finds the context by name and makes it again if it is gone, so StartCamera can rely on it. A new
// one is deactivated at once and waits for StartCamera to push it.
Ref<VirtualCameraContext> DialogueCameraManager::Context() {
    auto context = VirtualCameraContext::TryGet(ContextName);
    if (context) return context;
    context = VirtualCameraContext::Create(ContextName, cameraPriority, {dialogueCam});
    context->Deactivate();
    return context;
}

void DialogueCameraManager::HandleStart(const DialogEvent::Start& message) {
    if (!dialogueCam) return;
    // Who speaks first isn't known yet.
    for (auto& participant : message.GetDialogContext()->Participants()) {
        auto character = As<Character>(participant);
        if (character && character->Head()) return StartCamera(character);
    }
}

void DialogueCameraManager::HandleEnd() {
    if (dialogueCam) StopCamera();
}

void DialogueCameraManager::StartCamera(const Ref<Character>& character) {
    auto self = Self();
    if (!self->dialogueCam || !character || !character->Head()) return;
    // Placed before the camera follows the helper object, so that it doesn't head for the spot of
    // an earlier talk first.
    PositionCamera(character);
    self->dialogueCam->SetFollow(self->dialogCamTweakObject);
    self->dialogueCam->SetLookAt(character->Head());
    VirtualCameraContext::Push(self->Context());
}

/// Whether somebody at `place`, seen from the one who talks, would fill the edge of a wide view: nearer to the camera,
/// and larger.
static bool IsLargeAtEdge(Vector3 place, Vector3 way) {
    constexpr float Head = 0.2f, HalfHeight = 0.36f; // of what a camera of dialogues sees, in each metre
    const Vector2 screen = Screen::Size();
    const Vector3 ahead = -way.Normalized(), seen = place - way;
    const float depth = Dot(seen, ahead);
    const Vector3 aside = seen - ahead * depth;
    // Somebody behind the camera, or beyond 0.7 of the way to the head, doesn't count. On a screen
    // twice as wide as high, a person at a depth of 0.5 is too large within 0.2 + 0.5 * 0.36 * 2 =
    // 0.56 to the side.
    return depth > 0 && depth < 0.7f * way.Length() &&
           std::hypot(aside.x, aside.z) < Head + depth * HalfHeight * screen.x / screen.y;
}

/// Whether nothing and nobody else is between the two. The learner has no body in it.
static bool IsViewFree(const Ref<Character>& character, Vector3 head, Vector3 way) {
    constexpr float Shoulders = 0.45f;
    for (auto& other : Character::Tracker::All()) {
        if (other == character || !other->Head()) continue;
        Vector3 there = other->Head()->Position() - head;
        // Distance to the nearest point on the line from the head to a little behind the camera,
        // hence 1.2; height is ignored afterwards. With a way of (0, 0, 1), somebody at (0.3, 0,
        // 0.5) is 0.3 off and blocks. At 0.5 off they clear the shoulders, but IsLargeAtEdge can
        // still refuse them. The way must not be zero, since its squared length is the divisor.
        Vector3 aside = there - way * std::clamp(Dot(there, way) / way.SquaredLength(), 0.0f, 1.2f);
        if (std::hypot(aside.x, aside.z) < Shoulders || IsLargeAtEdge(there, way)) return false;
    }
    // Low shelves cover mouths before they cover eyes.
    constexpr Vector3 chin{0, -0.2f, 0};
    return std::ranges::none_of(std::initializer_list<Vector3>{{}, chin}, [&](Vector3 part) {
        // Both rays end at the camera: the one from the chin starts 0.2 lower and so rises by 0.2
        // more. A hit on the learner's own object doesn't block.
        const Vector3 sight = way - part;
        auto hit = Physics::RayCast({head + part, sight.Normalized()}, sight.Length());
        return hit && !(hit->object && Player::Exists() && hit->object == &Player::Instance()->Host());
    });
}

void DialogueCameraManager::PositionCamera(const Ref<Character>& character) {
    auto self = Self();
    auto view = Camera::Main();
    if (!view || !character || !character->Head() || !self->dialogCamTweakObject) return;
    Vector3 head = character->Head()->Position();
    // All scenes are as near as the package says, whatever else they set.
    Vector3 direct = (view->Host().Position() - head).Normalized() * LoadedSettings()->talkZoomDistance;
    self->dialogCamTweakObject->SetPosition(head + FindFreeView(character, direct));
}

Vector3 DialogueCameraManager::FindFreeView(const Ref<Character>& character, Vector3 direct) {
    return FindFreeView(character, character->Head()->Position(), direct);
}

Vector3 DialogueCameraManager::FindFreeView(const Ref<Character>& character, Vector3 head, Vector3 direct) {
    // Small turns come first, so the camera stays as near to the learner's side as it can, and
    // none goes past 120 degrees to behind the speaker. Turning about the vertical axis keeps
    // height and distance. If no turn is free, the direct way is used although something is in it.
    for (float turn : {0, 30, -30, 60, -60, 90, -90, 120, -120}) {
        Vector3 turned = Quaternion::Euler({0, turn, 0}) * direct;
        if (turned != Vector3() && IsViewFree(character, head, turned)) return turned;
    }
    return direct;
}

void DialogueCameraManager::StopCamera() {
    auto self = Self();
    if (!self->dialogueCam) return;
    self->dialogueCam->SetFollow({});
    self->dialogueCam->SetLookAt({});
    // Looked up without Context, which would make a new context just to remove it.
    if (auto context = VirtualCameraContext::TryGet(ContextName)) VirtualCameraContext::Remove(context);
}

void DialogueCameraManager::SnapCameraToPosition(const Ref<SceneObject>& place) {
    auto self = Self();
    if (!self->dialogueCam) return;
    self->dialogueCam->Host().SetActive(false);
    Execute::OnEndOfFrame(Bind(self.Get(), [self, place] {
        if (!self->dialogueCam) return;
        // Both are moved because the camera follows the helper object; moved alone, it would be
        // drawn back to it. Without a place the camera is only switched off and on again.
        for (auto* object : {self->dialogCamTweakObject.Get(), &self->dialogueCam->Host()}) {
            if (!place) continue;
            object->SetPosition(place->Position());
            object->SetRotation(place->Rotation());
        }
        self->dialogueCam->Host().SetActive(true);
    }));
}

}
