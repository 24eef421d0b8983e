/*
 * Drives the localized texts, pictures, reveal effects, quit button and value highlights of the
 * GUI through small scenes built from JSON. Texts arrive through Texts::HandleTextsReady and the
 * language through App::State, and components already on the screen have to follow both. A test
 * then advances the frames with Step or Run and reads back the neighbouring Text, RichTextUi or
 * Image. Faulty content has to stay visible and leave a line in the log, which TakeLog hands over
 * and empties.
 */
#include "engine/drawing/DrawingTypes.h"
#include "engine/files/Files.h"
#include "engine/resources/Resources.h"
#include "engine/ui/Button.h"
#include "engine/ui/RichTextUi.h"
#include "engine/ui/Text.h"
#include "gui/ApplicationQuitButton.h"
#include "gui/Gui.h"
#include "gui/SpriteCatalog.h"
#include "gui/texts/LocalizedUIText.h"
#include "gui/texts/LocalizedUiImage.h"
#include "gui/texts/RichTextPulses.h"
#include "gui/texts/RichTextRevealEffect.h"
#include "gui/texts/TextSettings.h"
#include "services/config/App.h"
#include "services/texts/Localizer.h"
#include "services/texts/Texts.h"
#include "support/ScreenTest.h"

namespace merivo {

namespace {

using Words = std::vector<std::string>;

// The types have to be registered before a test calls Show, because the JSON names its components
// by string.
struct GuiTextsTest : ScreenTest {
    GuiTextsTest() {
        AddDrawingTypes();
        AddGui();
        Localizer::AutoInit();
    }

    // The entry "odd" has a placeholder that is never closed, so formatting it fails. "points" and
    // "odd" have no Norwegian version.
    static void LoadTexts() {
        Texts::HandleTextsReady(R"(<Texts>
            <Text id="ok"><english>ready, go</english><norwegian>åpne</norwegian></Text>
            <Text id="points"><english>{0} points</english></Text>
            <Text id="odd"><english>{1} of {0</english></Text></Texts>)");
    }
    // The second argument is the type of the text component beside the label, so one helper covers
    // both Text and RichTextUi. That component starts with the text "ok", and the label has gone
    // through one frame when the caller gets it.
    Ref<LocalizedUIText> Label(const std::string& settings, const std::string& text = "Text") {
        auto label = Show<LocalizedUIText>(R"({"name": "Label", "components": [{"type": ")" + text +
                                           R"(", "text": "ok"}, {"type": "LocalizedUIText", )" + settings + "}]}");
        Step();
        return label;
    }
};

TEST_F(GuiTextsTest, TextsFollowTheLanguage) {
    auto plain = Label(R"("token": "ok")"),
         authored = Label(R"("useTextAsToken": true, "toUpper": true)", "RichTextUi");
    // The token "OK" has to find the entry "ok", so the lookup ignores case. The first character
    // of the finished "<ready, go>" is "<", therefore raising the first character leaves the small
    // r as it is.
    auto formatted = Label(R"("token": "OK", "formatString": "<{0}>", "upperCaseFirstCharacter": true)");
    // Until texts have arrived, the authored text stays in place.
    EXPECT_EQ(plain->Text(), "ok");
    LoadTexts();
    EXPECT_EQ(plain->Text(), "ready, go");
    EXPECT_EQ(authored->Text(), "READY, GO");
    EXPECT_EQ(formatted->Text(), "<ready, go>");
    // No frame passes between the change of language and the checks, so labels have to update
    // within this call.
    App::State::SetLanguage("norwegian");
    EXPECT_EQ(plain->Text(), "åpne");
    // The first letter takes two bytes in UTF-8, so raising it byte by byte as ASCII would leave
    // it small.
    EXPECT_EQ(authored->Text(), "ÅPNE");
    EXPECT_EQ(formatted->Text(), "<åpne>");
    // This removes the label but not its host. The Text beside it is read at the end and still has
    // to say "åpne" after the switch to English, which shows that a destroyed label no longer
    // reacts.
    Destroy(plain);
    Step();
    App::State::SetLanguage("english");
    EXPECT_EQ(plain->Host().GetComponent<Text>()->GetText(), "åpne");
}

