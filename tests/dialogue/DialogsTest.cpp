/*
 * Checks how dialogue XML becomes a graph of nodes: reading, links between dialogues, clashes of
 * names and ids, scores, and loading from packaged files. A test writes its dialogues with the
 * fixture's helpers, loads them, looks them up and compares both the nodes and the log. A
 * successful load replaces the dialogues of the one before, and TakeLog empties the log, so the
 * order of loads and log checks matters.
 */
#include "DialogueTest.h"
#include "dialogue/DialogUtility.h"
#include "engine/files/Files.h"
#include "npc/behaviour/AIAgent.h"

namespace merivo {

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using DialogsTest = DialogueTest;

TEST_F(DialogsTest, TheWholeDocumentArrives) {
    Load(Text(12, "Greeting",
              Npc(1, "Hello. [Say it warmly]",
                  "<TalkTo>Boss</TalkTo><Links><TreeLink/></Links><Meta><Timeline><TimelineItems>"
                  "<TimelineItemSetNPCMood><Start>0.5</Start><Mood>Happy</Mood></TimelineItemSetNPCMood>"
                  "<TimelineItemFadeIn><Duration>2</Duration></TimelineItemFadeIn></TimelineItems></Timeline>"
                  "<OverrideTime>1.5</OverrideTime></Meta>" +
                      Then(You(2, "Hi [wave] there", "<ScoreDefinitions><string>s1</string></ScoreDefinitions>"))),
              "<Category>Sales; Service,,Onboarding</Category><Meta><GameActions><GameActionSetProperty>"
              "<PropertyName>patience</PropertyName><Value>2.5</Value></GameActionSetProperty>"
              "<GameActionSetCharacterPortraitText><Text>busy</Text></GameActionSetCharacterPortraitText></GameActions>"
              "<CameraTransform><XPos>1</XPos><YRot>90</YRot></CameraTransform></Meta>"));
    // Id and name joined, the name alone and the resource id must lead to the same object, not to
    // equal copies.
    auto dialog = Dialogs::GetDialog("12_Greeting");
    ASSERT_TRUE(dialog);
    EXPECT_EQ(Dialogs::GetDialog("Greeting"), dialog);
    EXPECT_EQ(Dialogs::GetDialogByResourceId("r12"), dialog);
    // Semicolons and commas both separate. Blanks are trimmed and the empty piece between the two
    // commas is dropped, which leaves three.
    EXPECT_THAT(dialog->Categories(), ElementsAre("Sales", "Service", "Onboarding"));
    EXPECT_EQ(dialog->meta.GameActionSetProperties().at(0)->value, "2.5");
    EXPECT_EQ(dialog->meta.CharacterPortraitText(), "busy");
    // Coordinates that the XML leaves out count as 0; here it gives XPos alone.
    EXPECT_EQ(dialog->meta.cameraTransform->GetPosition(), Vector3(1, 0, 0));
    EXPECT_EQ(dialog->npcs.at(0).gender, Gender::Female);

    auto node = dialog->GetNodeForId(1);
    // What stands in square brackets is taken out of the phrase and becomes the sub-phrase. The
    // gap closes to one blank: "Hi [wave] there" gives "Hi there" and "wave".
    EXPECT_EQ(node->GetPhrase(), "Hello.");
    EXPECT_EQ(node->GetSubPhrase(), "Say it warmly");
    EXPECT_EQ(node->GetName(), "D12N1");
    // Names are made of the ids of dialogue and node, here 12 and 1. The learner's lines get an M
    // at the end, as D17F3M does in the test of links.
    EXPECT_EQ(node->GetAudioFilename(), "D12F1");
    EXPECT_EQ(node->meta.overrideTime, 1.5f);
    EXPECT_EQ(node->meta.timeline->timelineItems.at(1)->duration, 2);
    EXPECT_EQ(node->children.at(0)->GetPhrase(), "Hi there");
    EXPECT_EQ(node->children.at(0)->GetSubPhrase(), "wave");
    EXPECT_EQ(node->children.at(0)->scoreDefinitions.at(0), "s1");
    EXPECT_EQ(node->children.at(0)->Parent(), node.Get());
    // The empty TreeLink of node 1 leads nowhere. That is reported after the links were resolved,
    // and the dialogue loads all the same.
    LogsOnly({"Found unresolved content link after resolve"});

    EXPECT_EQ(DialogUtility::ChoiceText(*node), "Hello.");
    // The words are changed in the loaded node, so the brackets must be split off after this point
    // and not once for good at loading.
    for (auto& words : node->languageSpecifications) words.phrase = "[Nod]";
    EXPECT_EQ(DialogUtility::ChoiceText(*node), "Nod") << "an answer without words says what is done";
}

TEST_F(DialogsTest, DialoguesOfOtherProductsFindTheCuesThatNobodyHereUses) {
    std::string cues;
    for (std::string name :
         {"FadeOut", "PlayNPCFacialAnimation", "PlayPlayerAnimation", "PlayPlayerFacialAnimation", "SetLookAt"})
        cues += "<TimelineItem" + name + "/>";
    // The elements are empty: a cue without start or duration still becomes an item of the
    // timeline.
    Load(Text(1, "Greeting",
              Npc(1, "Hello", "<Meta><Timeline><TimelineItems>" + cues + "</TimelineItems></Timeline></Meta>")));
    EXPECT_EQ(Dialogs::GetDialog("Greeting")->GetNodeForId(1)->meta.timeline->timelineItems.size(), 5u);
}

TEST_F(DialogsTest, LinksLendTextsAndPlantBranches) {
    auto link = [](const std::string& kind, const std::string& name) {
        return "<Links><" + kind + ">" + name + "</" + kind + "></Links>";
    };
    Load(
        Text(7, "A",
             Npc(1, "First",
                 Then(You(2, "", link("NodeLink", "D17F3M")) + You(4, "", link("TreeLink", "D17F3")) +
                      You(5, "Last")))) +
        Text(17, "B",
             Npc(1, "Other", Then(You(3, "Lent", Then(Npc(6, "Back", Then(You(8, "", link("TreeLink", "D17F1"))))))))) +
        Text(27, "C", Npc(1, "Start", Then(You(2, "", link("TreeLink", "D27F4")) + You(3, "b", Then(Npc(4, "y")))))));
    auto first = Dialogs::GetDialog(7)->roots.at(0);
    // Node 2 has a NodeLink: it stays where it is and borrows text and audio from node 3 of
    // dialogue 17. Node 4 has a TreeLink: it disappears, and the node it names is added behind the
    // other children. So 2, 4, 5 becomes 2, 5 and D17N3.
    ASSERT_EQ(first->children.size(), 3u);
    EXPECT_EQ(first->children[0]->GetPhrase(), "Lent");
    EXPECT_EQ(first->children[0]->GetAudioFilename(), "D17F3M");
    EXPECT_EQ(first->children[1]->id, 5);
    EXPECT_EQ(first->children[2]->GetName(), "D17N3");
    // The loop goes back to where it began, and nobody walks it twice.
    auto again = Dialogs::GetDialog(17)->GetNodeForId(6)->children.at(0);
    EXPECT_EQ(again, Dialogs::GetDialog(17)->roots.at(0));
    // Nodes 1, 3 and 6 remain. Node 8 was a link and gave way to the root, which is counted once
    // although it is reached twice.
    EXPECT_EQ(Dialogs::GetDialog(17)->GetAllNodes().size(), 3u);
    // The way goes from 1 over 3 to 6, which is two steps. The step back to 1 must not count, or
    // the search would never end.
    EXPECT_EQ(DialogNodeUtils::DecendantsDepth(*again), 2);
    EXPECT_EQ(Dialogs::GetDialog(17)->GetMaxScoreByCategory("x"), 0);
    // Where two ways lead to one place, the longer one counts.
    auto& start = *Dialogs::GetDialog(27)->roots.at(0);
    // The link leads from 1 straight to 4, a depth of 1, while the way over 3 has a depth of 2.
    EXPECT_EQ(DialogNodeUtils::DecendantsDepth(start), 2);
    EXPECT_EQ(DialogNodeUtils::LastDescendant(start).id, 4);
}

TEST_F(DialogsTest, ABrokenDialogueIsNamedAndTheOthersLoad) {
    // The two line breaks put the broken dialogue on the third line of the whole text. The message
    // must count from there and not from the start of the dialogue.
    auto loaded = Load("\n\n<Dialog id='1'><Name>Broken</Nam></Dialog>" + Text(2, "Whole", Npc(1, "x")));
    EXPECT_TRUE(loaded.IsResolved());
    EXPECT_THAT(TakeLog(), ElementsAre(HasSubstr("The dialogue <Dialog id='1'> can't be read: XML line 3")));
    EXPECT_EQ(Dialogs::All().size(), 1u);
    // When no dialogue at all can be read, the load is rejected and the earlier ones stay, which
    // is why "Whole" is still found below.
    EXPECT_TRUE(Load("<Dialog id='x'></Dialog>").IsRejected());
    LogsOnly({"The dialogue <Dialog id='"});
    EXPECT_TRUE(Dialogs::GetDialog("Whole"));
}

TEST_F(DialogsTest, SharedNamesBecomeUniqueAndSharedIdsAreReported) {
    Load(Text(1, "Greeting", Npc(1, "x")) + Text(2, "Greeting", Npc(1, "x"), "<NPCs/>"));
    // ElementsAre fixes the order too: the rename is logged before the clash of names and the
    // failed validation.
    EXPECT_THAT(TakeLog(),
                ElementsAre(HasSubstr("'Greeting' renamed to 'Greeting_Clerk'"), HasSubstr("Duplicate Names"),
                            HasSubstr("VALIDATION"), HasSubstr("InvalidResourceException")));
    EXPECT_TRUE(Load(Text(1, "A", Npc(1, "x")) + Text(1, "B", Npc(1, "x"))).IsResolved());
    EXPECT_THAT(TakeLog(), ElementsAre(HasSubstr("Duplicate IDs"), HasSubstr("Id: 1, Files:\n  A\n  B")));
    // Two dialogues with one id don't make the load fail. The id then leads to the one that comes
    // first in the text.
    EXPECT_EQ(Dialogs::GetDialog(1)->name, "A");
}

TEST_F(DialogsTest, TheBestWayIsFoundWhateverLeadsThere) {
    ScoringDefinition::Initialize(
        R"([{"name": "empathy.good", "category": "Service", "value": 3, "resource_id": "three"},
                                      {"name": "empathy.best", "category": "Service", "value": 5, "resource_id": "five"},
                                      {"name": "sales", "category": "Sales", "value": 9, "resource_id": "nine"}])");
    auto worth = [](const char* id) {
        return "<ScoreDefinitions><string>" + std::string(id) + "</string></ScoreDefinitions>";
    };
    Load(Text(1, "A",
              Npc(1, "x",
                  Then(You(2, "a", worth("three") + Then(Npc(4, "y", Then(You(5, "c", worth("five")))))) +
                       You(3, "b", worth("nine")) + You(6, "d", worth("none"))))));
    auto dialog = Dialogs::GetDialog(1);
    // A score is the sum along one way, and the best way counts. For Service, nodes 2 and 5 give 3
    // + 5 = 8 and the other ways give 0; for Sales, node 3 gives 9. The score id "empathy" covers
    // both names that begin with it, so it also comes to 8.
    EXPECT_EQ(dialog->GetMaxScoreByCategory("Service"), 8);
    EXPECT_EQ(dialog->GetMaxScoreByCategory("Sales"), 9);
    EXPECT_EQ(dialog->GetMaxScoreByScoreId("empathy"), 8);
    // An unknown score is reported with its node and dialogue and doesn't stop the count.
    EXPECT_THAT(TakeLog(), testing::Contains("Missing ScoringDefinition with resourceId none in node 6 of A"));
}

