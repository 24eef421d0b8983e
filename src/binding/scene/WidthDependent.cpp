/*
 * Compares the rectangle's width with a limit in each frame and shows one of two groups of
 * objects.
 */
#include "binding/scene/WidthDependent.h"

#include "engine/ui/UiRect.h"

namespace merivo {

void WidthDependent::Describe(TypeBuilder<WidthDependent>& type) {
    type.Needs<UiRect>()
        .Field("least", &WidthDependent::least)
        .Field("wide", &WidthDependent::wide)
        .Field("narrow", &WidthDependent::narrow);
}

void WidthDependent::Choose() {
    // The limit itself counts as wide: by default 600 is wide and 599 narrow.
    const bool isWide = Host().Rect()->Size().x >= least;
    for (auto& object : wide) object->SetActive(isWide);
    for (auto& object : narrow) object->SetActive(!isWide);
}

}
