/*
 * Plays the page where words are put into the gaps of a sentence, using simulated taps and drags,
 * and checks where words land, what is scored and how the text is laid out. The first test needs
 * no page and checks only how a statement is split into words and blanks. The others use the
 * fixture: a page is opened, words are moved through its helpers, the blanks are read back as one
 * string, and in the scored tests the result is handed in and compared as a percentage. The
 * helpers read the shared `page`, so it must be set before they are called, either by Play() or by
 * the test itself.
 */
#include "engine/records/XmlConverter.h"
#include "foundation/extensions/Rects.h"
#include "minigames/LongTexts.h"
#include "minigames/PortraitTest.h"
#include "minigames/kinds/blanks/BlanksMinigameElementControl.h"
#include "minigames/kinds/blanks/BlanksPlaceholderData.h"
#include "minigames/kinds/blanks/BlanksTextButtonOverlay.h"
#include "model/scoring/ScoreColors.h"

namespace merivo::portrait {

namespace {

// The table fixes the rules for splitting. A word keeps the space after it, but a space right
// after a blank goes to the next word, as in "| sat |", and a lone space between two blanks yields
// no part. A bracket that isn't closed before a line break stays plain text, while one that opens
// inside a blank belongs to its text. The ideographic space U+3000 ends a word and the no-break
// space U+00A0 doesn't.
TEST(BlanksPlaceholderDataTest, AStatementIsWordsAndBlanks) {
    // Blanks in angle brackets, a bar between the parts.
    const std::pair<const char*, const char*> cases[] = {
        {"The [cat] sat on the [mat].", "The |<cat>| sat |on |the |<mat>|."},
        {"Say [hello world], please!", "Say |<hello world>|, |please!"},
        {"x[y]z", "x|<y>|z"},
        {"[a] [b]", "<a>|<b>"},
        {"  Lead [x]", "  Lead |<x>"},
        {"[[a]]", "<[a>|]"},
        {"[]", "<>"},
        {"a [b\nc] d", "a |[b\n|c] |d"},
        {"a [b\n[c] d", "a |[b\n|<c>| d"},
        {"open [end", "open |[end"},
        {"Fisk\u3000på\u00A0is", "Fisk\u3000|på\u00A0|is"},
        {"", ""}};
    for (auto& [statement, expected] : cases) {
        std::string parts;
        for (auto& part : BlanksPlaceholderData::CreateQuestion(std::string(statement))) {
            if (!parts.empty()) parts += "|";
            parts += part.type == BlanksPlaceholderData::DataType::Placeholder ? "<" + part.text + ">" : part.text;
        }
        EXPECT_EQ(parts, expected) << statement;
    }
}

struct BlanksPageTest : PortraitTest {
    // Only the wrong words are listed in the XML. The right ones stand in the statement's own
    // square brackets.
    static Ref<BlanksMinigameElement> Blanks(const std::string& statement, const std::vector<std::string>& wrong) {
        std::string words;
        for (auto& word : wrong) words += longtexts::Text("LocalizedString", word);
        return XmlConverter::Deserialize<BlanksMinigameElement>(
            "<BlanksMinigameElement><ResourceId>blanks</ResourceId>" + longtexts::Text("Statement", statement) +
            "<IncorrectAnswers>" + words + "</IncorrectAnswers></BlanksMinigameElement>");
    }
    // A failed ASSERT_TRUE leaves only Play() and not the test that called it, because a fatal
    // assertion merely returns from its own function.
    void Play() {
        PlaySeries({"bl-fish"});
        page = PageAs<BlanksMinigameElementControl>();
        ASSERT_TRUE(page);
        Run(1); // until all words have come
    }
    // Takes the first button with this word, so it suits pages on which the words differ. An
    // unknown word fails the test and is named in the message.
    Ref<BlanksTextButton> Word(const std::string& word) {
        for (auto& button : page->Buttons())
            if (button->Word() == word) return button;
        ADD_FAILURE() << word;
        return {};
    }
    // The place is read anew on each call, so it stays right when the layout has moved in the
    // meantime.
    Vector2 Blank(int index) { return Middle(page->Placeholders()[index]->Host().Rect()); }
    void Put(const std::string& word, int blank) { QuizTest::Drag(Word(word)->Host().Rect(), Blank(blank)); }
    // The drag starts at the blank and not at a word's button, so it picks up whatever stands in
    // that blank.
    void Move(int from, Vector2 to) { QuizTest::Drag(page->Placeholders()[from]->Host().Rect(), to); }
    /// What stands in the blanks.
    std::string Filled() {
        // Each blank adds its word, or a dash when it is empty, and then a space. With "ice" in
        // the first of three this gives "ice - - ", so expected strings need the space at the end.
        std::string words;
        for (auto& blank : page->Placeholders())
            words += (blank->DelegatedButton() ? blank->DelegatedButton()->Word() : "-") + " ";
        return words;
    }
    /// Below the statement, on its place or on a card that lies there.
    static bool IsWritten(const BlanksTextButton& word) {
        // The comparison with full alpha is exact, so a word that is still half transparent
        // doesn't count as written.
        return word.Host().Find("Text")->GetComponent<RichTextUi>()->GetColor().a == 1;
    }
    // The answer button is active only while every blank is filled, so its state tells whether the
    // page is complete.
    bool CanAnswer() { return PartOfPage("Answer/Place/Button")->IsActive(); }
    void Answer() {
        ASSERT_TRUE(CanAnswer());
        Tap("Answer/Place/Button");
    }

