/*
 * Builds startup screens from small JSON scenes, or from a template, and checks what a learner
 * would see as time passes. The tests drive a panel or view model directly, or publish on the
 * EventBus, let time go by with Run or Step, and then read properties, scales or pixels.
 * Onboarding is the exception: a panel defined here stands in for the real step handlers, so that
 * the test decides when a step ends. The time checks rest on durations set in the scenes or on
 * margins around the expected moment.
 */
#include "binding/BindingTypes.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "foundation/events/EventBus.h"
#include "gui/Gui.h"
#include "model/notifications/Notification.h"
#include "services/backend/User.h"
#include "startup/NotificationViewModel.h"
#include "startup/SignInTest.h"
#include "startup/SplashScreen.h"
#include "startup/Startup.h"
#include "startup/content/LoginFlowDownloaderViewModel.h"
#include "startup/onboarding/Onboarder.h"
#include "startup/onboarding/OnboardingStepHandlerPanel.h"
#include "startup/widgets/AcceptRejectPanel.h"
#include "startup/widgets/ApplicationVersionViewModel.h"
#include "startup/widgets/ProgressIndicator.h"
#include "ui/Ui.h"
#include "world/World.h"

namespace merivo {

namespace {

// Scenes name their components as strings, so the types have to be registered before a test loads
// its first scene.
struct StartTest : ScreenTest {
    StartTest() {
        AddBindingTypes();
        AddGui();
        AddUi();
        AddStartup();
        AddWorld();
    }
};

/// Takes a step, and leaves the rest to the test.
class Desk final : public OnboardingStepHandlerPanel {
    TYPE(Desk, OnboardingStepHandlerPanel)
public:
    // Static, so it outlives a single Desk and a single test; whoever uses it has to clear it
    // first.
    inline static std::vector<std::string> asked;
    void Answer() { CompleteStep(); }

protected:
    // Notes the name as the learner's list spells it and returns without completing, which keeps
    // the step open until Answer or a failure of the request.
    void HandleStep(const OnboardingStep& step) override { asked.push_back(step.name); }
    // In lower case, while the test's learner has "Shoes": names are matched without regard to
    // case.
    std::vector<std::string> HandledSteps() const override { return {"privacy", "shoes"}; }
    void OnLocalize() override {}
};

Ref<User> LearnerWith(std::vector<std::string> steps) {
    backend::UserInfo learner;
    learner.requiredOnboardingSteps = std::move(steps);
    return New<User>(learner);
}

TEST_F(StartTest, StepsAreAskedOneAfterAnother) {
    Types::Add<Desk>();
    Desk::asked.clear();
    auto desk = scene.Load<Desk>(R"({"name": "Desk", "components": ["Desk"]})");
    // LAUNCHER passes without a word, hat has no handler and is skipped with a log entry, and
    // Shoes is the first to reach the desk. The privacy step has to wait for its turn.
    auto way = Onboarder::OnboardUser(*LearnerWith({"LAUNCHER", "hat", "Shoes", "privacy"}));
    EXPECT_EQ(TakeLog(), std::vector<std::string>{"Onboarding step not implemented: hat"});
    EXPECT_EQ(Desk::asked, std::vector<std::string>{"Shoes"});
    // Completing Shoes brings up privacy, hence two names in the list. The whole way stays
    // pending, as the last step is still open.
    desk->Answer();
    EXPECT_EQ(Desk::asked.size(), 2u);
    EXPECT_TRUE(way.IsPending());
    // One failed step rejects the whole onboarding, not just itself.
    desk->Request()->Fail(Failure(InvalidOperationException("no")));
    EXPECT_TRUE(way.IsRejected());
    way.MarkHandled();

    // Without the desk nobody handles privacy. Unlike hat, that step must not be skipped, and it's
    // recognised inside a longer name and in other letters too.
    DestroyNow(&desk->Host());
    auto noWay = Onboarder::OnboardUser(*LearnerWith({"my_PRIVACY"})).MarkHandled();
    EXPECT_TRUE(noWay.IsRejected()) << "nobody gets in without it";
}

TEST_F(StartTest, TheSameMistakeOnceMoreCanBeSeen) {
    auto notice = Show<NotificationViewModel>(R"({"template": "Templates/UI/Notices"})")->Host().Find("Notice");
    EventBus::Publish(New<ErrorNotification>("Wrong code"));
    // One second lets the notice come to rest at its full size. The check has to stop the test if
    // it hasn't, because the movement measured below would prove nothing then.
    Run(1);
    ASSERT_NEAR(notice->LocalScale().x, 1, 0.001);
    EventBus::Publish(New<ErrorNotification>("Wrong code"));
    Run(0.1);
    // The text is the same as before, so only a new movement tells the learner that the mistake
    // happened again.
    EXPECT_GT(std::abs(notice->LocalScale().x - 1), 0.01);
}

TEST_F(StartTest, TheNewestNotificationIsShownOnceInItsColour) {
    auto banner = Show<NotificationViewModel>(R"({"name": "Notices", "components": [
        {"type": "NotificationViewModel", "TitleBackgroundColor": "#00F"}]})");
    // Read before anything is published, so the later comparisons don't depend on how the colour
    // was parsed.
    const Color blue = banner->TitleBackgroundColor();
    auto error = New<ErrorNotification>("The shop burns", "Oh");
    EventBus::Publish(error);
    EXPECT_EQ(banner->TextContent(), "The shop burns");
    EXPECT_NE(banner->TitleBackgroundColor(), blue);
    // The second notification replaces the first without a dismissal and has to bring back the
    // colour set in the scene.
    EventBus::Publish(New<Notification>("It was the toast"));
    EXPECT_EQ(banner->TextContent(), "It was the toast");
    EXPECT_EQ(banner->TitleBackgroundColor(), blue);
    // The command is spent at once, but the banner disappears only with the next step.
    banner->DismissNotificationCommand()->Execute();
    EXPECT_FALSE(banner->DismissNotificationCommand()->CanExecute());
    Step();
    EXPECT_FALSE(banner->IsVisible());
    EXPECT_FALSE(error->IsConsumed()) << "it was the other one";
}

