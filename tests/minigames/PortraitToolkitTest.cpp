/*
 * Checks the pieces around the phone's quiz pages: colours from a style sheet, number and text
 * helpers, time bonuses, answer buttons, hints, the loading window, overlays and the start of
 * pages that wait for assets. Small types derived here fill in what a case needs, and some scenes
 * are JSON given to Show, where names in the text connect components to their parts. Time moves
 * through Step, Run and RunUntil, so many expectations hold only at the moment they are read.
 * Messages that a case provokes itself are named to LogsOnly at its end.
 */
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/RichTextUi.h"
#include "engine/ui/Toggle.h"
#include "gui/Fader.h"
#include "gui/graphics/RoundedImage.h"
#include "minigames/PortraitTest.h"
#include "minigames/kinds/choice/MultipleChoiceMinigameElements.h"
#include "minigames/kinds/info/InfoMinigameElement.h"
#include "minigames/kinds/ranking/RankingMinigameElementControl.h"
#include "minigames/kinds/truefalse/TrueFalseMinigameElementControl.h"
#include "minigames/portrait/actors/BigAssets.h"
#include "minigames/portrait/actors/LoadingWindow.h"
#include "minigames/portrait/answers/QuizButton.h"
#include "minigames/portrait/answers/RemainingAnswersIndicator.h"
#include "minigames/portrait/host/OverlayPanel.h"
#include "minigames/portrait/theme/FrondleStyle.h"
#include "minigames/portrait/theme/ThemeColors.h"
#include "ui/styling/FrondleElement.h"
#include "ui/styling/Frondler.h"

namespace merivo::portrait {

namespace {

struct PortraitToolkitTest : PortraitTest {
    Ref<Frondler> Styled(const std::string& css) {
        // The sheet has to be there before the object is made, so that both the Frondler and the
        // element with class "card" start with its rules.
        FrondleStyle::HandleCSSReady(css);
        auto frondler = Show<Frondler>(R"({"name": "Styled", "components": ["FrondleStyle", "Frondler"], "children": [
            {"name": "Shape", "components": ["RoundedImage", {"type": "FrondleElement", "class": ["card"]}]}]})");
        Step();
        return frondler;
    }
};

TEST_F(PortraitToolkitTest, TheDownloadedSheetColoursTheQuizzes) {
    // Magenta is what a colour returns when the sheet gives no ground for it.
    const Color missing{1, 0, 1, 1};
    EXPECT_NE(ThemeColors::Positive(), missing) << "the packaged sheet";
    int changes = 0;
    ThemeColors::Changed().AddListener([&] { changes++; });
    // Bonus has no rule of its own and takes the ground of gold, so it becomes red. The rule for
    // negative-score exists but sets only the text colour, which leaves Negative at magenta.
    ThemeColors::Update(
        Styled(".positive-score { background-color: #00FF00 } .gold { background-color: #FF0000 }"
               ".card { border-radius: 16px } .negative-score { color: #FF0000 }"));
    EXPECT_EQ(ThemeColors::Positive(), Color::Green());
    EXPECT_EQ(ThemeColors::Bonus(), Color::Red()) << "gold stands in";
    EXPECT_EQ(ThemeColors::Negative(), missing) << "only the ground counts";
    EXPECT_EQ(ThemeColors::Switch(), missing);
    // One update tells its listeners once, however many colours it replaced.
    EXPECT_EQ(changes, 1);
    auto shape = canvas->Host().Find("Styled/Shape")->GetComponent<RoundedImage>();
    EXPECT_EQ(shape->Rounding(RoundedGraphic::Corner::TopLeft), 16);
    // Exactly the names without a rule are listed. Negative-score is not among them, because its
    // rule was found even though it has no ground.
    LogsOnly({"Couldnt find rule for : neutral-score", "Couldnt find rule for : primary",
              "Couldnt find rule for : disabled-star", "Couldnt find rule for : bonus",
              "Couldnt find rule for : secondary", "Couldnt find rule for : switch",
              "Couldnt find rule for : disabled-switch"});
}

