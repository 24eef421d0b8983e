#pragma once

#include "engine/promises/Promise.h"

namespace merivo {

class Character;

namespace portrait {

/// One body that plays many: the character index says whom.
class UniversalActor {
public:
    static bool Plays(const std::string& actorName);
    /// Gives it the clothes, colours and shape of who it is. Resolved when all of that can be seen.
    static Promise<> Dress(const Ref<Character>& character);
};

}

}
