#include "minigames/framework/wiki/ArticleList.h"

#include "engine/ui/Image.h"
#include "engine/ui/RichTextUi.h"
#include "services/content/VersionedResources.h"

namespace merivo {

void ArticleList::Describe(TypeBuilder<ArticleList>& type) {
    type.Field("article", &ArticleList::article).Method("Find", &ArticleList::Find);
}

void ArticleList::Show(const Wiki::Articles& articles) {
    for (auto& card : std::vector(Host().Children())) Destroy(card);
    for (auto& each : articles) Add(*each);
}

void ArticleList::Find(std::string question) { Show(Wiki::Data().Search(question)); }

void ArticleList::Add(const Article& shown) {
    auto card = Instantiate(article, &Host());
    auto add = [&](const char* kind, const std::string& text) {
        auto part = Instantiate(card->Find(kind), card.Get());
        part->FindBelow<RichTextUi>(Inactive::Include)->SetText(text);
        part->SetActive(true);
        return part;
    };
    for (auto& element : shown.elements) {
        if (auto title = As<WikiElementTitle>(element)) add("Title", title->text);
        else if (auto subTitle = As<WikiElementSubTitle>(element)) add("SubTitle", subTitle->text);
        else if (auto text = As<WikiElementText>(element)) add("Text", text->text);
        else if (auto link = As<WikiElementLink>(element))
            add("Text", "<link=\"" + link->url + "\">" + link->text + "</link>");
        else if (auto video = As<WikiElementVideo>(element)) add("Text", video->videoText);
        else if (auto image = As<WikiElementImage>(element)) {
            auto picture = add("Image", image->imageText)->FindBelow<Image>(Inactive::Include);
            VersionedSprite::Get(image->imageName).Then(picture.Get(), [picture = picture.Get()](auto& sprite) {
                picture->SetSprite(sprite);
            });
        }
    }
}

}
