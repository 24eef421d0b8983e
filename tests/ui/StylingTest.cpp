/*
 * Gives a small page style sheets as text and reads back what its objects look like. ShowCard
 * builds the page and keeps its source; Style hands a sheet to that source and runs one frame, in
 * which the Frondler applies the rules to the elements. The tests then compare colours, fonts,
 * opacity and the log. Styles stay on the objects from one sheet to the next, so several checks
 * build on what an earlier sheet left behind.
 */
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/CornerImage.h"
#include "engine/ui/RichTextUi.h"
#include "engine/ui/Text.h"
#include "support/ScreenTest.h"
#include "ui/Ui.h"
#include "ui/components/XuiButton.h"
#include "ui/styling/EnumExtensions.h"
#include "ui/styling/FrondleElement.h"
#include "ui/styling/Frondler.h"
#include "ui/styling/HtmlColorUtility.h"
#include "ui/styling/SelectorTree.h"
#include "ui/styling/Styler.h"
#include "ui/styling/ThemeSheet.h"

namespace merivo {

namespace {

using testing::ElementsAre;
using testing::HasSubstr;

// The members page and source are empty until ShowCard has run, so it must come before Style,
// Part, ColorOf and Found.
struct StylingTest : ScreenTest {
    StylingTest() { AddUi(); }
    /// A card with a title, a body and a button, below two boxes.
    void ShowCard() {
        // The selectors in the tests depend on this structure. Title, Body and Go are siblings in
        // this order, and Title gets the class body1 from its FrondleTextClass. Label has no
        // FrondleElement here, yet it is found by selectors as well.
        page = Show(R"({"name": "Page", "components": ["StringCssSource", "Frondler",
                {"type": "FrondleElement", "id": "page"}], "children": [
            {"name": "Box", "components": [{"type": "FrondleElement", "class": ["box"]}], "children": [
                {"name": "Card", "components": ["Image", "CanvasGroup", {"type": "FrondleElement", "class": ["card", "wide"]}],
                 "children": [
                    {"name": "Title", "components": [{"type": "Text", "text": "title"}, "FrondleTextClass"]},
                    {"name": "Body", "components": [{"type": "RichTextUi", "text": "body"},
                        {"type": "FrondleElement", "class": ["text"]}]},
                    {"name": "Go", "components": ["CornerImage", "XuiSelectableButton", "PointerReactionApplier",
                        {"type": "FrondleElement", "id": "go"}], "children": [
                        {"name": "Label", "components": ["RichTextUi"]}]}]}]}]})");
        source = page->GetComponent<StringCssSource>();
    }
    // A source passes its text on at once, but elements are styled in the next frame, hence the
    // Step. If the sheet can't be parsed, the exception comes out of here.
    void Style(const std::string& css) {
        source->SetCSS(css);
        Step();
    }
    Ref<SceneObject> Part(const char* path) { return page->Find(path); }
    Color ColorOf(const char* path) { return Part(path)->GetComponent<Graphic>()->GetColor(); }
    /// The names of the objects that the selector finds.
    std::string Found(const std::string& selector) {
        // White wipes out the red of the selector before, so what is red afterwards was found by
        // this one.
        for (auto& graphic : page->FindAllBelow<Graphic>()) graphic->SetColor(Color::White());
        // The counter in the trailing comment makes each text a new one, since a source doesn't
        // tell of a text it already has. Both properties are set so that texts and pictures alike
        // turn red.
        Style(selector + " { color: red; background-color: red } /* " + std::to_string(turn++) + " */");
        std::string names;
        for (auto& graphic : page->FindAllBelow<Graphic>())
            if (graphic->GetColor() == Color::Red()) names += graphic->Name() + " ";
        return names;
    }
    Ref<SceneObject> page;
    Ref<StringCssSource> source;
    int turn = 0;
};

