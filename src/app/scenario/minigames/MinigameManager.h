#pragma once

#include "minigames/framework/Minigamer.h"

namespace merivo {

class MinigameContainer;

/// Plays quizzes in the middle of a scenario: the player waits meanwhile, and the scene is blurred. Promises say
/// whether all was answered fully right, and are never rejected. A quiz that was broken off was not, nor was one of
/// which nothing could be played.
class MinigameManager {
public:
    using Elements = std::vector<Ref<MinigameElementBase>>;

    static Promise<bool> Play(const Elements& minigames);
    /// By their resource ids. Unknown ones are left out, with a warning.
    static Promise<bool> Play(const std::vector<std::string>& minigameResourceIds);
    static Promise<bool> PlayContainer(const std::string& containerResourceId);
    static Promise<bool> PlayContainer(const Ref<MinigameContainer>& container);
    /// Does nothing when none is played.
    static void ForceEnd();
    /// False from the last answer on, while its page is still there.
    static bool IsAsking();

    /// Tells everybody of the result, and hides the panel that it came from.
    static Promise<> HandleMinigameResult(const Ref<MinigameElementResult>& result);
};

}