TEST_F(GuiTextsTest, WhatIsMissingOrBrokenShowsAsItIs) {
    LoadTexts();
    // "none" has no entry, so the label falls back to the mobile token. A successful fallback is
    // no error and leaves the log empty.
    auto label = Label(R"("token": "none", "mobileToken": "ok")");
    EXPECT_EQ(label->Text(), "ready, go");
    EXPECT_EQ(TakeLog(), Words{});
    // With neither token known, the first token itself is shown, and the log names both.
    EXPECT_EQ(Label(R"("token": "none", "mobileToken": "nor this")")->Text(), "none");
    EXPECT_THAT(TakeLog(), testing::Contains("Missing tokens: 'none' and 'nor this'"));
    // The format string never closes its second placeholder. The label then shows the bare text
    // and logs this once.
    EXPECT_EQ(Label(R"("token": "ok", "formatString": "{0} {1")")->Text(), "ready, go");
    EXPECT_EQ(TakeLog().size(), 1u);

    label = Label(R"("token": "points")");
    label->FormatInjectValue("12");
    EXPECT_EQ(label->Text(), "12 points");
    // The new value goes into the stored "{0} points" again. Formatting the shown "12 points"
    // would change nothing, as its placeholder is gone.
    label->FormatInjectValue("13");
    EXPECT_EQ(label->Text(), "13 points");
    label->SetToken("odd");
    label->FormatInjectValue("14");
    EXPECT_EQ(label->Text(), "{1} of {0");
    EXPECT_EQ(TakeLog().size(), 1u);
}

TEST_F(GuiTextsTest, TextsThatNobodyHasSeenYetCanBeChanged) {
    LoadTexts();
    // The object is inactive from the start, so its components are called before they have ever
    // been in use. The injected value still has to arrive, and neither effect may leave the text
    // cut or tinted.
    auto label = Show<LocalizedUIText>(R"({"name": "Points", "active": false, "components": [
        {"type": "RichTextUi", "color": "white"}, {"type": "LocalizedUIText", "token": "points"},
        "RichTextRevealEffect", "ColorRichTextEffect"]})");
    label->FormatInjectValue("12");
    label->GetComponent<RichTextRevealEffect>()->RevealCurrent();
    label->GetComponent<ColorRichTextEffect>()->OnChanged();
    Run(0.1);
    EXPECT_EQ(label->Text(), "12 points");
    EXPECT_EQ(label->GetComponent<RichTextUi>()->GetColor(), Color::White());
}

TEST_F(GuiTextsTest, PicturesAreFoundByLanguageAndByName) {
    auto image = Show<LocalizedUiImage>(R"({"name": "Flag", "components": [{"type": "Image", "sprite": "Icons/Star"},
        {"type": "LocalizedUiImage", "localizedImages": [["norwegian", "Icons/Lock"], ["English", "Icons/Chat"]]}]})");
    Step();
    // Reads the name afresh on each call, as the Image gets another sprite when the language
    // changes.
    auto shown = [&] { return image->GetComponent<Image>()->GetSprite()->Name(); };
    const std::string star = shown();
    App::State::SetLanguage("norwegian");
    EXPECT_NE(shown(), star);
    App::State::SetLanguage("english");

    // This test loads no SpriteCatalog. The lookup then gives an empty result instead of throwing.
    EXPECT_FALSE(SpriteCatalog::GetSprite("Star"));
}

TEST_F(GuiTextsTest, ContentNamesItsPictures) {
    const std::string folder = Files::DataFolder() + "/package";
    Files::Write(folder + "/Config/Signs.json",
                 R"({"spriteEntries": [["winner", "Icons/Trophy"], ["", "Icons/Star"]]})");
    Files::Write(folder + "/Config/More.json",
                 R"({"spriteEntries": [["winner", "Icons/Crown"], ["Winner", "Icons/Lock"]]})");
    // Once the folder is added, its files are found by their path within it and without the
    // extension, as in "Config/Signs".
    Resources::AddFolder(folder);
    scene.Load(R"({"name": "Catalog", "components": [{"type": "SpriteCatalog",
        "spriteAssetCollections": ["Config/Signs", "Config/More"]}]})");
    // "winner" stands in both collections and "Winner" differs only in case, yet one message is
    // expected. The first entry keeps the name, so the trophy is found below.
    EXPECT_EQ(TakeLog(), Words{"Multiple registrations on name: winner"});
    EXPECT_EQ(SpriteCatalog::GetSprite("WINNER"), Resources::Load<Sprite>("Icons/Trophy"));
    auto star = Resources::Load<Sprite>("Icons/Star");
    EXPECT_EQ(SpriteCatalog::GetSprite(star->Name()), star);
    EXPECT_FALSE(SpriteCatalog::GetSprite("loser"));
}