TEST_F(PortraitToolkitTest, PagesWearTheColoursOfTheSheet) {
    // The constructor of the fixture has already made pages, so the new sheet is set first and the
    // pages are then made again to be coloured by it.
    FrondleStyle::HandleCSSReady(
        ".surface { background-color: #FFE0B0 } .primary { background-color: #008000 }"
        ".negative-score { background-color: #800000 }");
    DestroyNow(panels);
    panels = Instantiate(Resources::Load<SceneObject>("Templates/Minigames/Portrait/Pages"), &canvas->Host());
    // Must follow the new panels: Page, Continue and the checks of the footer all go through host,
    // which still points into the destroyed ones.
    host = panels->GetComponent<VerticalMinigameHandlerPanel>();
    PlaySeries({"tf-fish-week", "tf-unknown"});
    for (int page = 0; page < 2; page++) {
        Look();
        auto ground = PartOfPage("Answers/True/Ground")->GetComponent<Image>()->GetColor();
        // Compared as bytes, since the channels are fractions inside Color and may differ by
        // rounding.
        EXPECT_EQ(Color32(ground), Color32(0xFF, 0xE0, 0xB0)) << page;
        Tap("Answers/False");
        Run(0.5);
        Look();
        // False is right on the first page and wrong on the second. There the ground of the tapped
        // button is read again, and it should have changed to the 800000 of negative-score.
        if (page == 1) ground = PartOfPage("Answers/False/Ground")->GetComponent<Image>()->GetColor();
        EXPECT_EQ(Color32(ground), page == 0 ? Color32(0xFF, 0xE0, 0xB0) : Color32(0x80, 0, 0)) << "the wrong answer";
        Continue();
    }
    LogsOnly({"Couldnt find rule for : positive-score", "Couldnt find rule for : neutral-score",
              "Couldnt find rule for : disabled-star", "Couldnt find rule for : bonus", "Couldnt find rule for : gold",
              "Couldnt find rule for : secondary", "Couldnt find rule for : switch",
              "Couldnt find rule for : disabled-switch"});
}

TEST_F(PortraitToolkitTest, AWordForARadiusDoesNoHarm) {
    // The unreadable radius stands before the colour, so a red shape shows that the rest of the
    // rule is still applied after it.
    Styled(".card { border-radius: round; background-color: #FF0000 }");
    EXPECT_EQ(canvas->Host().Find("Styled/Shape")->GetComponent<Image>()->GetColor(), Color::Red());
    // The bad value is reported once and stops nothing.
    EXPECT_EQ(TakeLog().size(), 1u);
}

TEST_F(PortraitToolkitTest, ThePagesCountAsTheyShould) {
    // Two of three are 66.67 percent, and the fraction is dropped, not rounded. A total of zero
    // gives 0 instead of a division.
    EXPECT_EQ(Util::Percent(2, 3), 66);
    EXPECT_EQ(Util::Percent(0, 0), 0);
    EXPECT_EQ(Util::GetPercentage(3, 0), 0);
    // A value beyond an end is reflected back into the range: 7 is 2 above 5 and becomes 3, and -1
    // is 1 below 0 and becomes 1.
    EXPECT_EQ(Util::PingPong(7, 2, 5), 3);
    EXPECT_EQ(Util::PingPong(-1, 0, 3), 1);
    EXPECT_EQ(Util::ConvertSecondsToTimer(125), "02 :05");
    EXPECT_EQ(Util::TrimEngineCloneName("Answer (Clone) 2"), "Answer");
    EXPECT_EQ(Util::RemoveBrackets("[ice]"), "ice");
    // The word has eight letters but ten bytes in UTF-8, so a limit of 9 that leaves it whole
    // proves that letters are counted. A text exactly as long as the limit already gets the dots.
    EXPECT_EQ(Util::StringCutoff("smørbrød", 8), "smørbrød...");
    EXPECT_EQ(Util::StringCutoff("smørbrød", 9), "smørbrød");
    EXPECT_EQ(Util::SeparateChars("1234567"), "1 234 567");
    EXPECT_EQ(Util::SeparateChars("123"), "123");
    // The flag puts a space between the minus and the number; the groups of three are the same
    // either way.
    EXPECT_EQ(Util::CashifyScore(-1500, true), "- 1 500");
    EXPECT_EQ(Util::CashifyScore(-1500, false), "-1 500");
    EXPECT_EQ(Util::RichTextColorStartTag(Color32(255, 128, 0)), "<color=#FF8000>");
    // Here alpha comes last, as on the web, so 80 is 128 of 255. HexToArgb below expects it first.
    EXPECT_EQ(ColorUtility::FromHexString("#FF000080").a, 128 / 255.0f);
    // Text that can't be read gives black here, while HexToArgb throws.
    EXPECT_EQ(ColorUtility::FromHexString("abc"), Color::Black());
    EXPECT_EQ(ColorUtility::HexToArgb("80FF0000"), Color(1, 0, 0, 128 / 255.0f));
    EXPECT_THROW(ColorUtility::HexToArgb("80FF00GG"), FormatException);
    EXPECT_TRUE(ColorUtility::IsLightColor(Color::White()));
    std::vector letters{'a', 'b', 'c'};
    // The first item can't go further up, so this changes nothing; the next call then swaps b and
    // c.
    Util::MoveUp(letters, 0);
    Util::MoveDown(letters, 1);
    EXPECT_EQ(letters, (std::vector{'a', 'c', 'b'}));
}

