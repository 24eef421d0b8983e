#include "app/scenario/tasks/FloorGaze.h"

#include "app/scenario/scene/SceneContent.h"
#include "app/scenario/tasks/Disorder.h"
#include "engine/cameras/VirtualCamera.h"
#include "engine/math/SmoothDamp.h"
#include "engine/time/Clock.h"
#include "world/player/Player.h"

namespace merivo {

void FloorGaze::Created() { restingPitch = pitch = Host().LocalEulerAngles().x; }

float FloorGaze::WantedPitch() const {
    auto player = Player::Exists() ? Player::Instance() : nullptr;
    // Who walks looks ahead.
    if (!player || !player->CanMove() || PlayerExtensions::IsNavigating(player)) return restingPitch;
    constexpr float reach = 3, steepest = 65;
    float nearest = reach, wanted = restingPitch;
    auto camera = GetComponent<VirtualCamera>();
    for (auto& task : SceneContent::GetAllTasks()) {
        if (task->CurrentState() != TaskState::Ready || !As<Disorder>(task)) continue;
        Vector3 way = task->GetSceneObject()->Position() - Host().Position();
        const float depth = -way.y;
        way.y = 0;
        const float distance = way.Length();
        // What lies beside or behind them is for when they turn.
        const bool isUnderfoot = distance < 0.4f;
        if (distance >= nearest || (!isUnderfoot && Dot(way, player->Host().Forward()) < 0.7f * distance)) continue;
        nearest = distance;
        // In the lower part of the picture, so that people stay in it.
        wanted = ToDegrees(std::atan2(depth, distance)) - 0.3f * camera->FieldOfView();
    }
    return std::clamp(wanted, restingPitch, steepest);
}

void FloorGaze::Update() {
    const float wanted = WantedPitch();
    if (wanted == pitch) return;
    pitch = SmoothDamp(pitch, wanted, speed, 0.8f, Clock::DeltaTime());
    Vector3 angles = Host().LocalEulerAngles();
    Host().SetLocalRotation(Quaternion::Euler({pitch, angles.y, angles.z}));
}

}
