/*
 * Feeds small XML documents to the texts service and checks what comes out for a token, a language
 * and a fallback. Texts asked for before a document arrives wait as promises; HandleTextsReady
 * settles them and replaces what was there, unless the document can't be used. The language is
 * state of the app, so most results depend on the last SetLanguage before them. Reading the log
 * also empties it, so each check of the log covers what happened since the one before.
 */
#include "binding/ObservableComponent.h"
#include "engine/records/XmlConverter.h"
#include "foundation/extensions/Culture.h"
#include "services/config/App.h"
#include "services/texts/Languages.h"
#include "services/texts/LocalizedString.h"
#include "services/texts/LocalizedText.h"
#include "services/texts/Localizer.h"
#include "services/texts/Texts.h"
#include "support/EngineTest.h"

namespace merivo {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

// Each entry has its own peculiarity: the first has both languages, the second is named by key
// instead of id, lacks norwegian and has an escaped character, the third has a child element
// within its text and a CDATA section.
constexpr const char* Document = R"(<?xml version="1.0"?><Texts>
    <Text id="btn_ok"><english>OK</english><norwegian>Greit</norwegian></Text>
    <Text key="only_english"><english>Fish &amp; chips</english></Text>
    <Text id="odd"><english>Before<b>bold</b>after</english><norwegian><![CDATA[hidden]]></norwegian></Text>
</Texts>)";

struct TextsTest : EngineTest {};

TEST_F(TextsTest, ATextIsFoundInTheLanguageElseInTheFallbackElseItsTokenShows) {
    App::State::SetLanguage("norwegian");
    // Both are asked for before the document is there and stay pending. The first is settled in
    // the language of the moment, the second fails because the document lacks its token.
    auto early = Texts::GetEventually("btn_ok"), never = Texts::GetEventually("nothing");
    // Tokens are compared without regard to case, and waiting calls for the same text share one
    // promise. Another language makes it another text.
    EXPECT_EQ(Texts::GetEventually("BTN_OK"), early) << "all who wait for one text";
    EXPECT_NE(Texts::GetEventually("btn_ok", "english"), early);
    EXPECT_EQ(Texts::Get("btn_ok"), "btn_ok");
    EXPECT_THAT(TakeLog(), ElementsAre("Texts.TryGet(String : btn_ok) ~ Texts not loaded yet."));
    Texts::HandleTextsReady(Document);
    EXPECT_EQ(early.Value(), "Greit");
    EXPECT_EQ(TypeNameOf(never.MarkHandled().Error()), "TokenNotFoundException");
    LogsOnly({"Token nothing not found"});

    EXPECT_EQ(Texts::Get("BTN_ok"), "Greit");
    EXPECT_EQ(Texts::Get("btn_ok", "English"), "OK");
    EXPECT_EQ(Texts::Get("only_english"), "Fish & chips");
    // The text ends where the first child element begins, so neither bold nor after is part of it.
    EXPECT_EQ(Texts::Get("odd"), "Before");
    // Asking for a language by name misses silently; without one the search goes on to the
    // fallback, and a miss there is logged.
    EXPECT_EQ(Texts::Get("nothing", "english"), "nothing");
    EXPECT_THAT(TakeLog(), IsEmpty());
    EXPECT_EQ(Texts::Get("nothing"), "nothing");
    EXPECT_THAT(TakeLog(), ElementsAre("Token nothing not found, while using fallback language english"));
    // With this configuration english no longer stands in for the missing norwegian text, and the
    // token shows.
    App::Config::SetConfig("Acme", "Demo", "", false, false, false, "");
    EXPECT_EQ(Texts::Get("only_english"), "only_english") << "a build without a fallback";
    LogsOnly({"Fallback language not found: "});
}

TEST_F(TextsTest, ABrokenDocumentLeavesTheOneBeforeInUse) {
    Texts::HandleTextsReady(Document);
    // Two ways to be unusable: the first isn't complete XML, the second is well-formed but holds
    // no texts. Both throw before the texts in use are touched.
    EXPECT_THROW(Texts::HandleTextsReady("<Texts><Text id="), XmlException);
    EXPECT_THROW(Texts::HandleTextsReady("<html><body>Welcome to our hotel</body></html>"), FormatException);
    EXPECT_EQ(Texts::Get("btn_ok"), "OK");
    // No entry has german. That is logged without an exception, and btn_ok still comes from the
    // english fallback. The first line of the log stems from the cut document above.
    App::State::SetLanguage("german");
    Texts::HandleTextsReady(Document);
    EXPECT_THAT(TakeLog(), ElementsAre(HasSubstr("It has no end"), "Couldn't parse texts! german"));
    EXPECT_EQ(Texts::Get("btn_ok"), "OK");
}

TEST_F(TextsTest, ABrokenTagCostsOneText) {
    std::string broken = Document;
    // The closing tag is 12 characters long and its first occurrence is in btn_ok, so the other
    // two entries stay whole.
    broken.replace(broken.find("</norwegian>"), 12, "</norwegia>");
    Texts::HandleTextsReady(broken);
    EXPECT_THAT(TakeLog(), ElementsAre(HasSubstr("<Text id=\"btn_ok\"> in line 2 is left out")));
    EXPECT_EQ(Texts::Get("only_english"), "Fish & chips");
    EXPECT_EQ(Texts::Get("odd"), "Before");
    EXPECT_EQ(Texts::Get("btn_ok"), "btn_ok");
    // Half a document is refused altogether, unlike one with a single bad entry, and the log then
    // names both places.
    EXPECT_THROW(Texts::HandleTextsReady(broken.substr(0, broken.size() / 2)), XmlException);
    EXPECT_THAT(TakeLog(), testing::SizeIs(2)) << "the broken one, and the one that was cut";
}

