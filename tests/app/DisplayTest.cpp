#include "PlayTest.h"
#include "app/scenario/hud/ChallengeViews.h"
#include "dialogue/DialogManager.h"
#include "dialogue/views/DialogAlternativeSelectionView.h"
#include "engine/drawing/Screen.h"
#include "ui/components/XuiMovable.h"

namespace merivo {

namespace {

/// The first scenario in the real app, with a talk of the test's own that has every kind of view in it, and words as
/// long as in German.
struct DisplayTest : PlayTest {
    static std::string Node(int id, const std::string& phrase, const std::string& children,
                            const std::string& more = "", bool isPlayer = false) {
        return "<DialogNode id=\"" + std::to_string(id) + "\" player=\"" + (isPlayer ? "true" : "false") +
               "\"><NPC name=\"Grace\" gender=\"Female\"/><Meta><OverrideTime>1</OverrideTime></Meta>" + more +
               "<LanguageSpecifications>" +
               (phrase.empty() ? ""
                               : "<LanguageSpecification language=\"english\">" + phrase + "</LanguageSpecification>") +
               "</LanguageSpecifications><Children>" + children + "</Children></DialogNode>";
    }
    static std::string Says(const std::string& phrase, const std::string& tip = "") {
        return "<Phrase>" + phrase + "</Phrase>" + (tip.empty() ? "" : "<Feedback>" + tip + "</Feedback>");
    }
    static std::string Answer(int id, const std::string& phrase, const std::string& children,
                              const std::string& score = "", const std::string& tip = "") {
        return Node(id, Says(phrase, tip), children,
                    score.empty() ? "" : "<ScoreDefinitions><string>" + score + "</string></ScoreDefinitions>", true);
    }
    static std::string Tag(const std::string& name) { return "<Tags><Tag name=\"" + name + "\"/></Tags>"; }
    void WriteTalk() {
        auto end = Node(9, Says("Bis bald!"), "");
        auto reflection = Node(8,
                               Says("Was hat dazu geführt, dass Ihnen die Kundin bei der Lebensmittelunverträglichkeit "
                                    "vertraut hat?"),
                               end, Tag("reflection_node"));
        auto hurry = Node(5, "", Answer(6, "Ich helfe sofort!", reflection, "score-quick") + Answer(7, "Gleich.", ""),
                          Tag("quick_decision:6"));
        auto question =
            Node(1, Says("Guten Morgen! Wo finde ich die Lebensmittelunverträglichkeitsinformationen?"),
                 Answer(2, "Was genau verträgt sie nicht?",
                        Node(4, Says("Milch. Und schnell, das Kühlregal läuft aus!"), hurry), "score-listen",
                        "Erst fragen, dann empfehlen: So findet man jede Lebensmittelunverträglichkeit heraus.") +
                     Answer(3, "Die Fertiggerichte stehen da drüben, hinter der Obst- und Gemüseabteilung.", ""));
        std::string talks;
        for (auto* number : {"11", "12", "13"})
            talks += std::string("<Dialog id=\"") + number + "\"><ResourceId>dialogue-" + number +
                     "</ResourceId><Name>Talk " + number +
                     "</Name><NPCs><NPC name=\"Grace\" gender=\"Female\"/></NPCs><Roots>" + question +
                     "</Roots></Dialog>";
        server.Write("content/Dialogs.xml", "<Dialogs>" + talks + "</Dialogs>");
        server.Write("content/Challenges.xml", R"(<Challenges><Challenge><ResourceId>challenge-talk</ResourceId>
            <Identifier>talk</Identifier><PerfectDialogueChallengeTrigger><ScoreCategories><string>Service</string>
            </ScoreCategories></PerfectDialogueChallengeTrigger><HasCombo>true</HasCombo><ComboCount>3</ComboCount>
            </Challenge></Challenges>)");
    }

    static Ref<SceneObject> Hud(const std::string& path) { return Ui("Menu/Area/ScenarioHud/" + path); }
    static bool IsShown(const Ref<SceneObject>& panel) { return panel->GetComponent<XuiShowable>()->IsShown(); }
    bool Await(const std::function<bool()>& condition, double seconds = 20) {
        for (double time = 0; time < seconds && !condition(); time += 1 / 30.0) Step(1 / 30.0);
        return condition();
    }
    /// On a phone and on a tablet.
    void LookAround() {
        Look();
        Screen::Resize(1280, 800);
        Step();
        Look();
        Screen::Resize(360, 640);
        Step();
    }
    void Choose(int id) {
        Ref<Component> line;
        ASSERT_TRUE(Await([&] {
            for (auto& each : Scenes::FindAllActive<SelectableDialogNodeAlternative>())
                if (each->Data() && each->Data()->id == id) line = each;
            return line != nullptr;
        }));
        Run(0.8);
        LookAround();
        Tap(line);
    }
};

TEST_F(DisplayTest, ATalkShowsWhatItIsWorth) {
    WriteTalk();
    greets = tidiesUp = false;
    SignIn();
    Begin("intro");
    ASSERT_TRUE(PlayUntil([] { return DialogManager::Instance()->IsInDialog(); }));
    Choose(2);
    Run(0.3);
    EXPECT_TRUE(IsShown(Hud("Tips/Place/Tip")));
    EXPECT_TRUE(IsShown(Hud("FlyingStar")));
    EXPECT_FALSE(IsShown(Hud("Under"))) << "what there is to do can wait";
    LookAround();
    Run(1);
    LookAround();
    EXPECT_TRUE(Await([] { return IsShown(Hud("Top/Score/Stars/Bar/Star1/Lit")); }));

    Choose(6);
    auto card = Ui("Overlays/Reflection");
    ASSERT_TRUE(Await([&] { return IsShown(card); }));
    Run(5);
    LookAround();
    EXPECT_TRUE(IsShown(card)) << "there is time to think";
    Tap("Overlays/Reflection/Dialog/Continue");
    ASSERT_TRUE(Await([] { return !DialogManager::Instance()->IsInDialog(); }));
    EXPECT_EQ(ChallengeViewManager::TryGetView("talk")->TotalCount(), 1);
    Run(1);
    LookAround();
    Run(5);
    LookAround();
    for (auto& line : TakeLog()) EXPECT_THAT(line, testing::Not(testing::HasSubstr("xception")));
}

}

}