TEST_F(GuiTextsTest, AButtonEndsTheApp) {
    // The JSON lists no Button, yet one is asked for below, so the quit component has to provide
    // it.
    auto quit = Show<ApplicationQuitButton>(R"({"name": "Quit", "components": ["Image", "ApplicationQuitButton"]})");
    Step();
    EXPECT_FALSE(Engine::IsQuitting());
    quit->GetComponent<Button>()->OnSubmit();
    EXPECT_TRUE(Engine::IsQuitting());
}

TEST_F(GuiTextsTest, ATextIsRevealedBitByBit) {
    auto effect = Show<RichTextRevealEffect>(R"({"name": "Line", "rect": {"sizeDelta": [300, 100]},
        "components": ["RichTextUi", "RichTextRevealEffect"]})");
    auto text = effect->GetComponent<RichTextUi>();
    int count = 0;
    effect->OnTextRevealCompleted().AddListener([&] { count++; });
    effect->RevealText(std::string(40, 'a'));
    EXPECT_EQ(text->MaxVisibleCharacters(), 0);
    // The reveal runs at about 40 characters a second, so half a second shows 20 of the 40.
    Run(0.5);
    EXPECT_NEAR(text->MaxVisibleCharacters(), 20, 1);
    // A new text ends the running reveal, which counts as completed before the new one starts
    // again from 0 visible characters. Five characters then need 0.125 s, less than the 0.2 s that
    // follow.
    effect->RevealText("Hello");
    EXPECT_EQ(count, 1);
    EXPECT_EQ(text->MaxVisibleCharacters(), 0);
    Run(0.2);
    EXPECT_EQ(count, 2);
    EXPECT_EQ(text->MaxVisibleCharacters(), 99999);
    effect->RevealText("");
    EXPECT_EQ(count, 3);
    effect->RevealText("Half");
    Step();
    effect->Host().SetActive(false);
    effect->RevealText("Unseen");
    EXPECT_EQ(count, 4) << "what nobody sees is told at once, and doesn't end the running one";
    effect->Host().SetActive(true);
    // "Half" was still running when its host was switched off, so it is this call that ends it and
    // raises the count to 5.
    effect->RevealText("Cut");
    EXPECT_EQ(count, 5);
    // Destroying the effect in the middle of a reveal has to lift the limit, or the text would
    // stay cut for good.
    Destroy(effect);
    Run(0.2);
    EXPECT_EQ(text->MaxVisibleCharacters(), 99999);
}

TEST_F(GuiTextsTest, TheEndOfATextCanBeginTheNext) {
    auto effect = Show<RichTextRevealEffect>(R"({"name": "Line", "rect": {"sizeDelta": [300, 100]},
        "components": ["RichTextUi", "RichTextRevealEffect"]})");
    auto text = effect->GetComponent<RichTextUi>();
    effect->OnTextRevealCompleted().AddOneTimeListener([&] { effect->RevealText(std::string(20, 'b')); });
    effect->RevealText(std::string(8, 'a'));
    // The 8 characters take 0.2 s and the listener then starts the next text. The remaining 0.25 s
    // reveal 10 of its 20 characters.
    Run(0.45);
    EXPECT_EQ(text->GetText().front(), 'b');
    EXPECT_NEAR(text->MaxVisibleCharacters(), 10, 2);

    // Somebody is faster than the listener.
    effect->OnTextRevealCompleted().AddOneTimeListener([&] { effect->RevealText("short"); });
    // The text of b's is still running, so this call completes it and the listener asks for
    // "short" from inside the call. The outer request has to win: after 0.5 s, 20 of its 40
    // characters are visible.
    effect->RevealText(std::string(40, 'c'));
    // Added after the call, so it misses the completion of the b's and would catch an early end of
    // the c's.
    effect->OnTextRevealCompleted().AddListener([] { ADD_FAILURE() << "not before its end"; });
    Run(0.5);
    EXPECT_EQ(text->GetText().front(), 'c');
    EXPECT_NEAR(text->MaxVisibleCharacters(), 20, 2);
}