// A page whose grace and period can be set between calls, since GetTimeBonus asks for them through
// these overrides.
struct BonusPage final : QuestionPanel {
    TYPE(BonusPage, QuestionPanel)
public:
    float TimeBonusGracePeriod() const override { return grace; }
    float TimeBonusPeriod() const override { return period; }
    void BeginShowMinigameInternal() override {}
    float grace = 0.5f, period = 5;
};

TEST_F(PortraitToolkitTest, QuickAnswersEarnMore) {
    auto page = Object("Page")->AddComponent<BonusPage>();
    struct {
        float grace, period, spent;
        // The full bonus holds during the grace time and then falls evenly to zero over the
        // period. With grace 0.5 and period 5, an answer after 3 seconds has used 2.5 of 5, so 50
        // of 100 remain; after 5.6 the 5.5 seconds are over. Halves go to the even number: 2.5
        // becomes 2, and 3.5 becomes 4.
        int most, bonus;
    } const cases[]{{0.5f, 5, 0.4f, 100, 100}, {0.5f, 5, 3, 100, 50}, {0.5f, 5, 5.6f, 100, 0},
                    {2, 10, 7, 10, 5},         {0, 10, 5, 5, 2},      {0, 10, 5, 7, 4}};
    for (auto& each : cases) {
        page->grace = each.grace;
        page->period = each.period;
        EXPECT_EQ(page->GetTimeBonus(each.spent, each.most), each.bonus) << each.spent;
    }
}

struct PlainQuizButton final : QuizButton {
    TYPE(PlainQuizButton, QuizButton)
};

TEST_F(PortraitToolkitTest, AnAnswerIsSelectedOnce) {
    auto button = Object("Answer")->AddComponent<PlainQuizButton>();
    int selected = 0;
    button->AnswerSelected().AddListener([&](const Ref<QuizButton>&) { selected++; });
    // The last argument makes the answer a wrong one, which is why its class is negative-score
    // once it is selected.
    button->SetQuestionAnswer(New<QuestionAnswer>(nullptr, "a", MediaElement(), false));
    EXPECT_EQ(button->GetStatusClass(), "");
    button->SetIsDisabled(true);
    // A disabled button ignores the selection and doesn't keep it for later: the count is still 1
    // after the two calls that follow, the second of which finds it selected already.
    button->OnSelect();
    button->SetIsDisabled(false);
    button->OnSelect();
    button->OnSelect();
    EXPECT_EQ(selected, 1);
    EXPECT_EQ(button->GetStatusClass(), "negative-score");
    // Taking the selection back makes the button ready to report again.
    button->SetIsSelected(false);
    button->OnSelect();
    EXPECT_EQ(selected, 2);
}

TEST_F(PortraitToolkitTest, ALineSaysWhatIsLeftToChoose) {
    auto line = Show<RemainingAnswersIndicator>(R"({"name": "Line", "components": ["RemainingAnswersIndicator"]})");
    // Looks the text up at every call, because it changes while time runs.
    auto text = [&] { return line->GetComponent<RichTextUi>()->GetText(); };
    using Hide = RemainingAnswersIndicator::HideRule;
    // The first text has nothing to replace, so it appears without a pulse. Later ones wait for
    // the middle of the pulse, and by 0.3 seconds the scale is back at 1.
    line->Set(0, 3, Hide::Never);
    EXPECT_EQ(text(), "Choose 3 more") << "at once";
    line->Set(2, 3, Hide::Never);
    EXPECT_EQ(text(), "Choose 3 more") << "it changes in the middle of its pulse";
    Run(0.3);
    EXPECT_EQ(text(), "Choose 1 more");
    EXPECT_EQ(line->Host().LocalScale().x, 1);
    // One answer in total needs no hint under this rule, so the line ends up empty.
    line->Set(0, 1, Hide::OneAnswerTotal);
    Run(1);
    EXPECT_EQ(text(), "");
    line->Set(0, 1, Hide::Never);
    // Clear comes before the pulse has put in the new text. It has to win over that pending
    // change, or "Choose 1 more" would still turn up.
    line->Clear();
    Run(1);
    EXPECT_EQ(text(), "") << "who answers at once isn't asked again";
}

