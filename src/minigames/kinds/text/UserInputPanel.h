/*
 * Gives free text elements a panel type that refuses to run them. Validation passes and clears the
 * error, but handling a request or populating the panel throws.
 */
#pragma once

#include "minigames/framework/MinigameHandlerPanel.h"
#include "minigames/kinds/text/UserInputMinigameElement.h"

namespace merivo {

/// Free texts are asked for on the portrait pages. Here every such element fails.
class UserInputPanel final : public MinigameHandlerPanel<UserInputMinigameElement> {
    TYPE(UserInputPanel, MinigameHandlerPanel<UserInputMinigameElement>)
public:
    bool ValidateElement(const Ref<UserInputMinigameElement>&, std::string& error) override {
        error.clear();
        return true;
    }
    Promise<Result> HandleRequest(const Ref<UserInputMinigameElement>&) override { throw NotImplementedException(); }
    void OnPopulate(const Ref<UserInputMinigameElement>&) override { throw NotImplementedException(); }
    void ForceQuit() override {
        // With no current element there is nothing to quit, and the call returns quietly.
        if (CurrentElement()) throw NotImplementedException();
    }
};

}
