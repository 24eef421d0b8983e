#pragma once

#include "minigames/kinds/swipe/QuickSwipeCard.h"

namespace merivo::portrait {

/// A card with a text. One such card starts the game.
class QuickSwipeButton final : public QuickSwipeCard {
    TYPE(QuickSwipeButton, QuickSwipeCard)

public:
    /// Bounces in, and waits a moment to be read.
    void SetDestination(Vector2 start, Vector2 destination) override {
        Travel(start, destination, {Ease::OutBack}, {Ease::InQuad, 0.2f});
    }
};

}