TEST_F(StylingTest, SelectorsFindTheirElements) {
    ShowCard();
    struct Row {
        const char *selector, *found;
    };
    // Names come in the order of the page, each followed by a blank. Types are compared with their
    // case, so text finds nothing. With + the element must come directly before: Body stands
    // between Title and Go, so .body1 + #go finds nothing while .body1 ~ #go finds Go. In the same
    // way Card stands between Box and Title, which defeats .box > Text.
    for (auto& [selector, found] : {Row{"*", "Card Title Body Go Label "},
                                    Row{".card", "Card "},
                                    Row{".card.wide", "Card "},
                                    Row{".card.text", ""},
                                    Row{"Text", "Title "},
                                    Row{"RichTextUi", "Title Body Label "},
                                    Row{"text", ""},
                                    Row{"#go", "Go "},
                                    Row{"#page .card", "Card "},
                                    Row{".box Text", "Title "},
                                    Row{".card > Text", "Title "},
                                    Row{".box > Text", ""},
                                    Row{".body1 + .text", "Body "},
                                    Row{".body1 + #go", ""},
                                    Row{".body1 ~ #go", "Go "},
                                    Row{".box .card .text", "Body "},
                                    Row{".card .box .text", "Body "},
                                    Row{".box > .card > .text", ""},
                                    Row{".text, RichTextUi", "Body "},
                                    Row{"Text:hover", ""},
                                    Row{".card|Text", ""},
                                    Row{".card > Text:not(.x)", "Title Body Go "},
                                    Row{"Image.card", "Card "}}) {
        EXPECT_EQ(Found(selector), found) << selector;
    }
    // The messages follow the order of the table: the first three compounds are .card.wide,
    // .card.text and Text:hover, the last one is Image.card. A change in the order of the rows
    // changes this list.
    const char* compound = "Simple selector wrapped in SelectorList";
    EXPECT_THAT(TakeLog(),
                ElementsAre(compound, compound, compound, "Unsupported selector delimiter: |",
                            "Unwrapping simple selecter from AggregateSelectorList",
                            "Recursive selector detected: Text:not(.x)", "Unable to parse: Text:not(.x)", compound));
}

TEST_F(StylingTest, FlagsOfAnEnumerationAreTold) {
    const std::optional both = FontStyles::BoldAndItalic;
    EXPECT_TRUE(EnumExtensions::HasFlag(both, FontStyles::Italic));
    EXPECT_FALSE(EnumExtensions::HasFlag(both, FontStyles::UpperCase));
    // Normal doesn't count as contained in a value that has other flags set.
    EXPECT_FALSE(EnumExtensions::HasFlag(both, FontStyles::Normal));
    // An empty optional has no flag at all, and asking it is no error.
    EXPECT_FALSE(EnumExtensions::HasFlag({}, FontStyles::Bold));
    // A number that is no single known flag is refused with an exception instead of being answered
    // with false.
    EXPECT_THROW(EnumExtensions::HasFlag(both, static_cast<FontStyles>(64)), ArgumentException);
}

TEST_F(StylingTest, RulesApplyInTheOrderOfTheTree) {
    ShowCard();
    // The card has both classes, so both rules match and the one applied last wins.
    Style(".wide { background-color: blue } .card { background-color: red }");
    EXPECT_EQ(ColorOf("Box/Card"), Color::Red()) << "the later of two equal ones";
    // Both rules that end in .card are applied before .wide, although .wide comes last and #page
    // .card names an id. The place in the tree decides, not the weight of the id, so the card ends
    // up lime, which is the full green of Color::Green().
    Style("#page .card { background-color: #00F } .card { background-color: red } .wide { background-color: lime }");
    EXPECT_EQ(ColorOf("Box/Card"), Color::Green()) << "rules that end alike come together";
    // The second rule replaces the first one with the same selector as a whole; their declarations
    // aren't merged. The red is therefore never applied, and the card keeps the green of the sheet
    // before.
    Style(".card { background-color: red } .card { opacity: 0.5 }");
    EXPECT_EQ(Part("Box/Card")->GetComponent<CanvasGroup>()->Alpha(), 0.5f);
    EXPECT_EQ(ColorOf("Box/Card"), Color::Green()) << "the later one takes its place";
    EXPECT_THAT(TakeLog(), ElementsAre("CompoundSelector already set: .card"));
}

