#pragma once

#include "model/records/ResourceElement.h"
#include "services/texts/LocalizedString.h"

namespace merivo {

class MinigameContainer;

/// One question, card or task of a quiz. Each kind has a folder in `minigames/kinds/`.
class MinigameElementBase : public ResourceElement {
    TYPE(MinigameElementBase, ResourceElement)
    static void Describe(TypeBuilder<MinigameElementBase>& type);

public:
    /// How many answers make up a full result.
    virtual int GetNumAnswers() const = 0;
    /// Those that the highest score of a quiz counts, each by its own worth; none stands for the element itself.
    virtual std::vector<Ref<ResourceElement>> ScoredAnswers() const { return {}; }
    /// What its page gives to whoever does everything right.
    virtual int FullScore();
    /// What its answers are worth where the content doesn't say it: `MinigameSettings` knows that for each group.
    virtual std::string ScoreGroup() const { return "Score"; }
    /// The template of the page that plays it, in `Templates/Minigames/`: "ranking/Page".
    virtual std::string PageName() const = 0;
    /// What places in the scene show for it: the sprite "Minigame_Ranking".
    virtual std::string IconName() const { return "Generic"; }
    /// Whether one of its answers is right, where it has a choice of them.
    virtual bool HasCorrectAnswer() const { return true; }
    /// Its question is to be watched or heard.
    virtual bool HasRecording() const { return false; }
    /// None unless the element has a text of that name.
    virtual std::optional<LocalizedString> GetErrorFeedback() const;
    /// None for elements that are in no container, and once that is gone.
    MinigameContainer* Container() const { return container; }
    static void SetContainer(MinigameElementBase& element, MinigameContainer* container) {
        element.container = container;
    }
    /// For log lines: "'cn-returns' of the quiz 'Goods'".
    std::string Whereabouts() const;
    /// An optional truth value; what is missing is false.
    bool IsMarked(std::string_view key) const { return GetDataOr(key, false); }

    std::string errorFeedbackToken = "ErrorFeedback", uniqueName;

protected:
    MinigameElementBase() = default;
    /// Of right answers.
    int WorthOf(const std::vector<Ref<ResourceElement>>& answers);

private:
    MinigameContainer* container = nullptr;
};

}
