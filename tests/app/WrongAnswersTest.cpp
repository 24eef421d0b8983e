/*
 * Lets the demo server cut, falsify or refuse its answers and checks that the app still ends up
 * with all it needs. Start goes through the content stages of a sign-in and repeats those that
 * fail, and Content sums up in one text what has been loaded. Most tests compare that text before
 * and after the trouble. Faults come with server.Fail and stay until their number is used up or
 * Heal takes them away.
 */
#include <filesystem>

#include "ShellTest.h"
#include "app/scenario/lifecycle/ModuleManager.h"
#include "app/shell/overlays/PopupPanel.h"
#include "app/shell/settings/LocalPlayerSettings.h"
#include "dialogue/model/Dialogs.h"
#include "engine/files/Files.h"
#include "engine/resources/Resources.h"
#include "flow/engine/FlowResourceConsumer.h"
#include "flow/engine/nodes/MacroNodes.h"
#include "minigames/framework/Minigame.h"
#include "model/SceneIndex.h"
#include "model/scenarios/ScenarioData.h"
#include "model/scoring/ScoringDefinition.h"
#include "npc/behaviour/AIKernel.h"
#include "npc/characters/Character.h"
#include "services/content/ResourceProvider.h"
#include "ui/components/LoadingScreen.h"
#include "world/scenes/SceneController.h"

namespace merivo {

namespace {

/// What scenarios are made of, while the content server has a bad day.
struct WrongAnswersTest : ShellTest {
    DemoServer server;
    const std::vector<std::string> documents = {
        "Dialogs.xml",         "FlowIndex.json",        "Flows/Intro.json", "FlowMacroTemplates.json",
        "Characters.xml",      "Kernels.xml",           "Scenes.xml",       "ScoringDefinitions.json",
        "CompetenceIndex.xml", "Quizzes/quiz-goods.xml"};