TEST_F(StylingTest, OnlyWhatChangesIsStyledAnew) {
    ShowCard();
    Style(".text { color: blue } .new { color: red } .card { background-color: red }");
    auto card = Part("Box/Card"), body = Part("Box/Card/Body");
    // White serves as a probe: no rule sets it, so it lasts exactly until the card is styled
    // again.
    card->GetComponent<Image>()->SetColor(Color::White());
    Step();
    EXPECT_EQ(ColorOf("Box/Card"), Color::White());
    // A changed class schedules this element for the next pass; the card around it isn't touched
    // and stays white.
    body->GetComponent<FrondleElement>()->AddToClass("new");
    Step();
    EXPECT_EQ(ColorOf("Box/Card/Body"), Color::Red());
    EXPECT_EQ(ColorOf("Box/Card"), Color::White());
    // Again in the same frame, after the pass.
    body->GetComponent<FrondleElement>()->RemoveFromClass("new");
    Step();
    // Without the class new the rule for .text applies again, which shows that the rules are
    // matched afresh and not just added to.
    EXPECT_EQ(ColorOf("Box/Card/Body"), Color::Blue());

    auto late = Object("Late", card);
    late->AddComponent<Text>();
    // The component is given its class as it is added, so the object is styled with it in the next
    // frame.
    FrondleElement::AddComponentInitializedWith(late, {"text"});
    Step();
    EXPECT_EQ(late->GetComponent<Text>()->GetColor(), Color::Blue());
    // A child that joins has its parent styled again too: the white probe gives way to the red of
    // the sheet.
    EXPECT_EQ(ColorOf("Box/Card"), Color::Red());
    auto copy = Instantiate(late, card.Get());
    copy->GetComponent<Text>()->SetColor(Color::White());
    // Switched off before a frame has passed, the copy must be left alone by the pass, and its
    // styling is made up for once it is active.
    copy->SetActive(false);
    Step();
    EXPECT_EQ(copy->GetComponent<Text>()->GetColor(), Color::White());
    copy->SetActive(true);
    Step();
    EXPECT_EQ(copy->GetComponent<Text>()->GetColor(), Color::Blue());
}

// A property that asks for another pass while one is running. It looks for the Frondler on the
// styled object itself, so it may be used just on the page, which has one.
void StyleAgain(StyleTarget& target, const CssDeclaration&) {
    target.Object().GetComponent<Frondler>()->ProcessElementsScheduledForStyling();
}

TEST_F(StylingTest, APassWithinAPassIsRefused) {
    // The property has to be known before the sheet that uses it is applied.
    Styler::Add<&StyleAgain>("again");
    ShowCard();
    Style("#page { again: 1 } .card { background-color: red }");
    // The inner call is turned away with one message, and the outer pass goes on to the card.
    EXPECT_THAT(TakeLog(), ElementsAre(HasSubstr("Already applying styles!")));
    EXPECT_EQ(ColorOf("Box/Card"), Color::Red());
}

