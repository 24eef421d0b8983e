/*
 * Checks which dialogue a character is given: by requirement, by how often it was started, by an
 * assigned default and by category. The tests load small dialogues through the fixture, ask a
 * selector for them and compare the names that come back. Where several fit equally well the
 * choice may vary, so names are collected in a set over many calls.
 */
#include "DialogueTest.h"
#include "dialogue/DialogSelector.h"
#include "services/config/DeveloperSettings.h"

namespace merivo {

namespace {

using testing::HasSubstr;

struct DialogSelectorTest : DialogueTest {
    Ref<Character> clerk = Person("clerk"); // found whatever the case
    static std::string When(const std::string& text, bool exclusive) {
        return "<Requirement><Value>" + text + "</Value><Exclusive>" + (exclusive ? "true" : "false") +
               "</Exclusive></Requirement>";
    }
    // With two equally likely dialogues, a hundred draws miss one of them with a chance of about 2
    // in 2^100. Each draw must find something, as the name is read right away.
    std::set<std::string> ChosenOf(DialogSelector& selector) {
        std::set<std::string> chosen;
        for (int i = 0; i < 100; i++) chosen.insert(selector.GetBestDialogFor(clerk)->name);
        return chosen;
    }
};

TEST_F(DialogSelectorTest, WhatFitsAndWasNotSaidYetComesFirst) {
    Load(Text(1, "A", Npc(1, "x")) + Text(2, "B", Npc(1, "x")) +
         Text(3, "Angry", Npc(1, "x"), When("tag=angry", true)));
    DialogSelector selector(Dialogs::All());
    EXPECT_EQ(ChosenOf(selector), (std::set<std::string>{"A", "B"}));
    // The selector already exists here, so it has to look at the count with each choice and not
    // when it is built.
    Dialogs::GetDialog("A")->timesStartedCount = 1;
    EXPECT_EQ(ChosenOf(selector), std::set<std::string>{"B"});
    clerk->Tags().Add("angry");
    EXPECT_EQ(ChosenOf(selector), std::set<std::string>{"Angry"});
    clerk->AssignDefaultDialog(Dialogs::GetDialog("A"));
    EXPECT_EQ(ChosenOf(selector), std::set<std::string>{"A"});
}

TEST_F(DialogSelectorTest, OnlyAuthorsTalkAboutNewContentWithoutANewStart) {
    auto manager = DialogManager::Instance(); // before there is any
    auto loadAndTalk = [&](const char* name) {
        Load(Text(1, name, Npc(1, "x")));
        return manager->Selector()->GetBestDialogFor(clerk)->name;
    };
    EXPECT_EQ(loadAndTalk("Yesterday"), "Yesterday");
    // A second load leaves the selector with its old dialogues, although the content now holds
    // just the new one.
    EXPECT_EQ(loadAndTalk("Today"), "Yesterday");
    Settings::Get<DeveloperSettings>().bringNewContent = true;
    EXPECT_EQ(loadAndTalk("Tomorrow"), "Tomorrow");
}

TEST_F(DialogSelectorTest, EachOfACategoryComesOnceBeforeAnyComesAgain) {
    std::string text;
    for (int id = 1; id <= 3; id++)
        text += Text(id, "D" + std::to_string(id), Npc(1, "x"), "<Category>Tips; Other</Category>");
    Load(text);
    DialogSelector selector(Dialogs::All());
    for (int round = 0; round < 3; round++) {
        std::set<std::string> given;
        // Three draws that give three names leave no room for a repeat. The later rounds show that
        // a used-up category starts over. The case of its name doesn't matter.
        for (int i = 0; i < 3; i++) given.insert(selector.OverrideByCategory(clerk, "TIPS")->name);
        EXPECT_EQ(given.size(), 3u);
    }
    EXPECT_FALSE(selector.OverrideByCategory(clerk, "None"));
    EXPECT_THAT(TakeLog(), testing::ElementsAre("Could not find any dialogs in category None for clerk"));
}

TEST_F(DialogSelectorTest, NobodyTalksWithoutADialogue) {
    Load(Text(1, "A", Npc(1, "x"), "").replace(0, 0, ""));
    // The loaded dialogue belongs to the NPC Clerk, so nothing is left for this name.
    auto stranger = Person("Stranger");
    DialogSelector selector(Dialogs::All());
    EXPECT_FALSE(selector.SelectDialogFor(stranger));
    EXPECT_THAT(TakeLog(), testing::ElementsAre("Failed to select dialog for : Stranger (Character)"));
}

}

}
