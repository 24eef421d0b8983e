/*
 * Holds one article and turns its localized texts into what lists and searches use. Resolve fills
 * keywordList, elements and titleElements from the present language, so it has to run again when
 * that changes. GetTitle depends on those elements, while the know flag is read from and written
 * to the learner's schedule directly.
 */
#include "minigames/framework/wiki/Article.h"

#include <ranges>

#include "engine/log/Console.h"
#include "foundation/extensions/Strings.h"
#include "services/backend/IPersistentVariables.h"
#include "services/backend/PersistentDataClient.h"
#include "services/backend/User.h"

namespace merivo {

void Article::Describe(TypeBuilder<Article>& type) {
    type.Field("ResourceId", &Article::resourceId)
        .Field("Title", &Article::title)
        .Field("Category", &Article::category)
        .Field("Keywords", &Article::keywords)
        .Field("Priority", &Article::priority)
        .Field("Text", &Article::text)
        .Field("ScenarioId", &Article::scenarioId);
}

void Article::ParseXml(const std::string& markup, WikiElements& list) const {
    try {
        ParseWikiMarkup(markup, list);
    } catch (const Exception& e) {
        // The error ends here, so one broken article doesn't keep others from being resolved.
        Console::Error("Failed parsing wiki article: " + title.Value() + " " + e.Message());
    }
}

void Article::Resolve() {
    // "Fish, Ice" becomes "fish" and "ice". Searches compare whole entries with words in lower
    // case, so both the case and the blanks around a comma have to go.
    keywordList.clear();
    for (auto part : std::views::split(ToLower(keywords.Value()), ','))
        if (std::string_view word(part.begin(), part.end()); !word.empty()) keywordList.emplace_back(Trim(word));
    for (auto [source, list] : {std::pair(&text, &elements), std::pair(&title, &titleElements)}) {
        list->clear(); // it may have been read in another language
        if (const std::string markup = source->Value(); IsWikiMarkup(markup)) ParseXml(markup, *list);
    }
}

std::string Article::GetTitle() const {
    // The first title within the text wins over the title field. Before Resolve there are no
    // elements, and the field is used.
    for (auto& element : elements)
        if (auto found = As<WikiElementTitle>(element)) return found->text;
    return title.Value();
}

bool Article::Know() const { return User::Variables()->Schedule()->GetBool(KnowKey()); }

void Article::SetKnow(bool value) {
    // Writes only a real change, which spares the schedule needless updates.
    if (Know() != value) User::Variables()->Schedule()->SetBool(KnowKey(), value);
}

void Article::SetHasRead(bool value) {
    hasRead = value;
    hasReadUpdated.Invoke();
}

}