TEST_F(StylingTest, EachPropertyReadsItsValues) {
    ShowCard();
    auto plain = Part("Box/Card/Title")->GetComponent<Text>();
    auto rich = Part("Box/Card/Body")->GetComponent<RichTextUi>();
    Style(
        R"(Text { font-size: 2em; font-weight: bold; font-style: italic; text-align: right; text-transform: capitalize }
        .text { font-size: 12.5px; letter-spacing: 2; word-spacing: 3; line-height: 4; text-margins: 5pt;
            text-transform: uppercase; text-align: justify; color: rgba(255, 0, 0, 50%) }
        .card { background-color: hsl(120, 100%, 50%); opacity: 1.5 })");
    // 2em comes to 28, so one em is 14 here.
    EXPECT_EQ(plain->FontSize(), 28);
    EXPECT_EQ(plain->Style(), FontStyle::BoldAndItalic);
    EXPECT_EQ(plain->Anchor(), TextAnchor::UpperRight);
    // On a Text the letters themselves are changed, from title to Title. On a RichTextUi the same
    // property becomes a flag of the style, as checked below.
    EXPECT_EQ(plain->GetText(), "Title");
    // The size is a whole number: 12.5px ends up as 12.
    EXPECT_EQ(rich->FontSize(), 12);
    // The three spacings are 2, 3 and 4, which makes 9.
    EXPECT_EQ(rich->CharacterSpacing() + rich->WordSpacing() + rich->LineSpacing(), 9);
    EXPECT_EQ(rich->Margins(), (Insets{5, 5, 5, 5}));
    EXPECT_EQ(rich->Style(), FontStyles::UpperCase);
    EXPECT_EQ(rich->Horizontal(), HorizontalAlignment::Justified);
    // The alpha is compared with some room, since half of 255 is no whole number.
    EXPECT_NEAR(rich->GetColor().a, 0.5, 0.01);
    EXPECT_EQ(ColorOf("Box/Card"), Color::Green());
    // An opacity of 1.5 is limited to 1.
    EXPECT_EQ(Part("Box/Card")->GetComponent<CanvasGroup>()->Alpha(), 1);

    // This sheet meets objects that still have the styles of the first. The comment with a line
    // break inside the rule must not swallow the declaration after it.
    Style(R"(Text { font-size: 12; font-weight: normal; text-align: bottom; /* a
        note */ margin: 0 }
        .text { text-transform: none; letter-spacing: 2px; font-weight: 700; background-color: red; font-size: 1e99px }
        .card { opacity: 50%; background-color-alpha: 0.25 })");
    // A size without a unit is passed over, so the 28 from before remains.
    EXPECT_EQ(plain->FontSize(), 28);
    // A normal weight takes away the bold part alone and leaves the italic.
    EXPECT_EQ(plain->Style(), FontStyle::Italic);
    // Bottom changes the vertical half of the anchor; right is kept from the first sheet, so
    // UpperRight becomes LowerRight.
    EXPECT_EQ(plain->Anchor(), TextAnchor::LowerRight);
    EXPECT_EQ(rich->Style(), FontStyles::Normal);
    // Just the alpha of the colour is replaced. The 50% for the opacity is refused, because that
    // property wants a plain number.
    EXPECT_EQ(ColorOf("Box/Card").a, 0.25f);
    // The messages come in the order of the elements, not of the sheet: first the card, then
    // Title, then the two of Body. The sizes 12 and 1e99px are ignored without a message.
    EXPECT_THAT(TakeLog(), ElementsAre("ApplyOpacity error, opacity must be a number", "Unknown style-property: margin",
                                       HasSubstr("PrimitiveType: Pixels is not supported"),
                                       "ApplyFontWeight recieved invalid 'font-weight'-property: 700"));
    // Names of colours are read whatever their case; a name with something appended, as below,
    // gives no colour.
    EXPECT_EQ(HtmlColorUtility::TryParse("RebeccaPurple"), Color(Color32(0x66, 0x33, 0x99)));
    EXPECT_FALSE(HtmlColorUtility::TryParse("blue2"));
}