TEST_F(DialogsTest, ANodeThatIsStillHeldKnowsWhenItsDialogueIsGone) {
    Load(Text(3, "A", Npc(1, "x", Then(You(2, "a")))));
    auto node = Dialogs::GetDialog(3)->GetNodeForId(2);
    ASSERT_EQ(node->GetName(), "D3N2");
    // This load drops dialogue 3 while the test still holds one of its nodes. The node lives on,
    // but its ways to dialogue and parent must be cut: the name then uses 0 for the dialogue, and
    // the parent is null.
    Load(Text(4, "B", Npc(1, "y")));
    EXPECT_EQ(node->GetName(), "D0N2");
    EXPECT_EQ(node->Parent(), nullptr);
}

TEST_F(DialogsTest, ActionsAddToThePropertiesOfTheirCharacter) {
    auto target = Object("Clerk");
    auto& properties = target->AddComponent<AIAgent>()->Properties();
    auto run = [&](const char* name, const char* value) {
        auto action = New<GameActionSetProperty>();
        action->propertyName = name;
        action->value = value;
        action->SetOwner(target);
        action->Run();
        // The second run works on what the first one left. Numbers are added, 2.5 + 2.5 = 5, and
        // other text is appended. 1e99 is beyond the largest float, about 3.4e38, so it is treated
        // as text as well.
        action->Run();
    };
    run("patience", "2.5");
    run("mood", "calm");
    run("code", "1e99"); // a number that doesn't fit
    EXPECT_EQ(properties.GetFloat("patience"), 5);
    EXPECT_EQ(properties.GetString("mood"), "calmcalm");
    EXPECT_EQ(properties.GetString("code"), "1e991e99");
    LogsOnly({"AIKernels have not been loaded."});
}

TEST_F(DialogsTest, APackageCanCarryTheDialogues) {
    // An empty text sends the loader to the packaged folder. Nothing is there yet, so the load is
    // rejected and names the place where it looked.
    auto loaded = Dialogs::Initialize("");
    EXPECT_TRUE(loaded.IsRejected());
    loaded.MarkHandled();
    EXPECT_THAT(TakeLog(), ElementsAre("No Dialog resources found @ demo/all_dialogs/"));
    Files::SetPackagedFolder(Files::DataFolder() + "/package");
    for (int id : {1, 2})
        Files::Write(Files::PackagedFolder() + "/demo/all_dialogs/" + std::to_string(id) + ".xml",
                     Text(id, "D" + std::to_string(id), Npc(1, "x")));
    loaded = Dialogs::Initialize("");
    // Initialize is called without the stepping that Load does, so the engine gets some time
    // before the promise is looked at.
    Run(0.1);
    EXPECT_TRUE(loaded.IsResolved());
    EXPECT_TRUE(Dialogs::GetDialog("D1") && Dialogs::GetDialog("D2"));
}

}

}
