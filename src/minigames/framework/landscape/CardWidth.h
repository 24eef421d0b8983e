#pragma once

#include "engine/ui/UiRect.h"

namespace merivo {

class Tween;

/// Leads a card to the width that a picture of this height needs, with room beside it; it never gets very narrow or
/// wide.
Ref<Tween> FitCardWidth(UiRect& card, float pictureHeight, float aspectRatio, float roomBeside);

}