TEST_F(StylingTest, WhatCantBeUsedIsNamed) {
    ShowCard();
    source->SetDocumentName("Theme.css");
    Style(".card { background-color: blue }");
    EXPECT_THROW(Style(".card { background-color: red }\nText:first-child { color: red }\n:not(.x) { color: red }"),
                 ArgumentOutOfRangeException);
    Step();
    EXPECT_EQ(ColorOf("Box/Card"), Color::Blue()) << "the former sheet stays as a whole";
    EXPECT_THAT(TakeLog(), testing::IsSupersetOf({AllOf(HasSubstr("Text:first-child"), HasSubstr("Theme.css, line 2")),
                                                  AllOf(HasSubstr(":not(.x)"), HasSubstr("Theme.css, line 3"))}));
    // A page of HTML in place of a sheet leaves the former rules in force. NotifyChanged asks for
    // the card to be styled again, and the blue that replaces the white comes from those rules.
    source->SetCSS("<html>Not found</html>");
    Part("Box/Card")->GetComponent<Image>()->SetColor(Color::White());
    Part("Box/Card")->GetComponent<FrondleElement>()->NotifyChanged();
    Step();
    EXPECT_EQ(ColorOf("Box/Card"), Color::Blue());

    // A value that can't be read costs just its own declaration: the next one in the same rule
    // still applies, and so does the rule for #go.
    Style(".card {\nbackground-color: blu;\nbackground-color: red }\n#go { background-color: red }");
    EXPECT_EQ(ColorOf("Box/Card"), Color::Red());
    EXPECT_EQ(ColorOf("Box/Card/Go"), Color::Red()) << "what comes later is styled all the same";
    EXPECT_THAT(TakeLog(), ElementsAre(AllOf(HasSubstr("'background-color' of .card"), HasSubstr("value: blu"),
                                             HasSubstr("(Theme.css, line 2)"))));
    // Rules with @, stray braces, empty declarations and a closing tag must all be got over. The
    // card is red from the sheet before, so green shows that the last rule was reached and that
    // its lime was read despite the comment and !important.
    Style(R"(@import "x"; @media print { .card { background-color: red } } } ; .card{ {} }
        .a { x } .card{;;color;background-color : /* ; */ lime !important;}</p>)");
    EXPECT_EQ(ColorOf("Box/Card"), Color::Green());
}

TEST_F(StylingTest, ASheetGivesElementsTheirReactions) {
    ShowCard();
    Style("#go { press: scale; select: color-text gold; disable: Scale }");
    auto button = Part("Box/Card/Go")->GetComponent<XuiSelectableButton>();
    // The reactions come from the sheet, and a frame passes before the button is selected.
    Step();
    button->Select();
    Run(0.3);
    EXPECT_EQ(ColorOf("Box/Card/Go/Label"), HtmlColorUtility::TryParse("gold"));
    pointer.Press(button);
    Step();
    pointer.Release();
    Run(0.1);
    // Measured 0.1 s after the release, while the button is still visibly enlarged.
    EXPECT_GT(button->Host().LocalScale().x, 1.1);
}

TEST_F(StylingTest, DocumentsCallTheColoursOfTheThemeByName) {
    // The local page is an Image and hides the member of the fixture, which stays empty here; Part
    // and ColorOf can't be used in this test.
    auto page = Show<Image>(R"({"name": "Page", "components": [{"type": "Image", "color": "primary"}], "children": [
        {"name": "Veil", "components": [{"type": "Image", "color": "primary 20%"}]},
        {"name": "Plate", "components": [{"type": "Image", "color": "soft"}]},
        {"name": "Painted", "components": [{"type": "Image", "color": "primary"}]},
        {"name": "Odd", "components": [{"type": "Image", "color": "primry"}]}]})");
    EXPECT_THAT(TakeLog(), ElementsAre(HasSubstr("Odd#Image.color is no Color")));
    auto colorOf = [&](const char* name) { return page->Host().Find(name)->GetComponent<Image>()->GetColor(); };
    EXPECT_EQ(page->GetColor(), Color::Parse("#2456B8"));
    // A colour set by hand ends the tie to the name, so the new theme below must pass this picture
    // by.
    page->Host().Find("Painted")->GetComponent<Image>()->SetColor(Color::Green());
    Step();
    // Comparing the version of the mesh shows whether the picture is really drawn again, not just
    // whether its colour field has changed.
    const auto before = page->Mesh().version;
    // The new colours are there without a frame in between; the Step further down is needed for
    // the mesh alone.
    ThemeSheet::HandleThemeReady(".primary { background-color: red }");
    EXPECT_EQ(page->GetColor(), Color::Red());
    EXPECT_EQ(colorOf("Veil"), Color::Red().WithAlpha(0.2f));
    // From 255 to 224 are 31 steps, so about 12 per cent of the red lies over white.
    EXPECT_EQ(Color32(colorOf("Plate")), Color32(255, 224, 224)) << "a little of it over cards";
    EXPECT_EQ(colorOf("Painted"), Color::Green()) << "whoever has another colour keeps it";
    Step();
    EXPECT_NE(page->Mesh().version, before) << "it is drawn anew";
}

