#pragma once

#include "engine/events/Event.h"
#include "minigames/framework/wiki/WikiElement.h"
#include "services/texts/LocalizedString.h"

namespace merivo {

/// A page of the wiki. Its title and its text are plain, or markup that begins with an element such as <Title>.
class Article : public Shared {
    TYPE(Article, Shared)
    static void Describe(TypeBuilder<Article>& type);

public:
    /// Finds the keywords, and reads the markup in the learner's language.
    void Resolve();
    /// Adds the elements of a markup to the list. What is broken is logged, and those before it stay.
    void ParseXml(const std::string& markup, WikiElements& list) const;
    /// That of the markup, if it has one.
    std::string GetTitle() const;

    // Kept with the learner's schedule.
    bool Know() const;
    void SetKnow(bool value);
    bool HasRead() const { return hasRead; }
    void SetHasRead(bool value);
    /// Also when it is told again.
    IEngineEvent<>& HasReadUpdated() { return hasReadUpdated; }

    std::string resourceId;
    LocalizedString title, category, keywords, text;
    int priority = 0;
    int scenarioId = -1; ///< negative for none

    std::vector<std::string> keywordList; ///< in lower case
    WikiElements elements, titleElements;

private:
    std::string KnowKey() const { return "know_fc_" + resourceId; }

    bool hasRead = false;
    Event<> hasReadUpdated;
};

}
