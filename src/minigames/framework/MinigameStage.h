#pragma once

#include "minigames/framework/content/MinigameElementBase.h"

namespace merivo {

/// What quizzes are played in.
enum class MinigameStage {
    Panels, ///< one for each kind, made for wide screens
    Pages   ///< that follow each other on an upright one
};

/// Takes elements on one of the stages.
class IMinigamePlayer {
    INTERFACE(IMinigamePlayer)
    virtual MinigameStage Stage() const = 0;
    virtual bool CanPlay(const Ref<MinigameElementBase>& element) const = 0;
};

/// Everybody who plays elements now.
class MinigamePlayers {
public:
    static void Enlist(IMinigamePlayer& player);
    static void Suspend(IMinigamePlayer& player);

    /// Where all of these are played: on the stage that the screen is made for, unless more of them can be played on
    /// the other one, or one is to be watched or heard.
    static MinigameStage ChooseStage(const std::vector<Ref<MinigameElementBase>>& elements);
};

}
