#include "npc/characters/CharacterIcons.h"

#include "engine/drawing/Camera.h"
#include "engine/log/Console.h"
#include "engine/scene/SceneObject.h"
#include "foundation/logging/Log.h"
#include "world/player/Player.h"

namespace merivo {

void CharacterIcons::Describe(TypeBuilder<CharacterIcons>& type) { type.Method("ShowIcon", &CharacterIcons::ShowIcon); }

void CharacterIcons::Created() {
    place = Host().LocalPosition();
    for (auto& icon : Host().Children()) icon->SetActive(false);
}

void CharacterIcons::Update() {
    if (!Player::Exists()) return;
    auto camera = Camera::Main();
    if (camera && camera->Host().Forward().y < -0.8f) return ShowOnMap(camera->Host());
    if (std::exchange(isOnMap, false)) {
        Host().SetLocalPosition(place);
        Host().SetLocalScale({1, 1, 1});
    }
    Vector3 way = Player::Instance()->Host().Position() - Host().Position();
    way.y = 0;
    if (way != Vector3()) Host().SetRotation(Quaternion::Looking(way));
}

void CharacterIcons::ShowOnMap(const SceneObject& view) {
    isOnMap = true;
    Vector3 above = Host().Parent()->Position();
    above.y = 4;
    Host().SetPosition(above);
    Host().SetLocalScale({3, 3, 3});
    Host().SetRotation(Quaternion::Looking(-view.Forward()));
}

void CharacterIcons::ShowIcon(std::string iconName, bool show) {
    if (!Host().IsActiveInHierarchy())
        Console::Warning(
            Log::Method(this, "ShowIcon", iconName, show).Message("Object not active, changes may not be visible"),
            this);
    for (auto& icon : Host().Children())
        if (icon->Name() == iconName) return icon->SetActive(show);
}

}
