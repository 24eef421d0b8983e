#include "app/gallery/WikiPage.h"

#include "app/gallery/Documents.h"
#include "engine/ui/Image.h"
#include "engine/ui/RichTextUi.h"
#include "minigames/framework/wiki/Wiki.h"
#include "services/content/VersionedResources.h"

namespace merivo {

void WikiPage::Describe(TypeBuilder<WikiPage>& type) {
    type.Field("list", &WikiPage::list).Field("article", &WikiPage::article).Method("Find", &WikiPage::Find);
}

void WikiPage::Started() {
    ReadDocuments({"Wiki"})
        .Then(this, [this] { Find(""); })
        .Catch<CancelledException>([] {}) // somebody has left the page
        .Catch([](const std::exception_ptr& problem) { Console::Exception(problem); });
}

void WikiPage::Find(std::string question) {
    for (auto& card : std::vector(list->Children())) Destroy(card);
    for (auto& found : question.empty() ? Wiki::Data().articles : Wiki::Data().GetArticles(question, -1)) Add(*found);
}

void WikiPage::Add(const Article& shown) {
    auto card = Instantiate(article, list.Get());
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
        else if (auto link = As<WikiElementLink>(element)) add("Text", "<u>" + link->text + "</u>");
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
