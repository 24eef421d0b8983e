#pragma once

#include "minigames/framework/wiki/Article.h"
#include "services/texts/Localizer.h"

namespace merivo {

template <class T>
class Promise;

/// What learners can look up: all articles of the content.
class Wiki : public Shared, public ILocalizable, public std::vector<Ref<Article>> {
    TYPE(Wiki, Shared)
public:
    static constexpr std::string_view ConsumerId = "62DE7033-3076-4D98-A844-46BBA566237A";
    using Articles = std::vector<Ref<Article>>;

    /// Takes the articles of a document in place of those before.
    static Promise<void> Initialize(const std::string& serializedWiki);
    /// Empty until the document has come.
    static const Wiki& Data();

    /// Reads the markup of all articles.
    void Resolve();
    void Localize() override { Resolve(); }

    /// In the learner's language, each once.
    std::vector<std::string> GetCategories() const;
    /// Those with one of the words of a sentence as a keyword, and those of the scenario.
    Articles GetArticles(std::string_view keywords, int scenarioId) const;
    Articles GetArticles(const std::vector<std::string>& articleResourceIds) const;
    /// Those with one of the question's words as a keyword, then those that have all of them somewhere in their title
    /// and keywords, also within longer words: for who has only begun to type. Then those that have them in their text.
    /// If there are none, another ending of the words will do.
    Articles Search(std::string_view question) const;
    Articles GetArticlesInCategory(std::string_view categoryName) const;

private:
    Articles WithAll(const std::vector<std::string>& words) const;
    template <class Predicate>
    Articles Those(Predicate predicate) const;
};

}
