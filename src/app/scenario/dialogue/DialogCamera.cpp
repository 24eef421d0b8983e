/*
 * Keeps one rig per run at the feet of whoever is framed, with a virtual camera set off from it
 * along its forward axis, so that turning the rig carries the camera round the person. Placing,
 * awaiting and swinging choose a direction with a free view and apply it to the rig. Each frame
 * Update() fits the field of view to the screen and shifts the aim so that the face stands beside
 * the words, and LateUpdate() does the latter for preset cameras. The rig has to be initialized
 * with a camera in it before it can show anybody.
 */
#include "app/scenario/dialogue/DialogCamera.h"

#include "app/scenario/characters/CharacterManager.h"
#include "app/scenario/scene/ScenarioCameras.h"
#include "dialogue/DialogueCameraManager.h"
#include "dialogue/timeline/TimelineItems.h"
#include "engine/cameras/CameraBrain.h"
#include "engine/core/PerRun.h"
#include "engine/drawing/Screen.h"
#include "engine/navigation/NavAgent.h"
#include "engine/physics/Physics.h"
#include "engine/time/Tween.h"
#include "foundation/extensions/Rects.h"
#include "npc/characters/Character.h"
#include "npc/navigation/NPCNavigator.h"
#include "npc/navigation/TalkSpace.h"
#include "world/cameras/VirtualCameraContext.h"
#include "world/player/Player.h"