TEST_F(TextsTest, ATextWithABrokenPlaceShowsAsItStands) {
    Texts::HandleTextsReady(R"(<Texts><Text id="good"><english>Hi {0}</english></Text>
                                      <Text id="bad"><english>Hi {0</english></Text></Texts>)");
    EXPECT_EQ(Texts::GetFilled("good", {"Kari"}), "Hi Kari");
    // The brace isn't closed, so there is no place for the name; the text is shown unfilled and
    // the log says which one it was.
    EXPECT_EQ(Texts::GetFilled("bad", {"Kari"}), "Hi {0");
    EXPECT_THAT(TakeLog(), ElementsAre(HasSubstr("The text 'bad' can't be filled in")));
}

TEST_F(TextsTest, NamesAndNumbersKeepTheirOrderInSentencesFromRightToLeft) {
    Texts::HandleTextsReady(R"(<Texts><Text id="call"><english>Call {0}</english><arabic>اتصل {0}</arabic></Text>
                                      <Text id="left"><arabic>{0}% اليوم</arabic></Text></Texts>)");
    EXPECT_EQ(Texts::GetFilled("call", {"+47 22 12"}), "Call +47 22 12");
    App::State::SetLanguage("arabic");
    // The two characters around the number isolate its direction. Without them a right-to-left
    // sentence would show the groups 47, 22 and 12 in reverse order. The plain 60 below gets none,
    // and neither does the english sentence above.
    EXPECT_EQ(Texts::GetFilled("call", {"+47 22 12"}), "اتصل \u2068+47 22 12\u2069");
    EXPECT_EQ(Texts::GetFilled("left", {"60"}), "60% اليوم");
}

TEST_F(TextsTest, LocalizedStringsFollowTheLanguage) {
    auto text = *XmlConverter::Deserialize<LocalizedString>(R"(<LocalizedString><Elements>
        <Element><Language>norwegian</Language><Value>Hei</Value></Element>
        <Element><Language>english</Language><Value>Hi</Value></Element></Elements></LocalizedString>)");
    // The case of the language doesn't matter, and german, which has no element, gets the english
    // one.
    for (auto [language, value] : {std::pair("Norwegian", "Hei"), {"english", "Hi"}, {"german", "Hi"}}) {
        App::State::SetLanguage(language);
        EXPECT_EQ(text.Value(), value);
    }
    // This takes the english element away while the language is still german from the last round.
    // With neither the language nor the fallback at hand, the one that is left is used.
    text.elements.pop_back();
    EXPECT_EQ(text.Value(), "Hei");
    EXPECT_EQ(LocalizedString().Value(), "");
    EXPECT_EQ(LocalizedText("  ").Localized(), "");
}

// A component with one bound text. The name given to Set is the one under which Describe registers
// the property.
class Sign : public ObservableComponent {
    TYPE(Sign, ObservableComponent)
    static void Describe(TypeBuilder<Sign>& type) { type.Property("Title", &Sign::Title); }

public:
    std::string Title() const { return title; }
    void SetTitle(const std::string& token) { title.Set(this, token, "Title"); }
    LocalizedTextObservable title;
};

TEST_F(TextsTest, WhatIsOnTheScreenFollowsTheLanguage) {
    // Without this nothing would pass a change of the language on to the observable texts.
    Localizer::AutoInit();
    auto sign = Object("Sign")->AddComponent<Sign>();
    std::vector<std::string> shown;
    sign->title.Subscribe([&](const std::string& text) { shown.push_back(text); });
    sign->SetTitle("btn_ok");
    // No document has been loaded yet, so the token itself is shown for now.
    EXPECT_EQ(shown.back(), "btn_ok");
    Texts::HandleTextsReady(Document);
    App::State::SetLanguage("norwegian");
    EXPECT_EQ(shown.back(), "Greit");
    // Numbers follow too: norwegian has a decimal comma.
    EXPECT_EQ(Culture::ToText(2.5f), "2,5");

    // A destroyed component must not hear of later changes. The list is emptied first, so anything
    // in it afterwards came from the dead sign.
    DestroyNow(sign);
    shown.clear();
    App::State::SetLanguage("Klingon");
    EXPECT_THAT(shown, IsEmpty());
    EXPECT_THAT(TakeLog(), ElementsAre(HasSubstr("No culture-bridge for Klingon")));
}

TEST_F(TextsTest, PeopleOfALocaleReadTheTextsOfItsLanguage) {
    // The region may be one of several, the case doesn't matter, a script may stand in the middle
    // as in zh-Hans-CN, and a language of three letters may come alone.
    for (auto [locale, language] : {std::pair("en-GB", "english"),
                                    {"en-AU", "english"},
                                    {"NB-no", "norwegian"},
                                    {"nn-NO", "norwegian"},
                                    {"zh-Hans-CN", "chinese"},
                                    {"fil", "tagalog"},
                                    {"ar", "arabic"},
                                    {"th", "thai"}})
        EXPECT_EQ(Languages::OfLocale(locale), language) << locale;
    for (auto* unknown : {"xx-XX", "", "e"}) EXPECT_THROW(Languages::OfLocale(unknown), ArgumentException) << unknown;
    EXPECT_EQ(Languages::GetLocaleFromName("norwegian"), "nb-NO");
    // This direction does look at the case, and a miss gives no value and a line in the log where
    // OfLocale throws.
    EXPECT_EQ(Languages::GetLocaleFromName("Norwegian"), std::nullopt);
    LogsOnly({"Unable to find locale for language name: Norwegian"});
}

}

}
