#include "app/scenario/tasks/FloorGaze.h"

#include "app/scenario/scene/SceneContent.h"
#include "app/scenario/tasks/Disorder.h"
#include "app/scenario/tasks/FindTaskManager.h"
#include "engine/cameras/VirtualCamera.h"
#include "engine/math/SmoothDamp.h"
#include "engine/time/Clock.h"
#include "npc/characters/Character.h"
#include "world/player/Player.h"

namespace merivo {

void FloorGaze::Created() { restingPitch = pitch = wanted = Host().LocalEulerAngles().x; }

float FloorGaze::WantedPitch() const {
    auto player = Player::Exists() ? Player::Instance() : nullptr;
    // Who walks looks ahead.
    if (!player || !player->CanMove() || PlayerExtensions::IsNavigating(player)) return restingPitch;
    constexpr float reach = 3, underfoot = 0.4f;
    const float height = GetComponent<VirtualCamera>()->FieldOfView();
    auto next = FindTaskManager::FindNext();
    // Steeper than that, no heads are left in the picture: only for what is to be done next.
    float nearest = reach, wanted = restingPitch, steepest = 0.3f * height;
    for (auto& task : SceneContent::GetAllTasks()) {
        auto object = task->CurrentState() == TaskState::Ready ? task->GetSceneObject() : nullptr;
        if (!object) continue;
        Vector3 way = object->Position() - Host().Position();
        const float depth = -way.y;
        way.y = 0;
        const float distance = way.Length(), ahead = Dot(way, player->Host().Forward());
        if (auto person = object->GetComponent<Character>()) {
            // Who waits for the learner stays in the picture, up to the sign above their head.
            constexpr float sign = 0.5f; // above the learner's eyes
            if (person->CanTalk() && distance < 2 * reach && ahead > 0.8f * distance)
                steepest = std::min(steepest, 0.33f * height - ToDegrees(std::atan2(sign, distance)));
            continue;
        }
        // What lies beside or behind them is for when they turn.
        if (!As<Disorder>(task) || distance >= (task == next ? reach : nearest) ||
            (distance >= underfoot && ahead < 0.7f * distance))
            continue;
        nearest = distance;
        // At the lower edge of the picture, so that people stay in it.
        wanted = ToDegrees(std::atan2(depth, distance)) - 0.38f * height;
        if (task == next) return std::clamp(wanted, restingPitch, 65.0f);
    }
    return std::clamp(wanted, restingPitch, std::max(restingPitch, steepest));
}

void FloorGaze::Update() {
    if (Clock::Time() >= nextLook) {
        nextLook = Clock::Time() + 0.2;
        wanted = WantedPitch();
    }
    if (wanted == pitch) return;
    pitch = SmoothDamp(pitch, wanted, speed, 0.8f, Clock::DeltaTime());
    Vector3 angles = Host().LocalEulerAngles();
    Host().SetLocalRotation(Quaternion::Euler({pitch, angles.y, angles.z}));
}

}
