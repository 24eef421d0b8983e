#pragma once

#include "engine/scene/Component.h"
#include "minigames/framework/Minigamer.h"

namespace merivo {

/// Plays quizzes outside of a scenario: in a scene with panels, where buttons call it.
class MinigameTester final : public Component {
    TYPE(MinigameTester, Component)
    static void Describe(TypeBuilder<MinigameTester>& type);

public:
    void PlaySingleGame();
    void PlayContainer();
    /// The first three elements of the container.
    void PlayCustomMadeContainer();
    void ForceQuitMinigames();

    /// Leaves the learner a moment to see how it went, and hides the panel. Rejected when the element was forced to
    /// quit.
    Promise<> HandleMinigameResult(const Minigamer::Result& result);
    Promise<> MinigamesFinishedHandler();
    /// Also writes it down.
    bool AlreadyPlaying();

private:
    Minigamer::ResultHandler Handler();
    void WhenFinished(const Promise<Minigamer::Results>& played);
    void Write(const std::string& text);

    std::string singleGameUniqueName, containerName; ///< or their ids
};

}
