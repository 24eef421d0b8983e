/*
 * Opens web pages by publishing UiEvent::ShowWebPage and checks when the panel closes and what
 * becomes of the promise. ScriptedWeb plays the browser, so the test decides when an address has
 * loaded or failed. The promise stays pending as long as its page is open.
 */
#include "ShellTest.h"
#include "app/shell/UiEvent.h"
#include "app/shell/web/WebViewPanel.h"
#include "engine/resources/Resources.h"
#include "support/ScriptedWeb.h"

namespace merivo {

namespace {

// Members are built before the constructor's body runs, so `web` is in place by the time the panel
// is shown.
struct WebPageTest : ShellTest {
    WebPageTest() {
        Show(R"({"template": "Templates/World/Sounds"})");
        panel = Show<WebViewPanel>(R"({"template": "Templates/Menu/WebPage"})");
    }
    Promise<> Open(std::string url, std::string closeOnUrl = {}) {
        auto page = EventBus::Promise::Publish(New<UiEvent::ShowWebPage>(std::move(url), std::move(closeOnUrl)));
        Run(0.5);
        return page;
    }
    ScriptedWeb web;
    Ref<WebViewPanel> panel;
};

TEST_F(WebPageTest, ItClosesWhereItsTaskIsDone) {
    auto survey = Open("https://survey.example/1", "https://api.example/redirect");
    EXPECT_EQ(web.Address(), "https://survey.example/1");
    auto isWaiting = [&] { return panel->Host().Find("Page/Sheet/Waiting")->IsActive(); };
    EXPECT_TRUE(isWaiting());
    web.Finish("https://survey.example/2");
    Run(0.5);
    EXPECT_FALSE(isWaiting());
    EXPECT_TRUE(survey.IsPending());
    // The address goes on after the one that was to close the page, so the two need not be equal
    // for the page to close.
    web.Finish("https://api.example/redirect?done=1");
    Run(0.5);
    EXPECT_FALSE(survey.IsPending());
    EXPECT_FALSE(web.IsOpen());
    EXPECT_FALSE(panel->IsActive());
}

TEST_F(WebPageTest, TheLearnerClosesItAndANewPageTakesThePlaceOfTheOld) {
    // The pages open from left to right. The second settles the promise of the first, though
    // nobody closed that one.
    auto terms = Open("https://page.example/terms"), privacy = Open("https://page.example/privacy");
    EXPECT_FALSE(terms.IsPending());
    EXPECT_EQ(web.Address(), "https://page.example/privacy");
    web.Fail(2, "no route");
    Run(0.1);
    EXPECT_TRUE(panel->HasFailed());
    EXPECT_EQ(TakeLog().size(), 1u);
    // The press lands at 322, 582, on what closes the page. It must still work after the page has
    // failed.
    pointer.Press(360 - 38, 640 - 24 - 34);
    Step();
    pointer.Release();
    Run(0.5);
    EXPECT_FALSE(privacy.IsPending());
    EXPECT_FALSE(web.IsOpen());
}

TEST_F(WebPageTest, KeysReachEachLinkOfAText) {
    DemoServer server;
    Resources::AddFolder(server.ConfigFolder());
    Show(R"({"name": "Text", "rect": {"sizeDelta": [300, 200]}, "components": [{"type": "RichTextUi", "fontSize": 20,
        "text": "<link=\"https://one.example\">One</link> or <link=\"https://two.example\">two</link>"}, "HyperlinkCatcher"]})");
    Run(0.1);
    // The first Tab reaches "One", the second must move on within the same text to "two", and
    // Return opens that.
    for (Key key : {Key::Tab, Key::Tab, Key::Return}) {
        Look();
        keys.Tap(key);
        Run(0.5);
    }
    EXPECT_EQ(web.Address(), "https://two.example");
}

TEST_F(WebPageTest, OnlyWebPagesOpen) {
    auto file = Open("file:///etc/passwd");
    EXPECT_TRUE(file.IsRejected());
    file.MarkHandled();
    EXPECT_FALSE(panel->IsActive());
}

}

}