TEST_F(StartTest, SplashesFollowEachOtherAndThenTheAppBegins) {
    double over = 0, start = Clock::Time();
    SplashScreen::OnSplashScreenComplete().AddListener([&] { over = Clock::Time() - start; });
    Show(R"({"name": "Splash", "rect": {"anchorMin": 0, "anchorMax": 1, "sizeDelta": 0},
        "components": [{"type": "SplashScreen", "loadNextSceneOnComplete": false,
        "showQuorlanLogo": false, "customSplashes": [{"displayTime": 1, "backgroundColor": "#F00"},
        {"displayTime": 2, "backgroundColor": "#0F0"}]}]})");
    // After one second the first splash still fills the corner in red, and after two the second
    // does in green. The display times make 3 seconds, and the expected 3.4 leave about 0.4 for
    // what happens around them.
    Run(1);
    Look();
    EXPECT_EQ(At(5, 5).r, 255);
    Run(1);
    Look();
    EXPECT_EQ(At(5, 5).g, 255);
    Run(2);
    EXPECT_NEAR(over, 3.4, 0.2);
}

TEST_F(StartTest, AVideoThatCantBeShownHoldsNobodyUp) {
    bool isOver = false;
    SplashScreen::OnSplashScreenComplete().AddListener([&] { isOver = true; });
    Show(R"({"name": "Splash", "components": [{"type": "SplashScreen", "loadNextSceneOnComplete": false}],
        "children": [{"name": "Film", "components": [{"type": "VideoPlayer", "url": "nowhere.mp4"}, "RawImage"]}]})");
    // No film ever starts here, so the splash has to give up by itself within these six seconds
    // and leave something in the log.
    Run(6);
    EXPECT_TRUE(isOver);
    EXPECT_FALSE(TakeLog().empty());
}

