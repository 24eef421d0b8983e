/*
 * Puts questions to the learner, by flow nodes and by the panel alone. The tests of PromptTest
 * start a flow, give the panel a second to appear, find it in the scene and press its buttons with
 * a scripted pointer; notes show which way the flow took. Those of PromptPanelTest leave the flow
 * out: Configure begins a question, WithOption adds answers, and DoPrompt gives a promise that
 * resolves when the question is over.
 */
#include "binding/BindingTypes.h"
#include "binding/CommandBinding.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Text.h"
#include "flow/nodes/NodesTest.h"
#include "flow/nodes/PromptPanel.h"
#include "gui/Fader.h"
#include "gui/Gui.h"
#include "services/texts/Texts.h"
#include "support/Devices.h"
#include "ui/Ui.h"
#include "world/World.h"

namespace merivo {

namespace {

using testing::HasSubstr;

struct PromptTest : AuthorTest {
    PromptTest() {
        AddBindingTypes();
        AddGui();
        AddUi();
        AddWorld();
        scene.Load(R"({"name": "Screen", "components": ["Canvas"]})");
        // Only "later" has a text, so that an option can be seen translated, as "Later", beside
        // one that is shown as written.
        Texts::HandleTextsReady("<Texts><Text id='later'><english>Later</english></Text></Texts>");
        scene.Load(R"({"name": "EventSystem", "components": ["EventSystem", "InputModule"]})");
    }
    // Looks the panel up anew on each call, since it comes and goes with its question. Label and
    // Click need one to be there.
    static Ref<SceneObject> Dialog() {
        auto panel = Scenes::FindActive<PromptPanel>();
        return panel ? panel->Host().Find("Dialog") : nullptr;
    }
    static std::string Label(const std::string& button) {
        auto object = Dialog()->Find(button);
        // A hidden button counts as empty, so labels joined together also tell which buttons are
        // shown.
        return object->IsActive() ? object->Find("Label")->GetComponent<Text>()->GetText() : "";
    }
    void Click(const std::string& button) {
        pointer.Press(Dialog()->Find(button)->Components().front());
        // A frame between pressing and releasing lets the input see both.
        Step();
        pointer.Release();
        Step();
    }
    ScriptedPointer pointer;
};

TEST_F(PromptTest, TheFlowGoesOnWithTheAnswer) {
    Start({{"ask", "PromptChoice",
            "Title:String=Till Message:String=Open|it? Choice|1:String=Now Choice|2:String=later", "", "A B"},
           Note("now"),
           Note("later")},
          {"Start > ask.In", "ask.A > now.In", "ask.B > later.In"});
    Run(1);
    EXPECT_EQ(Dialog()->Find("Headline")->GetComponent<Text>()->GetText(), "Till");
    EXPECT_EQ(Label("Primary") + Label("Secondary") + Label("Tertiary"), "NowLater");
    // Drops what was logged until now, so that the check at the end sees just the choice.
    TakeLog(true);
    Click("Secondary");
    Click("Primary"); // too late
    // The answer is given, but the flow goes on only once the panel has had time to leave.
    EXPECT_EQ(TakeNotes(), "");
    Run(1);
    EXPECT_EQ(TakeNotes(), "later");
    EXPECT_FALSE(Dialog());
    // Options count from 0, so 1 is the second one, which leads to output B.
    EXPECT_THAT(TakeLog(true), testing::Contains("Option Chosen: 1"));
}

TEST_F(PromptTest, ALongMessageLeavesTheButtonOnTheScreen) {
    std::string message = "Please";
    // Makes a text of 5006 characters: 6 for the first word and 5 for each of the thousand others.
    // A panel that simply grew with it would push the button below the lower edge, where y is 0.
    for (int i = 0; i < 1000; i++) message += "|wait";
    Start({{"tell", "PromptInfo", "Title:String Message:String=" + message + " Button:String=OK"}},
          {"Start > tell.In"});
    Run(1);
    EXPECT_GT(Dialog()->Find("Primary")->Rect()->WorldCorners()[0].y, 0);
}

TEST_F(PromptTest, APromptGoesWithItsFlow) {
    auto flux = Start({{"tell", "PromptInfo", "Title:String Message:String=Well|done Button:String=OK"}, Note("end")},
                      {"Start > tell.In", "tell.Out > end.In"});
    Run(1);
    EXPECT_TRUE(Dialog());
    flux->Abort();
    Step();
    EXPECT_FALSE(Dialog());
}

TEST_F(PromptTest, WithoutACanvasNothingCanBeAsked) {
    // The first root object is the screen with the canvas, which the constructor loaded.
    Destroy(Scenes::Active()->RootObjects().front());
    Step();
    EXPECT_THAT(Problem([&] {
                    Start({{"tell", "PromptInfo", "Title:String Message:String Button:String"}}, {"Start > tell.In"});
                }),
                HasSubstr("canvas"));
}

TEST_F(PromptTest, APlaceWithoutAScreenOfItsOwnAsksOnThatOfTheApp) {
    Fader::FadeIn(); // its cover lies over everything, and can't be seen
    // The new scene is empty and becomes the active one, so the canvas has to be found in another
    // scene.
    Scenes::SetActive(Scenes::Create("Shop"));
    Start({{"tell", "PromptInfo", "Title:String Message:String=Well|done Button:String=OK"}}, {"Start > tell.In"});
    Run(1);
    ASSERT_TRUE(Dialog());
    // Being there isn't enough: under the faded cover the dialog would be invisible too.
    EXPECT_EQ(CanvasGroup::At(*Dialog()).alpha, 1);
}

struct PromptPanelTest : PromptTest {
    Ref<PromptPanel> panel = scene.Load<PromptPanel>(R"({"template": "Templates/UI/[PromptPanel]"})");
};

TEST_F(PromptPanelTest, AnAnswerIsThereBeforeThePromiseResolves) {
    panel = scene.Load<PromptPanel>(R"({"name": "Bare", "components": ["PromptPanel"]})"); // hides at once
    std::string order;
    auto asked = panel->Configure("", "").WithOption("Yes", [&] { order += "chosen "; }).DoPrompt();
    // Joined before the choice is made, so the text records which comes first, the option's
    // callback or the promise.
    asked.Then([&] { order += "resolved"; });
    // The command can run although there is just one option; what rules it out below is that an
    // answer has been given.
    EXPECT_TRUE(panel->ChooseSecondaryOptionCommand()->CanExecute());
    panel->ChoosePrimaryOptionCommand()->Execute();
    EXPECT_EQ(order, "chosen resolved");
    EXPECT_TRUE(panel->HasChosenOption());
    EXPECT_FALSE(panel->ChooseSecondaryOptionCommand()->CanExecute());

    asked = panel->Configure("", "").WithOption("Yes").DoPrompt();
    // One option has index 0 only. The bad index throws, yet the promise resolves, so a flow that
    // waits for it isn't stuck.
    EXPECT_THROW(panel->ChooseOption(1), ArgumentOutOfRangeException);
    EXPECT_TRUE(asked.IsResolved()) << "the question is over all the same";
}

TEST_F(PromptPanelTest, AnAnswerCanLeadToTheNextQuestion) {
    panel = scene.Load<PromptPanel>(R"({"name": "Bare", "components": ["PromptPanel"]})");
    // Empty until the callback of the first question fills it.
    Promise<> next = nullptr;
    auto first = panel->Configure("", "")
                     .WithOption("Yes", [&] { next = panel->Configure("", "").WithOption("Sure").DoPrompt(); })
                     .DoPrompt();
    // The callback opens the second question on the same panel while the first is being closed.
    // Closing must resolve the first promise and leave the new one pending.
    panel->ChooseOption(0);
    EXPECT_TRUE(first.IsResolved());
    EXPECT_TRUE(next.IsPending());
    panel->ChooseOption(0);
    EXPECT_TRUE(next.IsResolved());
}

TEST_F(PromptPanelTest, ItTakesThreeOptionsForEachPrompt) {
    // The second round shows that Configure forgets earlier options; otherwise its "A" would
    // already be a fourth.
    for (int round = 0; round < 2; round++) {
        auto& builder = panel->Configure("", "").WithOption("A").WithOption("B").WithOption("C");
        EXPECT_THROW(builder.WithOption("D"), InvalidOperationException);
    }
}

TEST_F(PromptPanelTest, WithoutOptionsItGoesByItself) {
    auto told = panel->Configure("Saved", "").DoPrompt();
    // The panel leaves after more than ten seconds and at most eleven.
    Run(10);
    EXPECT_TRUE(told.IsPending());
    Run(1);
    EXPECT_TRUE(told.IsResolved());
}

}

}