    /// Up to where the sign-in goes on, which tries again what has failed.
    void Start() {
        Restart();
        AddRooms();
        Resources::AddFolder(server.ConfigFolder());
        Scenes::Load("Language");
        Step();
        User::Initialize(server.SignIn("kari"));
        // The second stage begins only when the first has resolved. A rejected stage is reset, so
        // that the next WhenCompleted stands for a new try and not for the old failure. The loop
        // ends only with success, so a fault must run out or leave the stage able to complete.
        for (auto moment : {AccessMoment::BeforeLogin, AccessMoment::OnLoggedIn})
            for (bool isThere = false; !isThere;) {
                auto completed = ResourceProvider::WhenCompleted(moment);
                // Marked before the wait, because a rejection is an expected outcome here and
                // leads to the next try.
                completed.MarkHandled();
                ASSERT_TRUE(RunUntil([&] { return !completed.IsPending(); }));
                isThere = completed.IsResolved();
                if (!isThere) ResourceProvider::ResetMoment(moment);
            }
    }
    static std::string Content() {
        std::string counts;
        // Six counts, each followed by a space, then one word: with three of everything, "3 3 3 3
        // 3 3 all". Without a scene index, the engine's own scenes are counted.
        for (size_t count : {Dialogs::All().size(), FlowResourceConsumer::Flows().size(), Character::Roles().size(),
                             ScoringDefinition::GetAll().size(), Minigame::Elements::All().size(),
                             SceneIndex::Scenes().value_or(EngineScenes()).size()})
            counts += std::to_string(count) + " ";
        // Macros and kernels are not counted. One known entry of each stands for its whole
        // document.
        const bool hasMacros = Templates::Get("Staff") != nullptr,
                   hasKernels = AIKernels::TryGetByResourceId("kernel-staff") != nullptr;
        return counts + (hasMacros && hasKernels ? "all" : "some");
    }
};

TEST_F(WrongAnswersTest, ConnectionsThatAreCutAtAFirstStartKeepNothingBack) {
    Start();
    const std::string all = Content();
    // Empties the folder but leaves it standing, so the next Start finds no content from the one
    // before.
    for (auto& file : std::filesystem::directory_iterator(Files::DataFolder())) std::filesystem::remove_all(file);
    // Each document breaks off four times and then comes whole, so the repeated tries reach an
    // end.
    for (auto& document : documents) server.Fail({.path = "*/" + document, .times = 4, .cutAfter = 20});
    Start();
    EXPECT_EQ(Content(), all);
    TakeLog();
}

TEST_F(WrongAnswersTest, WhatCannotBeUsedNeverReplacesWhatCan) {
    Start();
    const std::string all = Content();
    // Two ways to be useless: first a well-formed answer that is something else, then the right
    // document with its second half missing.
    for (bool isHalf : {false, true}) {
        for (auto& document : documents) {
            // Read from the demo product and not from the server's copy, so the newlines of the
            // first round don't add up with those of the second.
            const std::string text = *Files::Read(DemoServer::DemoProduct() / "content" / document);
            // One newline in the first round and two in the second make the document new each time
            // without changing what it says.
            server.Write("content/" + document, text + (isHalf ? "\n\n" : "\n"));
            // Status 200 hides the trouble: only the content tells that the answer can't be used.
            // Of 1000 characters the first 500 arrive.
            if (isHalf) server.Fail({.path = "*/" + document, .status = 200, .body = text.substr(0, text.size() / 2)});
            else server.Fail({.path = "*/" + document, .status = 200, .body = R"({"status":"ok"})"});
        }
        Start();
        EXPECT_EQ(Content(), all);
        server.Heal();
        Start();
        EXPECT_EQ(Content(), all) << "and the server is well";
    }
    TakeLog();
}

TEST_F(WrongAnswersTest, AFlowThatWasNoneAtAFirstStartIsAskedForAgainByWhoWantsToPlay) {
    server.Fail({.path = "*/Intro.json", .status = 200, .body = R"({"error":"Try later"})"});
    Start();
    auto module = SceneObject::Create("Run")->AddComponent<FlowModule>();
    module->SetScenario(ScenarioData::Data()->GetScenario("intro"));
    // The sign-in has completed although this flow is missing, so it is up to Prepare to ask
    // again.
    EXPECT_FALSE(FlowModule::TryGetFlow(*module->Scenario()));

    // Prepare resolves in both rounds. With the bad answer still in place there is no flow
    // afterwards, and once the server is well there is one.
    for (bool isWell : {false, true}) {
        if (isWell) server.Heal();
        Promise<> prepared = module->Prepare();
        ASSERT_TRUE(RunUntil([&] { return !prepared.IsPending(); }));
        EXPECT_TRUE(prepared.IsResolved());
        EXPECT_EQ(FlowModule::TryGetFlow(*module->Scenario()) != nullptr, isWell);
    }
    TakeLog();
}

TEST_F(WrongAnswersTest, NobodyIsSentIntoAShopThatIsNotThere) {
    Start();
    // Seen already, so that no tutorial stands between the start and the menu.
    LocalPlayerSettings::SetHasSeenTutorial(true);
    server.Fail({.path = "*/Grocery.bundle", .status = 500});
    auto isInMenu = [] { return IsMenuReady(); };
    Scenes::Load("Boot");
    ASSERT_TRUE(RunUntil(isInMenu));

    auto scenario = ScenarioData::Data()->GetScenario("intro");
    auto news = [] { return Scenes::FindAllActive<PopupPanel>(); };
    EventBus::Publish(New<ModuleEvent::Selected>(scenario));
    // Right after the selection there may be no module yet and the menu may still be ready. The
    // popup is what shows that the attempt was made and given up.
    ASSERT_TRUE(RunUntil([&] { return !ModuleManager::CurrentModule() && isInMenu() && !news().empty(); }));
    news().front()->Hide();

    server.Heal();
    // The same scenario again: the failed attempt must not keep it from starting now.
    EventBus::Publish(New<ModuleEvent::Selected>(scenario));
    EXPECT_TRUE(RunUntil([] { return SceneController::IsSceneLoaded("Grocery") && !LoadingScreen::IsShown(); }));
    EXPECT_TRUE(ModuleManager::CurrentModule());
    TakeLog();
}

}

}
