/*
 * Feeds small wiki documents and the wiki of the demo product to Wiki::Initialize and checks what
 * becomes of them: the elements parsed from an article's markup, the texts the article list shows,
 * and the articles found for a question. The parsed wiki is shared state behind Wiki::Data(), so
 * each Initialize that succeeds replaces what the tests before it in the same body looked at.
 * Parsing problems inside an article go to the log, while an empty document throws.
 */
#include "minigames/framework/wiki/Wiki.h"

#include "engine/files/Files.h"
#include "engine/promises/Promise.h"
#include "engine/ui/RichTextUi.h"
#include "minigames/Minigames.h"
#include "minigames/framework/wiki/ArticleList.h"
#include "services/config/App.h"
#include "services/texts/Localizer.h"
#include "support/DemoServer.h"
#include "support/EngineTest.h"
#include "ui/Ui.h"

namespace merivo {

namespace {

using testing::ElementsAre;
using testing::HasSubstr;

struct WikiTest : EngineTest {
    // Article markup travels as text inside XML, so it is escaped here. Ampersands go first, or
    // those of the escaped brackets would be escaped again. The step of 5 is the length of the
    // replacement; without it the search would find the same ampersand forever.
    static std::string Text(const std::string& name, std::string text) {
        for (size_t at = 0; (at = text.find('&', at)) != text.npos; at += 5) text.replace(at, 1, "&amp;");
        for (size_t at; (at = text.find('<')) != text.npos;) text.replace(at, 1, "&lt;");
        return "<" + name + "><Elements><Element><Language>english</Language><Value>" + text +
               "</Value></Element></Elements></" + name + ">";
    }
    // Puts a wiki with this one article in place and returns that article. Use the reference only
    // until the next Read, which replaces the wiki.
    static const Article& Read(const std::string& text, const std::string& title = "Plain") {
        Wiki::Initialize("<Wiki><Article>" + Text("Title", title) + Text("Text", text) + "</Article></Wiki>");
        return *Wiki::Data()[0];
    }
};

TEST_F(WikiTest, MarkupBecomesElements) {
    auto& article = Read(
        "<Title>Greet</Title><Odd/><Text>Say **hello** & <i>smile</i></Text>"
        "<Image name=\"shop\" alignment=\"LEFT\">The <b>shop</b></Image><Image/>"
        "<Video name=\"v\"><VideoText>Watch</VideoText></Video><Link url=\"u\" text=\"More\"/>",
        "<SubTitle>Sub</SubTitle>");
    EXPECT_EQ(article.GetTitle(), "Greet");
    // Title, text, two images, video and link make six; the unknown Odd element is passed over
    // without a trace.
    ASSERT_EQ(article.elements.size(), 6u);
    // Stars become bold tags and the other markup stays, with the ampersand still escaped. The
    // caption of the image below loses its tags instead.
    EXPECT_EQ(As<WikiElementText>(article.elements[1])->text, "Say <b>hello</b> &amp; <i>smile</i>");
    auto image = As<WikiElementImage>(article.elements[2]), plain = As<WikiElementImage>(article.elements[3]);
    EXPECT_EQ(image->imageName + "|" + image->imageText, "shop|The shop");
    EXPECT_EQ(image->alignment, MediaAlignment::Left);
    EXPECT_EQ(plain->alignment, MediaAlignment::Stretch);
    EXPECT_EQ(As<WikiElementVideo>(article.elements[4])->videoText, "Watch");
    EXPECT_EQ(As<WikiElementLink>(article.elements[5])->url, "u");
    EXPECT_EQ(article.titleElements.size(), 1u);

    // A text that doesn't begin with markup yields no elements, even if a tag turns up later in
    // it.
    EXPECT_TRUE(Read("Words, not <Text>markup</Text>").elements.empty());
    // A link without its attributes is reported with the title of the article, and only one of the
    // two texts around it is left.
    EXPECT_EQ(Read("<Text>a</Text><Link/><Text>b</Text>").elements.size(), 1u);
    EXPECT_THAT(TakeLog(), ElementsAre(HasSubstr("Failed parsing wiki article: Plain <Link>")));
    EXPECT_TRUE(Read("<Text>never closed").elements.empty());
    EXPECT_EQ(TakeLog().size(), 1u);
}

TEST_F(WikiTest, ArticlesAreShownAsTheirAuthorsWroteThem) {
    AddUi();
    AddMinigames();
    auto list = scene.Load<ArticleList>(
        R"({"name": "List", "components": ["UiRect", {"type": "ArticleList", "article": "Templates/Gallery/Article"}]})");
    auto texts = [&](const std::string& text, const std::string& title) {
        // The wiki has to be in place before Find, which fills the list from it. The empty search
        // text lets the single article through, and it is then read from the last child of the
        // list.
        Read(text, title);
        list->Find("");
        std::vector<std::string> found;
        for (auto& each : list->Host().Children().back()->FindAllBelow<RichTextUi>()) found.push_back(each->GetText());
        return found;
    };
    // The title in the text takes the place of the article's own title "Fish", which isn't shown.
    // Ampersands reach the screen unescaped.
    EXPECT_THAT(texts("<Title>Fish & chips</Title><Text>**5 > 4** & more</Text>", "Fish"),
                ElementsAre("Fish & chips", "<b>5 > 4</b> & more"));
    EXPECT_THAT(texts("<Text>Cold</Text>", "<SubTitle>Ice & fish</SubTitle>"), ElementsAre("Ice & fish", "Cold"));
    EXPECT_THAT(texts("Keep it cold.", "Fish"), ElementsAre("Fish", "Keep it cold."));
}

TEST_F(WikiTest, StarsMakeWordsBold) {
    // Two pairs of stars on one line enclose bold text. A lone pair stays as it is, and a line
    // break keeps two from matching: in the third case the first pair finds no partner on its
    // line, so the second and third belong together. Nothing between the stars gives an empty bold
    // element.
    for (auto [text, bold] : {std::pair{"**a** and **b**", "<b>a</b> and <b>b</b>"},
                              {"a ** b", "a ** b"},
                              {"**a\nb** c**", "**a\nb<b> c</b>"},
                              {"****", "<b></b>"},
                              {"", ""}})
        EXPECT_EQ(ConvertBold(text), bold);
}

TEST_F(WikiTest, ArticlesAreFoundByTheWordsOfAQuestion) {
    Wiki::Initialize(*Files::Read(DemoServer::DemoProduct() / "content/Wiki.xml"));
    // A reference to the shared wiki, so the checks after the change of language look at the same
    // articles without loading them again.
    auto& wiki = Wiki::Data();
    auto ids = [](const Wiki::Articles& articles) {
        std::string ids;
        for (auto& article : articles) ids += article->resourceId + " ";
        return ids;
    };
    EXPECT_EQ(wiki.size(), 10u);
    for (auto& article : wiki) EXPECT_GT(article->elements.size(), 3u) << article->resourceId;
    // Case and punctuation of the question don't matter, and neither do words that no article
    // knows.
    EXPECT_EQ(ids(wiki.GetArticles("What about NUTS?", -1)), "allergies ");
    EXPECT_EQ(ids(wiki.GetArticles("", 5)), "cold ");
    EXPECT_EQ(ids(wiki.Search("salads")), "cold ") << "its text has the word";
    EXPECT_EQ(ids(wiki.Search("Complaints?")), "complaint ");
    EXPECT_EQ(ids(wiki.Search("bicycles")), "");
    // The result doesn't follow the order of the names asked for, and the unknown "none" is left
    // out silently.
    EXPECT_EQ(ids(wiki.GetArticles(std::vector<std::string>{"queue", "hello", "none"})), "hello queue ");
    EXPECT_THAT(wiki.GetCategories(), ElementsAre("People", "Safe food", "Safe shop", "Till"));
    EXPECT_EQ(ids(wiki.GetArticlesInCategory("Till")), "returns age queue ");
    Localizer::AutoInit();
    App::State::SetLanguage("norwegian");
    EXPECT_EQ(ids(wiki.GetArticles("Hva med nøtter?", -1)), "allergies ");
    // Other forms of the word and capitals lead to the same article; the next check needs capitals
    // beyond ASCII to match as well.
    for (auto* word : {"Salaten", "SALATER"}) EXPECT_EQ(ids(wiki.Search(word)), "cold ") << word;
    EXPECT_TRUE(ids(wiki.Search("ØL")).starts_with("age ")) << "before those with other words that end so";
    EXPECT_EQ(wiki[0]->GetTitle(), "De første ti sekundene");
    // A document that can't be read throws and leaves the ten articles in place.
    EXPECT_THROW(Wiki::Initialize(""), Exception);
    EXPECT_EQ(Wiki::Data().size(), 10u);
}

}

}