namespace merivo {

static PerRun<Ref<DialogCamera>> rig;

void DialogCamera::Describe(TypeBuilder<DialogCamera>& type) {
    type.Implements<IInitializable>().Field("words", &DialogCamera::words).Refers(&DialogCamera::cam);
}

// Created() and the IInitializable interface both lead here, so a second call returns once the
// camera is found.
void DialogCamera::Initialize() {
    if (cam) return;
    *rig = this;
    cam = Host().FindBelow<VirtualCamera>(Inactive::Include);
    if (!cam) return;
    cam->SetEnabled(false);
    cam->SetPriority(100);
    cam->SetPatience(1); // who waits for an answer sways a little
    // FitScreen() starts from this value each time; starting from the camera's current one would
    // widen the view further with every frame.
    fieldOfView = cam->FieldOfView();
    CameraManager::AddCamera(cam);
}

void DialogCamera::Destroyed() {
    if (cam) CameraManager::RemoveCamera(cam);
}

// Widens the vertical angle just enough to keep the width of a 9:16 screen. With 1080 x 2400 the
// factor is 0.5625 * 2400 / 1080 = 1.25, and 40 degrees become about 49. Wider screens would give
// less than 1 and keep the usual angle.
void DialogCamera::FitScreen() {
    constexpr float Usual = 9.0f / 16;
    const float narrower = std::max(Usual * Screen::Size().y / Screen::Size().x, 1.0f);
    cam->SetFieldOfView(2 * ToDegrees(std::atan(std::tan(ToRadians(fieldOfView / 2)) * narrower)));
}

// Turns the pixels between the middle of the words and that of the screen into a sideways length
// at distance 1. With 300 pixels, a height of 1000 and 60 degrees that is 0.65 * 300 * 2 * 0.577 /
// 1000, about 0.23. Needs words.
float DialogCamera::PastFace(const VirtualCamera& camera) const {
    constexpr float balance = 0.65f; // a face weighs more than a card
    const Vector2 screen = Screen::Size();
    const float aside = GetScreenRect(*words).Center().x - screen.x / 2;
    return balance * aside * 2 * std::tan(ToRadians(camera.FieldOfView() / 2)) / screen.y;
}

// The field of view has to be fitted first, since PastFace() reads it. The ratio is then
// multiplied by the distance to the face, so the shift on the screen stays the same when they come
// nearer.
void DialogCamera::Update() {
    if (!cam || !cam->IsEnabled()) return;
    FitScreen();
    if (!cam->LookAt() || !words) return;
    const float distance = Distance(cam->Host().Position(), cam->LookAt()->Position());
    cam->SetAimOffset({-PastFace(*cam) * distance, cam->AimOffset().y, cam->AimOffset().z});
}

void DialogCamera::LateUpdate() {
    // A line can choose another view of the speaker, in this frame.
    auto chosen = VirtualCameraContext::TryGet(TimelineItemSetCameraPreset::ContextName);
    if (!chosen || !words) return;
    for (auto& view : chosen->VirtualCameras()) view->SetAside(PastFace(*view));
}

void DialogCamera::PlaceCameraInFrontOfTransform(const Ref<SceneObject>& target) {
    auto self = *rig;
    if (!self || !target) return;
    self->Host().SetPosition(target->Position());
    if (!Player::Exists()) return;
    Vector3 way = Player::Instance()->Host().Position() - target->Position();
    // The player stands exactly there, which gives no direction to look along; the rig keeps its
    // rotation.
    if (way == Vector3()) return;
    auto character = target->GetComponent<Character>();
    if (self->cam && character && character->Head())
        way = DialogueCameraManager::FindFreeView(character, way.Normalized() * self->cam->Host().LocalPosition().z);
    self->Host().SetRotation(Quaternion::Looking(way));
}

Vector3 DialogCamera::Way() const { return Host().Forward() * cam->Host().LocalPosition().z; }

// FindFreeView() gives back the very way it was asked about when nothing is better, so any
// difference means blocked.
bool DialogCamera::IsBlocked(const Ref<Character>& framed) {
    auto self = *rig;
    if (!self || !self->cam || !framed || !framed->Head()) return false;
    return DialogueCameraManager::FindFreeView(framed, self->Way()) != self->Way();
}

// Meant for when IsBlocked() has said yes, which makes sure that rig, camera and head exist.
void DialogCamera::SwingRound(const Ref<Character>& framed) {
    auto self = *rig;
    const Vector3 way = DialogueCameraManager::FindFreeView(framed, self->Way());
    Tweens::To(Ref(&self->Host()), &SceneObject::Rotation, &SceneObject::SetRotation, Quaternion::Looking(way), 1.5f)
        ->SetEase(Ease::InOutCubic);
}

// Works out where the camera would stand at the destination, at head height, and checks that it
// sees the head from there within 9 units. The rig is moved only after that, so false leaves it as
// it was.
bool DialogCamera::Await(const Ref<Character>& framed, Vector3 destination) {
    auto self = *rig;
    if (!self || !self->cam || !framed->Head()) return false;
    constexpr float Farthest = 9;
    const Vector3 head = framed->Head()->Position(), height{0, head.y - framed->Host().Position().y, 0};
    Vector3 ahead = destination - framed->Host().Position();
    ahead.y = 0;
    const float length = self->cam->Host().LocalPosition().z;
    const Vector3 way = DialogueCameraManager::FindFreeView(framed, destination + height, ahead.Normalized() * length);
    const Vector3 eye = destination + height + way;
    if (!Physics::CanSee(eye, head, framed->Host()) || Distance(eye, head) > Farthest) return false;
    self->Host().SetPosition(destination);
    self->Host().SetRotation(Quaternion::Looking(way));
    return true;
}

// Zero without a rig, which callers take as already there.
float DialogCamera::DistanceTo(Vector3 place) { return *rig ? Distance((*rig)->Host().Position(), place) : 0; }

void DialogCamera::AimCamera(const Ref<SceneObject>& target) {
    if (auto self = *rig; self && self->cam) self->cam->SetLookAt(target);
}

/// Customers who have nothing to say, and whoever is on their way. The others stand where they do for a reason.
static std::vector<Ref<NavAgent>> FindPassersBy() {
    std::vector<Ref<NavAgent>> found;
    for (auto& person : CharacterManager::GetAllLoadedOfType(
             {CharacterType::Customer, CharacterType::Colleague, CharacterType::Manager})) {
        auto legs = person->GetComponent<NavAgent>();
        const bool isIdle =
            person->GetCharacterType() == CharacterType::Customer && !person->GetCharacter()->DefaultDialog();
        // Only somebody with a NavAgent that is switched on can be asked to step aside.
        if (legs && legs->IsEnabled() && (isIdle || !person->NpcNavigator()->Stands())) found.push_back(legs);
    }
    return found;
}

// Half the width of the view at distance 1 is the tangent of half the angle times the aspect. At
// 40 degrees, 1080 x 1920 gives 0.364 * 0.5625 = 0.2, and 1920 x 1080 gives 0.65, which is cut to
// 0.35.
bool DialogCamera::ClearPicture(const Character& framed) {
    auto self = *rig;
    if (!self || !self->cam) return false;
    // On wide screens those at the edges are far from the face.
    constexpr float Widest = 0.35f;
    const Vector2 screen = Screen::Size();
    const float halfWidth = std::tan(ToRadians(self->cam->FieldOfView() / 2)) * screen.x / screen.y;
    return TalkSpace::Frame(self->cam->Host().Position(), framed.Host().Position(), std::min(halfWidth, Widest),
                            FindPassersBy());
}

Promise<> DialogCamera::EnableCamera() { return CameraManager::SwitchCamera(CameraName); }

// Ends the glide that a switch of cameras has begun, so it belongs after EnableCamera().
void DialogCamera::Cut() {
    if (auto brain = *rig ? CameraBrain::For((*rig)->cam) : nullptr) brain->Cut();
}

Promise<> DialogCamera::DisableCamera() { return CameraManager::SwitchCamera(CameraManager::PlayerCamera); }

}
