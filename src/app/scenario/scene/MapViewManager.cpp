/*
 * Opens and closes a view from above by raising and lowering the priority of the scene's map
 * camera, and turns a click on the floor into a teleport. Update drives this: it closes a map that
 * can no longer be shown, then handles the keys, then the pointer. Requests to enter or leave are
 * refused until transitionEnd, while Close goes ahead at any time. Nothing opens before the system
 * is enabled, since HasMap is false until then.
 */
#include "app/scenario/scene/MapViewManager.h"

#include "app/scenario/lifecycle/ModuleEvent.h"
#include "app/scenario/scene/GuiCollisionCheck.h"
#include "app/scenario/scene/SceneContent.h"
#include "engine/cameras/CameraBrain.h"
#include "engine/drawing/Camera.h"
#include "engine/input/Input.h"
#include "engine/log/Console.h"
#include "engine/navigation/NavAgent.h"
#include "engine/physics/Physics.h"
#include "engine/time/Clock.h"
#include "foundation/events/EventBus.h"
#include "foundation/execution/Execute.h"
#include "world/player/Player.h"
#include "world/player/PlayerControllers.h"
#include "world/player/PlayerGaze.h"

namespace merivo {

void MapViewManager::Describe(TypeBuilder<MapViewManager>& type) {
    type.Property("InMapView", &MapViewManager::inMapView)
        .Property("IsOffered", &MapViewManager::isOffered)
        .Field("openMapviewKeys", &MapViewManager::openMapviewKeys)
        .Field("transitionDuration", &MapViewManager::transitionDuration)
        .Field("canEnterMapView", &MapViewManager::canEnterMapView)
        .Field("floorTag", &MapViewManager::floorTag)
        .Refers(&MapViewManager::currentMapView)
        .Method("EnableMapViewSystem", &MapViewManager::EnableFromScene, {"enabled"})
        .Method("DisableMapViewSystem", &MapViewManager::DisableMapViewSystem)
        .Method("ToggleOpenMapView", &MapViewManager::ToggleOpenMapView)
        .Method("EnterMapView", &MapViewManager::EnterMapView)
        .Method("ExitMapView", &MapViewManager::ExitMapView);
}

void MapViewManager::OnDestroyed() {
    BaseClass::OnDestroyed();
    ResetManager();
}

// The end of a module closes the map but leaves the system enabled; a reset also switches it off,
// so it must be enabled again.
void MapViewManager::OnAwake() {
    EventBus::Subscribe<ModuleEvent::Ended>(Bind<&MapViewManager::Close>(this));
    EventBus::Subscribe<ModuleEvent::Reset>(Bind<&MapViewManager::ResetManager>(this));
    EventBus::Subscribe<DialogEvent::Start>(Bind<&MapViewManager::CloseAtOnce>(this));
}

bool MapViewManager::HasMap() const {
    return mapSystemEnabled && Player::Exists() && Player::Instance()->CanMove() && SceneContent::MapViewCamera();
}

bool MapViewManager::InTransition() const { return Clock::Time() < transitionEnd; }
// With the default 1.2 seconds, a map opened at 10.0 can't be toggled before 11.2.
void MapViewManager::StartTransition() { transitionEnd = Clock::Time() + transitionDuration; }

void MapViewManager::ToggleOpenMapView() {
    if (inMapView) ExitMapView();
    else EnterMapView();
}

void MapViewManager::EnterMapView() {
    if (!canEnterMapView || InTransition() || !HasMap()) return;
    if (currentMapView) currentMapView->SetPriority(0);
    inMapView.Set(this, true, "InMapView");
    StartTransition();
    currentMapView = SceneContent::MapViewCamera();
    currentMapView->SetPriority(20);
    currentMapView->SetEnabled(true); // flows that choose a view switch all others off
}

void MapViewManager::ExitMapView() {
    if (mapSystemEnabled && !InTransition()) Close();
}

// Asks for neither InTransition nor mapSystemEnabled, so it works midway through a blend and after
// the system was disabled. If the camera is gone, only the flag falls and no transition starts.
void MapViewManager::Close() {
    if (!inMapView) return;
    inMapView.Set(this, false, "InMapView");
    if (!currentMapView) return;
    currentMapView->SetPriority(0);
    currentMapView->SetEnabled(false);
    StartTransition();
}

void MapViewManager::ResetManager() {
    Close();
    mapSystemEnabled = false;
}

void MapViewManager::CloseAtOnce() {
    if (!inMapView) return;
    auto brain = CameraBrain::For(currentMapView);
    Close();
    // Comes after Close has lowered the camera, so the picture jumps back instead of blending. The
    // transition time still runs, and the map can't be reopened at once.
    if (brain) brain->Cut();
}

void MapViewManager::Update() {
    const bool hasMap = HasMap();
    isOffered.Set(this, canEnterMapView && hasMap, "IsOffered");
    // Stands before the transition check, so that even a map still opening closes when the player
    // may no longer move or a flow has disabled the camera.
    if (inMapView && (!hasMap || !currentMapView || !currentMapView->IsEnabled())) return Close();
    if (InTransition()) return;
    if (std::ranges::any_of(openMapviewKeys, [](Key key) { return Input::Down(key); })) return ToggleOpenMapView();
    if (inMapView) ReadPointer();
}

void MapViewManager::ReadPointer() {
    Vector2 pointer = Input::PointerPosition();
    // Kept until the release: pressed at (100, 200) and released at (140, 200) is a drag and moves
    // nobody.
    if (Input::Down(MouseButton::Left)) screenClickPosition = pointer;
    if (!Input::Up(MouseButton::Left) || GuiCollisionCheck::CheckForGuiCollision(pointer)) return;
    Console::Log("Mouse click released, checking if Navmesh input");
    if (pointer == screenClickPosition) MovePlayer(pointer); // else it was a drag
}

void MapViewManager::MovePlayer(Vector2 pointer) {
    auto camera = Camera::Main();
    auto hit = camera ? Physics::RayCast(camera->ScreenRay(pointer), 1000) : std::nullopt;
    if (!hit || hit->object->Tag() != floorTag) return;
    auto& player = Player::Instance();
    auto feet = player->GetComponent<NavAgent>();
    PlayerExtensions::Teleport(player, feet ? feet->FindPlace(hit->point) : hit->point);
    // Only the yaw is taken over, so the body stays upright: camera angles of (90, 45, 0) turn the
    // player to (0, 45, 0).
    player->Host().SetRotation(Quaternion::Euler({0, currentMapView->Host().EulerAngles().y, 0}));
    if (auto eyes = player->Host().FindBelow<PlayerGaze>()) eyes->TakeBestView();
    ExitMapView();
}

// Without an open map, the action runs at once and showsFromNear stays false. Otherwise it runs a
// second later, and the flag is true only during the call itself, not for work the action puts
// off.
void MapViewManager::ShowFromNear(const SceneObject& thing, Action<> then) {
    if (!inMapView) return then();
    constexpr double ToSee = 1;
    LookAt(thing);
    CloseAtOnce();
    Execute::Delayed(ToSee, Bind(this, [this, then = std::move(then)] {
                         showsFromNear = true;
                         then();
                         showsFromNear = false;
                     }));
}

void MapViewManager::LookAt(const SceneObject& thing) {
    constexpr float Far = 5, Near = 2.8f, BelowPicture = 2.4f; // for what lies on the floor
    auto& body = Player::Instance()->Host();
    auto eyes = body.FindBelow<PlayerGaze>();
    const Vector3 aim = thing.Position() + Vector3{0, 0.2f, 0};
    const float height = eyes ? eyes->Host().LocalPosition().y : 1.6f;
    auto isSeenFrom = [&](Vector3 place) { return Physics::CanSee(place + Vector3{0, height, 0}, aim, thing); };
    const Vector3 before = body.Position();
    const float distance = Distance(before, thing.Position());
    // The player keeps the place only from 2.4 to 5 away with a clear view: at 3.0 a visible thing
    // needs just a turn, at 2.0 a new place is sought with Near. If none fits, the player stays
    // and still turns.
    if (distance > Far || distance < BelowPicture || !isSeenFrom(before)) {
        auto& player = Player::Instance();
        // Customers can still be on the street.
        auto place = PlayerExtensions::FindPlaceAround(player, thing.Position(), {Near}, [&](Vector3 each) {
            return ClickToWalkPlayerController::CouldLeadTo(each) && isSeenFrom(each);
        });
        if (place) PlayerExtensions::Teleport(player, *place);
    }
    PlayerExtensions::Face(Player::Instance(), thing.Position());
    if (eyes) eyes->Rest();
}

}
