/*
 * Builds a card for each article it is given, out of a template whose named parts stand for the
 * kinds of elements. Find asks the wiki and passes the result to Show, which clears the old cards
 * and calls Add for each article. Add copies one part per element in reading order, so the order
 * of its calls is the order on the card.
 */
#include "minigames/framework/wiki/ArticleList.h"

#include "engine/ui/Image.h"
#include "engine/ui/RichTextUi.h"
#include "services/content/VersionedResources.h"

namespace merivo {

void ArticleList::Describe(TypeBuilder<ArticleList>& type) {
    type.Field("article", &ArticleList::article)
        .Field("nothing", &ArticleList::nothing)
        .Method("Find", &ArticleList::Find, {"question"});
}

void ArticleList::Show(const Wiki::Articles& articles) {
    // Loops over a copy of the children, so that destroying them can't disturb the loop.
    // Everything below the host goes, so the template and the notice have to stand elsewhere.
    for (auto& card : std::vector(Host().Children())) Destroy(card);
    for (auto& each : articles) Add(*each);
    if (nothing) nothing->SetActive(articles.empty());
}

void ArticleList::Find(std::string question) { Show(Wiki::Data().Search(question)); }

/// Texts with tags are kept as markup, which names some characters.
static std::string AsShown(std::string text) {
    // The search goes on behind each replaced character, so nothing is decoded twice: "&amp;gt;"
    // becomes "&gt;" and stays so.
    for (auto [name, character] : {std::pair{"&gt;", ">"}, {"&amp;", "&"}})
        for (size_t at = 0; (at = text.find(name, at)) != text.npos; at++)
            text.replace(at, std::strlen(name), character);
    return text;
}

void ArticleList::Add(const Article& shown) {
    auto card = Instantiate(article, &Host());
    // Copies the card's part of that name below the card and fills its text. The copied part may
    // be inactive in the template, hence the inclusive search and the activation.
    auto add = [&](const char* kind, const std::string& text) {
        auto part = Instantiate(card->Find(kind), card.Get());
        part->FindBelow<RichTextUi>(Inactive::Include)->SetText(text);
        part->SetActive(true);
        return part;
    };
    auto show = [&](const Ref<WikiElement>& element) {
        if (auto title = As<WikiElementTitle>(element)) add("Title", AsShown(title->text));
        else if (auto subTitle = As<WikiElementSubTitle>(element)) add("SubTitle", AsShown(subTitle->text));
        else if (auto text = As<WikiElementText>(element)) add("Text", AsShown(text->text));
        else if (auto link = As<WikiElementLink>(element))
            add("Text", "<link=\"" + link->url + "\">" + link->text + "</link>");
        else if (auto video = As<WikiElementVideo>(element)) add("Text", video->videoText);
        else if (auto image = As<WikiElementImage>(element)) {
            auto picture = add("Image", image->imageText)->FindBelow<Image>(Inactive::Include);
            // The caption shows at once, and the picture follows when its sprite has loaded.
            VersionedSprite::Get(image->imageName).Then(picture.Get(), [picture = picture.Get()](auto& sprite) {
                picture->SetSprite(sprite);
            });
        }
    };
    // Its text can be plain, and then has no title of its own.
    if (std::ranges::none_of(shown.elements, [](auto& element) { return !!As<WikiElementTitle>(element); })) {
        // A title field with markup has been read into elements and is shown through them; its raw
        // value would show the tags.
        if (shown.titleElements.empty()) add("Title", shown.title.Value());
        else std::ranges::for_each(shown.titleElements, show);
    }
    std::ranges::for_each(shown.elements, show);
    // Plain text has left no elements behind, so it is added here. Markup has been shown by the
    // line above.
    if (const std::string text = shown.text.Value(); !text.empty() && !IsWikiMarkup(text)) add("Text", text);
}

}
