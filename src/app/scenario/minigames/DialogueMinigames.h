#pragma once

#include "dialogue/nodes/DialogNodeContext.h"

namespace merivo {

/// The question or quiz that is played in place of a line; empty for most.
std::string FindQuizId(const DialogNode& node);

/// Plays the quiz that a line of a dialogue names with its tag, "PlayMinigame:<id>", in place of the line. The id may
/// also be that of a container.
class MinigameDialogNodeContextFactory final : public Shared, public ISingleDialogNodeContextFactory {
    TYPE(MinigameDialogNodeContextFactory, Shared)
public:
    Ref<DialogNodeContext> TryCreate(const Ref<DialogContext>& context, const Ref<DialogNode>& node) override;
};

/// "PlayContainer:<id>"
class MinigameContainerDialogNodeContextFactory final : public Shared, public ISingleDialogNodeContextFactory {
    TYPE(MinigameContainerDialogNodeContextFactory, Shared)
public:
    Ref<DialogNodeContext> TryCreate(const Ref<DialogContext>& context, const Ref<DialogNode>& node) override;
};

}
