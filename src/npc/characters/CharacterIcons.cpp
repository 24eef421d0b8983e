/*
 * Turns a character's icons towards the player and keeps them readable from near, from afar and
 * from above. Created notes the place that the scene gave them, and Update chooses between the map
 * view and FitInView, which share shownScale.
 */
#include "npc/characters/CharacterIcons.h"

#include "engine/drawing/Camera.h"
#include "engine/log/Console.h"
#include "engine/scene/SceneObject.h"
#include "foundation/logging/Log.h"
#include "npc/characters/Character.h"
#include "world/player/Player.h"

namespace merivo {

void CharacterIcons::Describe(TypeBuilder<CharacterIcons>& type) {
    type.Field("leansBack", &CharacterIcons::leansBack)
        .Method("ShowIcon", &CharacterIcons::ShowIcon, {"iconName", "show"});
}

// FitInView measures from this place, so its shifts don't add up.
void CharacterIcons::Created() {
    place = Host().LocalPosition();
    for (auto& icon : Host().Children()) icon->SetActive(false);
}

void CharacterIcons::Update() {
    if (!Player::Exists()) return;
    // Those that hang over nothing only turn: their object may be the person, who walks.
    auto camera = Host().Parent() && !GetComponent<Character>() ? Camera::Main() : nullptr;
    // For a direction of length 1 this means looking down by more than about 53 degrees.
    if (camera && camera->Host().Forward().y < -0.8f) return ShowOnMap(camera->Host());
    Vector3 way = Player::Instance()->Host().Position() - Host().Position();
    // Tilts up at most: an eye below the icons counts as level.
    way.y = camera && leansBack ? std::max(camera->Host().Position().y - Host().Position().y, 0.0f) : 0;
    // Directly at the player there is no direction to look in.
    if (way != Vector3()) Host().SetRotation(Quaternion::Looking(way));
    if (camera) FitInView(camera->Host().Position());
}

// At 1.3 the scale is 0.5 and the icons hang 0.18 lower; from 3.51 on it stays 1.35. The distance
// is taken to the usual place, so moving the icons doesn't change it.
void CharacterIcons::FitInView(const Vector3& eye) {
    constexpr float Usual = 2.6f, Smallest = 0.35f, Largest = 1.35f;
    const Vector3 usualPlace = Host().Parent()->Position() + Vector3{0, place.y, 0};
    const float scale = std::clamp(Distance(eye, usualPlace) / Usual, Smallest, Largest);
    if (std::exchange(shownScale, scale) == scale) return;
    // Close by down to the hair, from afar not up into what hangs above a counter.
    const float lower = scale < 1 ? (1 - scale) * 0.36f : (scale - 1) * 0.15f;
    Host().SetLocalPosition(place - Vector3{0, lower, 0});
    Host().SetLocalScale({scale, scale, scale});
}

void CharacterIcons::ShowOnMap(const SceneObject& view) {
    // Outside the range of FitInView, which therefore sets place and size anew after the map.
    shownScale = -1;
    Vector3 above = Host().Parent()->Position();
    above.y = 4;
    Host().SetPosition(above);
    Host().SetLocalScale({3, 3, 3});
    Host().SetRotation(Quaternion::Looking(-view.Forward()));
}

// Other icons stay as they are, and an unknown name changes nothing.
void CharacterIcons::ShowIcon(std::string iconName, bool show) {
    if (!Host().IsActiveInHierarchy())
        Console::Warning(
            Log::Method(this, "ShowIcon", iconName, show).Message("Object not active, changes may not be visible"),
            this);
    for (auto& icon : Host().Children())
        if (icon->Name() == iconName) return icon->SetActive(show);
}

}