TEST_F(PortraitToolkitTest, TheLoadingWindowCounts) {
    host->Show();
    auto window = LoadingWindow::Instance();
    auto text = [&](const char* part) { return window->Host().Find(part)->GetComponent<TextGraphic>()->GetText(); };
    window->Show("Somebody is coming", 3);
    EXPECT_EQ(text("Card/Message"), "Somebody is coming");
    // Zero, one and two of three steps. 66.67 becomes 67, so the window rounds where Util::Percent
    // cuts off.
    for (std::string share : {"0%", "33%", "67%"}) {
        Step();
        EXPECT_EQ(text("Card/Share"), share);
        window->IncrementLoadingPercentage();
    }
    auto card = window->Host().Find("Card")->GetComponent<CanvasGroup>();
    // The card stays transparent at first and is fully there half a second later, so a quick load
    // doesn't make it flash.
    Run(0.2);
    EXPECT_EQ(card->Alpha(), 0) << "short waits pass without it";
    Run(0.5);
    EXPECT_EQ(card->Alpha(), 1);
    Look();
    // Without steps there is no share to tell, so that part is switched off and only the message
    // remains.
    window->Show("A moment", 0);
    EXPECT_FALSE(window->Host().Find("Card/Share")->IsActive());
    window->Hide();
    Run(1);
    EXPECT_FALSE(window->Host().IsActive());
}

// A page for which everything goes wrong: it asks for an asset that doesn't exist, and its start
// is rejected. The counter tells whether it was asked to start at all.
struct WaitingPage final : QuestionPanel, IBigAssetConsumer {
    TYPE(WaitingPage, QuestionPanel)
public:
    std::string LoadingMessageToken() const override { return "info_starting_dialogue"; }
    std::vector<std::string> GetAssetNames() const override { return {"nobody"}; }
    // Reached even though preparing failed, with an empty set of assets. The rejection then tests
    // that a failed start also opens the screen.
    Promise<> PromiseStartWithAssets(const BigAssets& cachedAssets) override {
        starts++;
        EXPECT_TRUE(cachedAssets.empty());
        return Promise<>::Rejected(InvalidOperationException("It can't start."));
    }
    Routine UnloadAssetsRoutine(std::vector<std::string>) override { co_return; }
    std::function<bool(const CachedBigAsset&)> GetUnloadKeeperSelector(const std::vector<std::string>&) const override {
        return [](auto&) { return false; };
    }
    void BeginShowMinigameInternal() override {}
    int starts = 0;
};

TEST_F(PortraitToolkitTest, TheScreenOpensAgainWhateverAPageLacks) {
    panels->SetActive(true);
    // First a page that stays, then one that is destroyed right after the preparation began.
    for (bool isLeft : {false, true}) {
        auto page = Object("Page")->AddComponent<WaitingPage>();
        page->SetMinigame(New<InfoMinigameElement>());
        page->BeginShowMinigame();
        auto started = BigAssetFacilitator::PrepareAndStart(Ref<IBigAssetConsumer>(page), Promise<>::Resolved());
        // The promise must still settle, but the page may not be started any more. Its counter can
        // be read afterwards because the Ref holds the object.
        if (isLeft) Destroy(&page->Host());
        EXPECT_TRUE(RunUntil([&] { return !started.IsPending(); }));
        Run(0.5);
        EXPECT_EQ(page->starts, isLeft ? 0 : 1);
        EXPECT_FALSE(Fader::IsFadedOut());
        // Resolved at once means there is nothing left to fade, although a whole second was asked
        // for.
        EXPECT_TRUE(Fader::FadeIn(1).IsResolved()) << "taps go through it";
        EXPECT_FALSE(LoadingWindow::Instance()->Host().IsActive());
        // One list serves both rounds, though only the page that stays gets as far as its own
        // rejection.
        LogsOnly({"MissingResourceException: nobody", "CancelledException: Could not prepare big assets",
                  "InvalidOperationException: It can'"});
    }
}