TEST_F(StartTest, ShortWaitsPassWithoutARing) {
    auto page = Show<CanvasGroup>(R"({"name": "Page", "components": ["CanvasGroup"], "children": [
        {"name": "Ring", "components": ["Image", "WaitingSign"]}]})");
    // The scene gives the ring no CanvasGroup of its own, yet one must be there by the time this
    // is called.
    auto isSeen = [&] { return page->Host().Find("Ring")->GetComponent<CanvasGroup>()->Alpha() > 0; };
    for (int i = 0; i < 2; i++) {
        // The wait counts only while the page is fully opaque: 0.2 seconds before and 0.2 during
        // the fading don't add up, but 0.4 in one piece are enough. The second round shows that
        // hiding the page starts the count again.
        Run(0.2);
        page->SetAlpha(0.5f); // it leaves
        Run(0.2);
        EXPECT_FALSE(isSeen());
        page->SetAlpha(1);
        Run(0.4);
        EXPECT_TRUE(isSeen());
        page->SetAlpha(0);
        Run(0.1);
        page->SetAlpha(1);
    }
    // The 0.4 seconds behind the other image would have been enough for the ring, so only the 0.2
    // after it may count.
    auto other = ShowImage("Other");
    Run(0.4);
    other->Host().SetActive(false);
    Run(0.2);
    EXPECT_FALSE(isSeen()) << "it was behind another page";
}

TEST_F(StartTest, OfTwoAnswersTheFirstCounts) {
    auto panel =
        Show<AcceptRejectPanel>(R"({"name": "Question", "components": ["TwoStatePanel", "AcceptRejectPanel"]})");
    panel->AcceptCommand()->Execute(); // nobody has asked
    // The declarations run in order, so the second GetChoice finds the first one open and rejects
    // it. The earlier Accept must not answer either of them.
    auto first = panel->GetChoice().MarkHandled(), second = panel->GetChoice();
    EXPECT_TRUE(first.IsRejected());
    Run(0.5);
    panel->RejectCommand()->Execute();
    panel->AcceptCommand()->Execute();
    EXPECT_TRUE(second.IsPending()) << "until the panel is gone";
    Run(0.5);
    EXPECT_FALSE(second.Value());
}

TEST_F(StartTest, ProgressIsTheShareOfTheSteps) {
    auto bar = Show<ProgressIndicator>(R"({"name": "Bar", "components": [{"type": "Image", "filled": true},
        {"type": "ProgressIndicator", "animationDuration": 0.2, "animationEasing": "Linear"}]})");
    bar->SetTotalSteps(4);
    // One step of four is 0.25, and 0.3 seconds outlast the animation of 0.2.
    bar->SetStep(1);
    Run(0.3);
    EXPECT_NEAR(bar->Image()->FillAmount(), 0.25, 0.01);
    // Step 7 is held at the total of 4. Halfway through the linear animation from 0.25 to 1 the
    // bar stands near 0.625, which is within the tolerance.
    bar->SetStep(7);
    EXPECT_EQ(bar->CurrentStep(), 4);
    Run(0.1);
    EXPECT_NEAR(bar->Progress(), 0.6, 0.1);
    // Without steps there is no share to compute; the bar has to go back to 0.
    bar->SetTotalSteps(0);
    Run(0.3);
    EXPECT_EQ(bar->Progress(), 0);
}

TEST_F(StartTest, TheDownloadIsCountedWithoutDividingByNothing) {
    auto view =
        Show<LoginFlowDownloaderViewModel>(R"({"name": "Download", "components": ["LoginFlowDownloaderViewModel"]})");
    EXPECT_EQ(view->DownloadStatusText(), "");
    EXPECT_EQ(view->Progress(), 0);
    view->SetTotalResourcesCount(10);
    view->SetResourcesDownloadedCount(6);
    // More than the total is ignored, so the text stays at 6 of 10.
    view->SetResourcesDownloadedCount(11);
    EXPECT_EQ(view->DownloadStatusText(), "60% (6/10)");
}

TEST_F(StartTest, TheDeviceTellsWhatItIs) {
    auto facts = Show<SystemInformationViewModel>(R"({"name": "Facts", "components": ["SystemInformationViewModel"]})");
    // The facts are texts; stoi throws if one doesn't begin with a number, which fails the test as
    // well.
    EXPECT_GT(std::stoi(facts->SystemMemorySize()), 100);
    EXPECT_FALSE(facts->GraphicsDeviceName().empty());
    EXPECT_GE(std::stoi(facts->GraphicsShaderLevel()), 300);
}

}

}
