/*
 * Keeps the present wiki and answers questions about its articles. Initialize reads a document and
 * swaps the new wiki in, registered with the Localizer so that Localize can resolve the articles.
 * The queries go through Those, which filters in the order of the wiki and shares the articles
 * instead of copying them. They compare with keywords and texts of the present language, so they
 * depend on Resolve having run.
 */
#include "minigames/framework/wiki/Wiki.h"

#include "engine/core/PerRun.h"
#include "engine/promises/Promise.h"
#include "engine/records/XmlConverter.h"
#include "engine/text/Utf8.h"
#include "foundation/extensions/Strings.h"
#include "foundation/logging/Log.h"
#include "services/content/ResourceExceptions.h"

namespace merivo {

namespace {

struct WikiDocument {
    static void Describe(TypeBuilder<WikiDocument>& type) {
        type.Named("Wiki").Field("Article", &WikiDocument::articles).Unwrapped().SkipsBadItems();
    }
    Wiki::Articles articles;
};
PerRun<Ref<Wiki>> present;

}

Promise<> Wiki::Initialize(const std::string& serializedWiki) {
    Console::Log(Log::Message(TypeOf<Wiki>(), "Wiki downloaded!"));
    auto document = XmlConverter::Deserialize<WikiDocument>(serializedWiki);
    // Thrown before anything is replaced, so the wiki before stays in use.
    if (!document) throw InvalidResourceException("The wiki is empty.");
    auto wiki = New<Wiki>();
    wiki->swap(document->articles);
    // The old wiki has to be unregistered while present still refers to it.
    if (*present) Localizer::Unregister(**present);
    *present = wiki;
    Localizer::Register(**present);
    return Promise<>::Resolved();
}

const Wiki& Wiki::Data() {
    // Gives callers an empty wiki rather than null. Initialize replaces the object, so ask again
    // instead of keeping the reference.
    if (!*present) *present = New<Wiki>();
    return **present;
}

void Wiki::Resolve() {
    for (auto& article : *this) article->Resolve();
}

template <class Predicate>
Wiki::Articles Wiki::Those(Predicate predicate) const {
    Articles found;
    std::ranges::copy_if(*this, std::back_inserter(found), [&](auto& article) { return predicate(*article); });
    return found;
}

// Names come in the order in which they first appear, and articles without a category add none.
std::vector<std::string> Wiki::GetCategories() const {
    std::vector<std::string> names;
    for (auto& article : *this)
        if (auto name = article->category.Value(); !name.empty() && std::ranges::find(names, name) == names.end())
            names.push_back(name);
    return names;
}

/// In lower case.
static std::vector<std::string> WordsOf(std::string_view sentence) {
    // Starts with one empty word, so that back() is valid from the first character. Several
    // separators in a row open only one new word, and an empty one at the end is dropped: "Fish,
    // ice?" gives "fish" and "ice", and an empty sentence gives no words.
    std::vector<std::string> words(1);
    for (char c : ToLower(sentence)) {
        if (std::string_view(" .,?").find(c) == std::string_view::npos) words.back() += c;
        else if (!words.back().empty()) words.emplace_back();
    }
    if (words.back().empty()) words.pop_back();
    return words;
}

/// False when all are too short for that.
static bool DropLastLetters(std::vector<std::string>& words) {
    // Counts characters and not bytes, so a letter of several bytes is removed whole. Words of
    // four characters or fewer stay as they are.
    constexpr size_t least = 4;
    bool hasDropped = false;
    for (auto& word : words)
        if (auto letters = ToCharacters(word); letters.size() > least) {
            letters.pop_back();
            word = ToUtf8(letters);
            hasDropped = true;
        }
    return hasDropped;
}

// Letters are dropped only while nothing is found, at most three times. "salaten" becomes "salate"
// in the first round, which "salater" contains. An empty question has no words, which matches
// every article at once.
Wiki::Articles Wiki::Search(std::string_view question) const {
    auto words = WordsOf(question);
    auto found = WithAll(words);
    // Who asks for complaints, or for "salaten", also means an article with "complaint" or "salater".
    constexpr int longestEnding = 3;
    for (int i = 0; i < longestEnding && found.empty() && DropLastLetters(words); i++) found = WithAll(words);
    return found;
}

// Returns three groups in turn: articles with a word as a keyword, those with all words in title
// and keywords, and those with all words in the text. Within a group the order of the wiki is
// kept.
Wiki::Articles Wiki::WithAll(const std::vector<std::string>& words) const {
    auto hasAll = [&](const std::string& text) {
        return std::ranges::all_of(words,
                                   [lower = ToLower(text)](auto& word) { return lower.find(word) != lower.npos; });
    };
    // One word is enough here, but it has to equal a whole keyword. A keyword of two words can't
    // match this way; hasAll finds it instead.
    auto hasKeyword = [&](const Article& article) {
        return std::ranges::any_of(words, [&](auto& word) {
            return std::ranges::find(article.keywordList, word) != article.keywordList.end();
        });
    };
    auto isAbout = [&](const Article& article) {
        // The comma keeps a word from matching across the border: title "Ice" and keyword "berg"
        // don't answer "iceberg", since words never contain commas.
        return hasKeyword(article) || hasAll(article.GetTitle() + "," + article.keywords.Value());
    };
    auto found = Those(isAbout);
    // Short words are part of many others.
    std::ranges::stable_partition(found, [&](auto& article) { return hasKeyword(*article); });
    // Leaves out those found already, so no article comes twice. Tags are removed first, or a
    // search for "title" would match the markup itself.
    auto others = Those([&](auto& article) { return !isAbout(article) && hasAll(WithoutTags(article.text.Value())); });
    found.insert(found.end(), others.begin(), others.end());
    return found;
}

Wiki::Articles Wiki::GetArticles(std::string_view keywords, int scenarioId) const {
    auto words = WordsOf(keywords);
    return Those([&](const Article& article) {
        auto isKeyword = [&](auto& word) {
            return std::ranges::find(article.keywordList, word) != article.keywordList.end();
        };
        // Articles without a scenario have a negative number, and the first test keeps them from
        // matching a caller that passes -1.
        return std::ranges::any_of(words, isKeyword) || (article.scenarioId >= 0 && article.scenarioId == scenarioId);
    });
}

// The result follows the order of the wiki and not that of the ids, and ids without an article are
// passed over.
Wiki::Articles Wiki::GetArticles(const std::vector<std::string>& articleResourceIds) const {
    return Those([&](const Article& article) {
        return std::ranges::find(articleResourceIds, article.resourceId) != articleResourceIds.end();
    });
}

Wiki::Articles Wiki::GetArticlesInCategory(std::string_view categoryName) const {
    return Those([&](const Article& article) { return article.category.Value() == categoryName; });
}

}