TEST_F(PortraitToolkitTest, NobodyWaitsForAPageThatWasLeft) {
    panels->SetActive(true);
    auto begin = [] {
        auto page = Object("Page")->AddComponent<WaitingPage>();
        page->SetMinigame(New<InfoMinigameElement>());
        page->BeginShowMinigame();
        // Set by hand, so that the preparation finds a load under way that never ends, and the
        // window stays up until the page is left.
        page->loadingStatus = BigAssetStatus::Preparing; // and the server is silent
        BigAssetFacilitator::PrepareAndStart(Ref<IBigAssetConsumer>(page), Promise<>::Resolved());
        return page;
    };
    auto isWaiting = [] { return LoadingWindow::Instance()->Host().IsActive(); };
    auto first = begin();
    Run(0.5);
    first->StopMinigame();
    // The second page begins right after the first one stops. The end of the first wait must not
    // close the window that now belongs to the second.
    auto second = begin();
    Run(0.5);
    EXPECT_TRUE(isWaiting()) << "for the page that is there now";
    second->StopMinigame();
    Run(0.5);
    EXPECT_FALSE(isWaiting());
}

TEST_F(PortraitToolkitTest, APageStartsAlsoWhenAnotherFadeTakesOver) {
    panels->SetActive(true);
    auto page = Object("Page")->AddComponent<WaitingPage>();
    page->SetMinigame(New<InfoMinigameElement>());
    page->BeginShowMinigame();
    auto started = BigAssetFacilitator::PrepareAndStart(Ref<IBigAssetConsumer>(page), Promise<>::Resolved());
    EXPECT_TRUE(RunUntil([&] {
        // Starts a competing fade at every check until the page has started. Each can cancel the
        // one the facilitator waits for, as well as the one before it, hence MarkHandled here and
        // FadeCancelledException in the log below.
        if (page->starts == 0) Fader::FadeIn(0.1f).MarkHandled();
        return !started.IsPending();
    }));
    EXPECT_EQ(page->starts, 1);
    LogsOnly({"MissingResourceException: nobody", "CancelledException: Could not prepare big assets",
              "InvalidOperationException: It can'", "FadeCancelledException"});
}

// The using declaration makes Show callable from the test.
struct PlainOverlay final : OverlayPanel {
    TYPE(PlainOverlay, OverlayPanel)
public:
    using OverlayPanel::Show;
};

TEST_F(PortraitToolkitTest, AnOverlayClosesWithATapBesideIt) {
    // The JSON names the type as text, so it has to be registered before the scene is read.
    Types::Add<PlainOverlay>();
    auto overlay = Show<PlainOverlay>(R"({"name": "Overlay", "rect": {"anchorMin": 0, "anchorMax": 1, "sizeDelta": 0},
        "components": [{"type": "PlainOverlay", "backgroundLayer": "Dark"}],
        "children": [{"name": "Dark", "rect": {"anchorMin": 0, "anchorMax": 1, "sizeDelta": 0}, "components": ["Image", "CanvasGroup"]}]})");
    auto dark = overlay->Host().Find("Dark")->GetComponent<CanvasGroup>();
    overlay->Initialize();
    overlay->Show();
    Run(1);
    EXPECT_EQ(overlay->PanelState(), TransitionState::Shown);
    // The overlay has no card, so any place on the screen hits its dark layer.
    QuizTest::Click(Vector2{100, 100});
    Run(1);
    EXPECT_EQ(overlay->PanelState(), TransitionState::Hidden);
    overlay->Show();
    // Stops in the middle of the fade, once some darkness is there. Hide has to end that fade, or
    // it would go on and leave the layer dark.
    EXPECT_TRUE(RunUntil([&] { return dark->Alpha() > 0; }));
    overlay->Hide();
    Run(1);
    EXPECT_EQ(dark->Alpha(), 0) << "it was still getting dark";
}

