/*
 * Holds a question and the pairs to be joined, with one answer counted for each entry in the list.
 */
#pragma once

#include "minigames/framework/content/MinigameAnswers.h"
#include "minigames/framework/content/MinigameElementBase.h"

namespace merivo {

/// Two that belong together.
class ConnectAnswer : public ResourceData {
    TYPE(ConnectAnswer, ResourceData)
    static void Describe(TypeBuilder<ConnectAnswer>& type);

public:
    // Either may be null; the page lays out a pair only if it has both.
    Ref<CompetenceAnswer> left, right;
};

class ConnectMinigameElement final : public MinigameElementBase {
    TYPE(ConnectMinigameElement, MinigameElementBase)
    static void Describe(TypeBuilder<ConnectMinigameElement>& type);

public:
    int GetNumAnswers() const override { return static_cast<int>(answers.size()); }
    // The entries are null, so this passes on how many pairs there are, not which.
    int FullScore() override { return WorthOf(std::vector<Ref<ResourceElement>>(answers.size())); }
    std::string PageName() const override { return "connect/Page"; }

    LocalizedString question;
    std::vector<Ref<ConnectAnswer>> answers;
};

}