    Ref<BlanksMinigameElementControl> page;
};

// Five rounds make ten blanks, and the wrong word is one very long compound. Screen y grows
// upwards, so the lower edge of each word has to lie above the upper edge of the button in the
// foot.
TEST_F(BlanksPageTest, ALongStatementLeavesTheWordsInSight) {
    std::string statement;
    for (int i = 0; i < 5; i++)
        statement +=
            "Fresh fish lies on [ice] all day, and nobody leaves the counter before the [customers] have gone. ";
    PlayElements({Blanks(statement, {"Lebensmittelunverträglichkeit"})});
    Look();
    for (auto& word : PageAs<BlanksMinigameElementControl>()->Buttons())
        EXPECT_GT(GetScreenRect(*word->Host().Rect()).Min().y, GetScreenRect(*Part("Foot/Next")->Rect()).Max().y);
}

TEST_F(BlanksPageTest, NoLineBeginsWithAComma) {
    std::string statement;
    // The word before the blank grows from one letter to nine, so the blanks and their commas fall
    // on different places along the lines.
    for (int i = 0; i < 9; i++) statement += std::string(i + 1, 'o') + " [one], ";
    PlayElements({Blanks(statement, {"two"})});
    Look();
    int commas = 0;
    for (auto& word : Page()->Host().FindAllBelow<DynamicTextWord>())
        if (word->Word().starts_with(",")) {
            commas++;
            // A word at the start of a line would have its middle near the left edge, so an x
            // above 120 shows that something stands before the comma.
            EXPECT_GT(Middle(word->Host().Rect()).x, 120) << commas;
        }
    // Without this count the test would also pass if no comma had been found at all.
    EXPECT_EQ(commas, 9);
}

// The same sentence shape is tried in English and in Arabic, where the neighbours lie on the other
// side.
TEST_F(BlanksPageTest, ACommaStandsBesideItsBlankAndApartFromTheNextWord) {
    for (auto [statement, comma] :
         {std::pair("Use [soap], also after a break", ","), std::pair("واستخدم [صابون]، ثم ماء", "،")}) {
        PlayElements({Blanks(statement, {})});
        Look();
        const auto words = Page()->Host().FindAllBelow<DynamicTextWord>();
        auto stop =
            std::ranges::find_if(words, [&](auto& word) { return word->Word().find(comma) != std::string::npos; });
        ASSERT_NE(stop, words.end());
        // The comma may share its word with other characters, so its own key is measured and not
        // the whole word.
        auto key = std::ranges::find((*stop)->Keys(), comma, [](auto& each) { return each->text->GetText(); });
        const Rect mark = GetScreenRect(*(*key)->Host().Rect()),
                   next = GetScreenRect(*(*std::next(stop))->Host().Rect()),
                   blank = GetScreenRect(
                       *PageAs<BlanksMinigameElementControl>()->Placeholders()[0]->Host().Find("Box")->Rect());
        // Gives the horizontal gap whichever of the two lies further left, which makes it fit both
        // directions of writing. For spans 0 to 10 and 14 to 20 it is max(0 - 20, 14 - 10) = 4,
        // and it turns negative when they overlap.
        auto distance = [](const Rect& a, const Rect& b) {
            return std::max(a.Min().x - b.Max().x, b.Min().x - a.Max().x);
        };
        EXPECT_LT(distance(mark, blank), 2) << statement;
        EXPECT_GT(distance(mark, next), 3) << statement;
        // The page is closed before the next statement is played, and the half second gives it
        // time to go.
        EventBus::Publish(New<MinigameQuitMessage>());
        Run(0.5);
    }
}

TEST_F(BlanksPageTest, LettersStandAsOneReadsThem) {
    // The full stop after the Arabic word is needed: joined letters form a single key, and the
    // check compares the first key with the last.
    for (auto& [text, isFromRight] : {std::pair("ice,", false), std::pair("ثلج.", true), std::pair("קרח", true)}) {
        auto word =
            Instantiate(Resources::Load<SceneObject>("Templates/Minigames/blanks/StatementWord"), &canvas->Host())
                ->GetComponent<DynamicTextWord>();
        word->Init({}, text, Color::White());
        Step();
        const float first = word->Keys().front()->Host().Position().x, last = word->Keys().back()->Host().Position().x;
        EXPECT_EQ(last < first, isFromRight) << text;
    }
}

TEST_F(BlanksPageTest, WordsAreDraggedWhereTheyBelong) {
    Play();
    Put("ice", 0);
    Put("two", 1);
    EXPECT_FALSE(CanAnswer()) << "one is missing";
    Put("three", 2);
    Answer();
    // Each right word takes 0.8 seconds and 0.5 to the next, the two that are left over 0.5 each.
    Run(0.16 + 3 * 1.3 + 2 * 0.5);
    // By now 0.16 + 3 * 1.3 + 2 * 0.5 = 5.06 seconds have passed, which is just short of the end.
    // One second later the page can be left.
    EXPECT_FALSE(host->IsContinueButtonEnabled()) << "the solution isn't over";
    Run(1);
    Look();
    EXPECT_EQ(scores.size(), 3u);
    for (auto word : {"seven", "water"}) EXPECT_TRUE(IsWritten(*Word(word))) << "nobody has used it";
    for (auto& each : page->Placeholders()) EXPECT_TRUE(each->Host().Find("Box/Mark")->IsActive());
    Continue();
    EXPECT_EQ(Percents(), std::vector{100.0f});
}

TEST_F(BlanksPageTest, AWordGoesWhereItIsDropped) {
    Play();
    // Taken before anything moves. It is the spot where "ice" lay at first and no blank is there,
    // so a word dropped on it leaves its blank.
    const Vector2 nowhere = Middle(Word("ice")->Host().Rect());
    Put("seven", 0);
    EXPECT_EQ(Filled(), "seven - - ");
    Put("ice", 0);
    EXPECT_EQ(Filled(), "ice - - ") << "and the other one is back";
    // A drop 20 units beside the middle still hits the same blank, and the word must not be lost
    // on the way.
    Move(0, Blank(0) + Vector2{20, 0});
    EXPECT_EQ(Filled(), "ice - - ");
    Put("two", 1);
    // The blank already holds "two". The word that is dropped takes its place, and the blank it
    // came from becomes empty.
    Move(0, Blank(1));
    EXPECT_EQ(Filled(), "- ice - ");
    Move(1, nowhere);
    EXPECT_EQ(Filled(), "- - - ");
    for (int i = 0; auto word : {"ice", "two", "three"}) Put(word, i++);
    EXPECT_TRUE(CanAnswer());
    Move(2, nowhere);
    EXPECT_FALSE(CanAnswer());
}

// A tapped word goes to the first blank that is free. After the middle one is emptied by a tap on
// it, "seven" therefore returns to the middle and not to the end.
TEST_F(BlanksPageTest, ATapBringsAWordToTheNextBlankAndBack) {
    Play();
    for (const char* word : {"ice", "seven", "two"}) Click(Word(word));
    EXPECT_EQ(Filled(), "ice seven two ");
    Click(Word("water"));
    EXPECT_EQ(Filled(), "ice seven two ") << "there is no room";
    Click(Blank(1));
    EXPECT_EQ(Filled(), "ice - two ");
    Click(Word("seven"));
    EXPECT_EQ(Filled(), "ice seven two ");
}

TEST_F(BlanksPageTest, AWordThatIsBroughtBackStaysThere) {
    Play();
    const Vector2 home = Middle(Word("ice")->Host().Rect());
    // Presses, moves over a place, returns and lets go where it began. The Step() after each event
    // gives the page a frame to react, so it really sees the word hovering over the other place.
    auto carry = [&](Vector2 from, Vector2 over) {
        pointer.Press(from);
        Step();
        for (Vector2 place : {over, from}) {
            pointer.MoveTo(place);
            Step();
        }
        pointer.Release();
        Step();
    };
    carry(home, Blank(0));
    EXPECT_EQ(Filled(), "- - - ");
    Put("ice", 0);
    carry(Blank(0), home);
    EXPECT_EQ(Filled(), "ice - - ");
}

TEST_F(BlanksPageTest, TheSolutionPutsAllWordsRight) {
    Play();
    // "ice" and "two" are swapped and "seven" belongs nowhere, so all three blanks are wrong and
    // the result is 0 percent.
    Put("two", 0);
    Put("ice", 1);
    Put("seven", 2);
    Answer();
    auto blank = page->Placeholders()[0];
    auto isBegun = [&] {
        const float fill = blank->Host().Find("Box/Full/Bar")->GetComponent<Image>()->FillAmount();
        return fill > 0 && fill < 1;
    };
    // Goes frame by frame, since the bar is partly full only for a while. The limit of 600 frames
    // ends the loop if that never happens.
    for (int frame = 0; frame < 600 && !isBegun(); frame++) Step();
    EXPECT_TRUE(isBegun()) << "letter by letter";
    // The blank has letters of its own. They must be invisible while the card shows the word, or
    // it would be seen twice.
    for (auto& key : blank->Host().Find("Box")->FindAllBelow<DynamicTextKey>())
        EXPECT_EQ(key->text->GetColor().a, 0) << "the word is on its card";
    Run(12);
    Look();
    EXPECT_EQ(page->CurrentGameState(), BlanksMinigameElementControl::GameState::Resolved);
    std::string shown;
    for (auto& each : page->Placeholders())
        for (auto& key : each->Host().Find("Box")->FindAllBelow<DynamicTextKey>()) shown += key->text->GetText();
    EXPECT_EQ(shown, "icetwothree");
    EXPECT_EQ(scores.size(), 3u) << "each blank once";
    for (auto& each : page->Placeholders())
        EXPECT_TRUE(each->Host().Find("Box/Missed")->IsActive()) << "it's right now";
    // The right word's card has to lie on its blank, yet the bar keeps the negative colour,
    // because the player had it wrong.
    for (auto& each : page->Placeholders()) {
        const auto card = Word(each->CorrectWord())->Overlay();
        EXPECT_LT((card->Host().Position() - each->Box().Position()).Length(), 1) << "it stays there";
        EXPECT_EQ(each->Host().Find("Box/Full/Bar")->GetComponent<Image>()->GetColor(),
                  Settings::Get<ScoreColors>().negative);
    }
    Continue();
    EXPECT_EQ(Percents(), std::vector{0.0f});
}

TEST_F(BlanksPageTest, ASecondFingerTakesNothingAway) {
    Play();
    auto first = ScriptedPointer::Finger(0), second = ScriptedPointer::Finger(1);
    const Vector2 ice = Middle(Word("ice")->Host().Rect()), seven = Middle(Word("seven")->Host().Rect());
    first.Press(ice);
    Step();
    // The first finger holds "ice" 60 units above the blank, so the word is in the air while the
    // second finger taps.
    first.MoveTo(Blank(0) + Vector2{0, 60});
    Step();
    // A tap on "seven" would normally fill the first free blank, so blanks that stay empty show
    // that the second finger was ignored.
    for (Vector2 place : {seven, Blank(1)}) {
        second.Press(place);
        Step();
        second.Release();
        Step();
    }
    EXPECT_EQ(Filled(), "- - - ");
    first.MoveTo(Blank(0));
    Step();
    first.Release();
    Step();
    EXPECT_EQ(Filled(), "ice - - ");
}

// With nothing to fill in, the page logs a message, can be left at once and counts as fully right.
TEST_F(BlanksPageTest, WithoutBlanksOneGoesOn) {
    PlayElements({Blanks("Fish lies on ice.", {})});
    EXPECT_THAT(TakeLog(), testing::ElementsAre("No blanks alternatives!"));
    Continue();
    EXPECT_EQ(Percents(), std::vector{100.0f});
}

TEST_F(BlanksPageTest, LongStatementsStayOnTheScreen) {
    const std::string german =
        "Vor der [Wareneingangsprüfung] wird das [Mindesthaltbarkeitsdatum] verglichen, danach "
        "kommt alles ins [Kühlregal], die [neue Ware] nach hinten.";
    const std::string arabic =
        "يوضع السمك الطازج على [الثلج]، في درجة حرارة لا تزيد عن [درجتين]. يباع خلال [ثلاثة] أيام.";
    // Counts the blanks from left to right in `Placeholders()` and is set back to 0 after each
    // statement, since both begin with blank 0.
    int n = 0;
    for (auto& statement : {german, arabic}) {
        PlayElements({Blanks(statement, {"Kassenzettel", "سبعة"})});
        page = PageAs<BlanksMinigameElementControl>();
        for (auto& blank : page->Placeholders()) Put(blank->CorrectWord(), n++);
        n = 0;
        const Rect screen{0, 0, Screen::Size().x, Screen::Size().y};
        for (auto& text : Page()->Host().FindAllBelow<TextGraphic>()) {
            const Rect place = GetScreenRect(text->Rect());
            EXPECT_FALSE(text->GetLayout().IsOverflowing()) << text->GetText();
            // A rectangle lies wholly on the screen when its lower left and upper right corners
            // do, so two points are enough.
            EXPECT_TRUE(screen.Contains(place.Min()) && screen.Contains(place.Max())) << text->GetText();
        }
        EventBus::Publish(New<MinigameQuitMessage>());
        Run(0.5);
    }
}

TEST_F(BlanksPageTest, AForcedQuitEndsItAtAnyTime) {
    // The quit comes right after the answer, then half a second and a whole second into the
    // solution. One right word between two wrong ones gives it both kinds to show.
    for (double seconds : {0.0, 0.5, 1.0}) {
        Play();
        for (int i = 0; auto word : {"seven", "two", "water"}) Put(word, i++);
        Answer();
        Run(seconds);
        EventBus::Publish(New<MinigameQuitMessage>());
        Run(1);
        EXPECT_TRUE(IsOver());
    }
}

}

}