TEST_F(GuiTextsTest, ANewValueIsPointedOutForAMoment) {
    auto bulge = Show<BulgeRichTextEffect>(R"({"name": "Score", "components": [{"type": "RichTextUi", "fontSize": 20,
        "color": "white"}, {"type": "BulgeRichTextEffect", "easing": "Linear"},
        {"type": "ColorRichTextEffect", "easing": "Linear", "duration": 0.4, "targetColor": "#FF0000"}]})");
    auto text = bulge->GetComponent<RichTextUi>();
    auto color = bulge->GetComponent<ColorRichTextEffect>();
    bulge->OnChanged();
    color->OnChanged();
    // The colour goes to red and back within 0.4 s. After 0.1 s it is halfway there, so green has
    // dropped from 1 to 0.5.
    Run(0.1);
    float size = text->FontSize();
    EXPECT_NEAR(size, 22.7, 0.5);
    EXPECT_NEAR(text->GetColor().g, 0.5, 0.1);
    bulge->OnChanged(); // too soon
    bulge->SetEnabled(false);
    bulge->SetEnabled(true);
    Step();
    // The size goes on growing, so neither the second OnChanged nor switching the effect off and
    // on started it again from 20.
    EXPECT_GT(text->FontSize(), size);
    Run(0.35);
    // The effect has to end at the authored size, or repeated changes would add up.
    EXPECT_NEAR(text->FontSize(), 20, 1e-3);
    EXPECT_EQ(text->GetColor(), Color::White());
}

TEST(TextSettingsTest, PlainAndRichTextsMeanTheSame) {
    for (auto anchor : {TextAnchor::UpperLeft, TextAnchor::MiddleCenter, TextAnchor::LowerRight})
        EXPECT_EQ(AsTextAnchor(AsTextAlignmentOptions(anchor)), anchor);
    // Plain anchors know no justified text, which becomes centred, and no baseline, which becomes
    // the lower edge. Flush has no counterpart and throws.
    EXPECT_EQ(AsTextAnchor({HorizontalAlignment::Justified, VerticalAlignment::Top}), TextAnchor::UpperCenter);
    EXPECT_EQ(AsTextAnchor({HorizontalAlignment::Left, VerticalAlignment::Baseline}), TextAnchor::LowerLeft);
    EXPECT_THROW(AsTextAnchor({HorizontalAlignment::Flush, VerticalAlignment::Top}), ArgumentOutOfRangeException);
    // The plain style keeps the bold part and drops the upper case.
    EXPECT_EQ(AsFontStyle(FontStyles::Bold | FontStyles::UpperCase), FontStyle::Bold);
    EXPECT_EQ(AsFontStyles(FontStyle::BoldAndItalic), FontStyles::BoldAndItalic);
    // The two directions differ: one turns an ellipsis into truncation, the other refuses it.
    EXPECT_EQ(AsVerticalWrapMode(TextOverflow::Ellipsis), TextOverflow::Truncate);
    EXPECT_THROW(AsTextOverflowModes(TextOverflow::Ellipsis), ArgumentOutOfRangeException);
}

TEST_F(GuiTextsTest, ScreensTurnRoundForWhoReadsFromRightToLeft) {
    auto screen = Show(R"({"name": "Menu", "components": ["TurnsWithLanguage"]})")->Rect();
    // Norwegian comes after Arabic to show that the mirroring is also taken back.
    for (auto& [language, isTurned] : {std::pair("english", false), {"arabic", true}, {"norwegian", false}}) {
        App::State::SetLanguage(language);
        EXPECT_EQ(screen->MirrorsContent(), isTurned) << language;
    }
    TakeLog(); // of cultures
}

}

}
