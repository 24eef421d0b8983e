/*
 * Registers the four edges with the type builder under their names, left, top, right, bottom.
 */
#include "engine/math/Insets.h"

#include "engine/types/TypeBuilder.h"

namespace merivo {

void Insets::Describe(TypeBuilder<Insets>& type) {
    type.Field("left", &Insets::left)
        .Field("top", &Insets::top)
        .Field("right", &Insets::right)
        .Field("bottom", &Insets::bottom);
}

}