TEST_F(StylingTest, ASourceFromElsewhereIsHeardAgainAfterAPause) {
    auto page = Show<Frondler>(R"({"name": "Page", "components": ["Image", "Frondler"]})");
    auto theme = Show<StringCssSource>(R"({"name": "Theme", "components": ["StringCssSource"]})");
    // The page has no source on its own object, which is reported once; the source is handed over
    // afterwards.
    EXPECT_THAT(TakeLog(), ElementsAre("CSS-Source missing"));
    page->SetCssSource(theme);
    // The sheet changes while the Frondler is disabled and might miss it, so it has to catch up
    // when it is enabled again.
    page->SetEnabled(false);
    theme->SetCSS("Image { background-color: red }");
    page->SetEnabled(true);
    Step();
    EXPECT_EQ(page->GetComponent<Image>()->GetColor(), Color::Red());
}

TEST_F(StylingTest, PagesThatComeLaterAreStyledToo) {
    // The first page is still there when the second comes with the very same text, and that one
    // must be styled all the same.
    for (int i = 0; i < 2; i++) {
        auto page = Show(R"({"name": "Page", "components": ["Frondler",
            {"type": "StringCssSource", "cssString": "Image { background-color: red }"}], "children": [
            {"name": "Box", "components": ["Image"]}]})");
        Step();
        EXPECT_EQ(page->Find("Box")->GetComponent<Image>()->GetColor(), Color::Red());
    }
}

TEST_F(StylingTest, SourcesCanBeJoined) {
    auto joined = Show<CssSources>(R"({"name": "Theme", "components": [
        {"type": "CssSources", "sources": ["A#StringCssSource", "B#StringCssSource", "C#PackagedFileCssSource"]}], "children": [
        {"name": "A", "components": [{"type": "StringCssSource", "cssString": ".a {}"}]},
        {"name": "B", "components": ["StringCssSource"]},
        {"name": "C", "components": [{"type": "PackagedFileCssSource", "packagedFileName": "../README.md"}]}]})");
    auto empty = New<PackagedFileCssSource>();
    int told = 0;
    empty->AddCssChangedListener([&] { told++; });
    // The same name given twice is told once, even though the file can't be read.
    for (int i = 0; i < 2; i++) empty->SetPackagedFileName("none.css");
    EXPECT_EQ(told, 1) << "a file that can't be read is a sheet without rules";

    std::string heard;
    joined->AddCssChangedListener([&](const Ref<ICssSource>&, const std::string& css) { heard += css + "|"; });
    joined->Host().Find("B")->GetComponent<StringCssSource>()->SetCSS(".b {}");
    joined->Host().Find("B")->GetComponent<StringCssSource>()->SetCSS(".b {}");
    // A new listener gets the present text at once. Each source adds its text and a line break in
    // the order of the list: .a {} and two empty ones first, then .b {} in the second place.
    // Setting .b {} again changes nothing and isn't told.
    EXPECT_EQ(heard, ".a {}\n\n\n|.a {}\n.b {}\n\n|");
}

}

}
