#include "npc/Npc.h"

#include "npc/characters/Character.h"
#include "npc/characters/CharacterIcons.h"
#include "npc/characters/Mindset.h"
#include "services/content/ResourceProvider.h"

namespace merivo {

void AddNpc() {
    ResourceProvider::AddReader({"Character", std::string(Character::ConsumerId), "Characters", &Character::Initialize,
                                 "Actor Bundles", &Character::GetResources});

    Types::Add<Character>();
    Types::Add<CharacterIcons>();
    Types::Add<Mindsets>();
    Types::Add<MindsetView>();
}

}
