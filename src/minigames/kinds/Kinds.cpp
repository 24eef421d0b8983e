/*
 * Calls the registering function of each kind. The macro also declares it, so a kind needs no
 * header here, but its function has to be defined in this namespace or linking fails.
 */
#include "minigames/kinds/Kinds.h"

namespace merivo {

// `KIND(Ranking)` calls `AddRankingElements`, which stands in `ranking/`.
#define KIND(Name)              \
    void Add##Name##Elements(); \
    Add##Name##Elements()

void AddKinds() {
    KIND(Blanks);
    KIND(Bubbles);
    KIND(Carousel);
    KIND(Chain);
    KIND(Choice);
    KIND(Code);
    KIND(Connect);
    KIND(Dialogue);
    KIND(Hotspot);
    KIND(Info);
    KIND(Ranking);
    KIND(Survey);
    KIND(Swipe);
    KIND(Text);
    KIND(TrueFalse);
}

}
