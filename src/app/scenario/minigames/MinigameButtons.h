#pragma once

#include "binding/scene/Highlander.h"
#include "minigames/framework/Minigame.h"

namespace merivo {

/// Starts a quiz by chance. Only to be seen while there is a pool to draw from.
class MinigameGuiButton final : public Component {
    TYPE(MinigameGuiButton, Component)
    static void Describe(TypeBuilder<MinigameGuiButton>& type);

public:
    static void SetGlobalActive(bool value);
    void ButtonPressed();

protected:
    void Created() override;
    void Destroyed() override;
};

/// The pool behind all those buttons. Each quiz is drawn once.
class MinigameGuiButtonManager final : public Highlander<MinigameGuiButtonManager> {
    TYPE(MinigameGuiButtonManager, Highlander<MinigameGuiButtonManager>)
    static void Describe(TypeBuilder<MinigameGuiButtonManager>& type);

public:
    using Containers = std::vector<Ref<MinigameContainer>>;

    static void EnableMinigameGUIButton(bool enable);
    void DisableMinigameGUIButton() { EnableMinigameGUIButton(false); }
    void SetupUniversalMinigames(Containers value);
    /// By any of their names. Unknown ones are left out.
    static void SetupUniversalMinigames(const std::vector<std::string>& names);
    void PlayRandomMinigame();
    /// The names of the containers that every run offers.
    static std::vector<std::string> UniversalMinigames();
    void ResetSettings();

protected:
    void OnStart() override;

private:
    void HandleStarted() {
        if (!universalMinigames.empty()) SetupUniversalMinigames(universalMinigames);
    }

    Containers containers;
    std::vector<Ref<MinigameElementBase>> minigames, minigamesHistory;
    bool minigameGuiButtonEnabeled = false;
    std::vector<std::string> universalMinigames;
};

}