TEST_F(PortraitToolkitTest, APageOfOnesOwnNeedsNoDecoration) {
    // Opens the JSON up to the quote before the component's type, so each page text below begins
    // with a type name and closes what was opened here.
    const std::string start = R"({"name": "Page", "components": [{"type": ")",
                      media = R"({"name": "Media", "components": ["MediaPanel"]})",
                      answer = R"("rect": {"sizeDelta": [600, 100]}, "components": ["Image", "CanvasGroup", "Button")";
    // Minus one means that no result has come yet, which keeps a score of 0 distinct from silence.
    float percent = -1;
    auto play = [&](const std::string& page, const Ref<MinigameElementBase>& element) {
        auto shown = Show<QuestionPanel>(start + page);
        Step();
        percent = -1;
        // Subscribed before the page begins, so that no result can be missed.
        shown->QuestionComplete().Subscribe([&](auto& result) { percent = result->CorrectPercent(); });
        shown->SetMinigame(element);
        shown->BeginShowMinigame();
        Run(0.5);
        return shown;
    };

    auto statement = As<TrueFalseMinigameElementControl>(play(
        R"(TrueFalseMinigameElementControl", "mediaPanel": "Media", "incorrectColor": "#FF0000", "trueButton": "Yes", "falseButton": "No"}],
            "children": [)" +
            media + R"(, {"name": "Yes", )" + answer + R"(]}, {"name": "No", )" + answer + "]}]}",
        New<TrueFalseMinigameElement>()));
    // A new statement is false unless told otherwise, so "true" is the wrong answer: 0 percent and
    // the red of incorrectColor.
    statement->AnswerClicked(true);
    Run(0.5);
    EXPECT_EQ(percent, 0);
    EXPECT_EQ(statement->Host().Find("Yes")->GetComponent<Image>()->GetColor(), Color::Red());

    auto pictures = New<MultipleChoiceImagesMinigameElement>();
    pictures->answers.push_back(New<MultipleChoiceAnswer>());
    auto grid = play(
        R"(MultipleChoiceImagesMinigameElementControl", "buttonTemplate": "Answer", "gridLayoutGroup": "Grid", "footerText": "Line"}],
            "children": [{"name": "Answer", )" +
            answer + R"(, {"type": "MultipleChoiceImageAnswerButton", "feedbackBackground": "Frame"}],
                "children": [{"name": "Frame", "components": ["Image"]}]},
            {"name": "Grid", "components": ["GridLayout"]}, {"name": "Line", "components": ["RemainingAnswersIndicator"]}]})",
        pictures);
    // The search starts at the grid, so it finds the copy made for the answer and not the template
    // beside it. The result is there without any time passing.
    grid->Host().Find("Grid")->FindBelow<QuizButton>()->OnSelect();
    EXPECT_EQ(percent, 0);

    auto order = New<RankingMinigameElement>();
    for (int i = 0; i < 4; i++) order->answers.push_back(New<CompetenceAnswer>());
    auto ranking = play(
        R"(RankingMinigameElementControl", "mediaPanel": "Media", "buttonTemplate": "Row", "numberTemplate": "Number", "answersLayoutElement": "List", "buttonsContainer": "List", "buttonHeight": 100}],
            "children": [)" +
            media + R"(, {"name": "Row", )" + answer +
            R"(, {"type": "RankTextAlternativeButton", "answerTextField": "Label"}],
                "children": [{"name": "Label", "components": ["RichTextUi"]}]},
            {"name": "Number", "components": ["RichTextUi"]}, {"name": "List", "components": ["LayoutElement"]}]})",
        order);
    std::vector<Vector2> numbers;
    // The labels of the rows are of the same type but empty, as the answers have no text; leaving
    // those out keeps the numbers.
    for (auto& text : ranking->Host().Find("List")->FindAllBelow<RichTextUi>())
        if (!text->GetText().empty()) numbers.push_back(text->Rect().AnchoredPosition().Flat());
    // Rows 100 high with 20 between them are 120 apart, and four of them around the middle lie at
    // 180, 60, -60 and -180.
    EXPECT_EQ(numbers, (std::vector<Vector2>{{-250, 180}, {-250, 60}, {-250, -60}, {-250, -180}}));
    ranking->Continue(*host, {});
    Run(4);
    // Any share of right places will do; it matters that going on brought a result.
    EXPECT_GE(percent, 0);
    LogsOnly({"Creating a ScoringDefinition"});
}

}

}
