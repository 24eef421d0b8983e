/*
 * Tests the web view, partly with pages in a real browser process and partly with a scripted
 * browser whose pages finish on command. The real pages come from a demo server and report back by
 * fetching addresses such as /told, so the tests learn what happens inside a page from the
 * server's list of requests. What the view reports goes into one list of statuses and paths. The
 * browser works at its own pace, so a test waits for the effect of one step before it takes the
 * next.
 */
#include "engine/web/WebView.h"

#include <csignal>
#include <fstream>

#include "engine/core/Exceptions.h"
#include "engine/ui/Image.h"
#include "support/DemoServer.h"
#include "support/ScreenTest.h"
#include "support/ScriptedWeb.h"

namespace merivo {

namespace {

/// A view in the middle of the screen.
struct WebViewTest : ScreenTest {
    // The frame leaves a border of 50 on each side of the screen, and Click relies on these
    // numbers.
    WebViewTest() : ScreenTest(900, 700) {
        frame = ShowImage("Frame", {}, {}, {800, 600});
        Open();
    }

    // Also called in the middle of a test, to replace a destroyed view by a new one with the same
    // listeners.
    void Open() {
        view = Object("[WebView]")->AddComponent<WebView>();
        view->SetReferenceRect(&frame->Rect());
        view->PageFinished().AddListener([this](int status, const std::string& url) {
            ended.push_back(std::to_string(status) + " " + url.substr(url.find("/", 8)));
        });
        view->PageError().AddListener([this](int code, const std::string& text) {
            ended.push_back("error " + std::to_string(code));
            reason = text;
        });
        view->Show();
    }
    /// Waits for the next page, or for what went wrong.
    std::string Next() {
        // Whatever arrived before the call is thrown away. A caller whose event may already be
        // there has to look at the list first.
        ended.clear();
        return RunUntil([&] { return !ended.empty(); }) ? ended.front() : "nothing";
    }

    Ref<Image> frame;
    Ref<WebView> view;
    std::vector<std::string> ended;
    std::string reason;
};

/// In a real browser.
struct WebPageTest : WebViewTest {
    /// Until it is drawn, and takes input.
    std::string Load(const std::string& html) {
        // The callback of an animation frame runs before that frame is painted, so the page waits
        // for a second one before it asks for /drawn.
        server.Write("pages/page.html",
                     "<!doctype html><meta charset=utf-8><script>requestAnimationFrame(()=>requestAnimationFrame(()=>"
                     "fetch('/drawn')))</script><body style='margin:0;font:16px sans-serif'>" +
                         html);
        const std::string address = server.Address() + "/pages/page.html";
        // Counted before loading, because earlier pages of the same test have asked for /drawn
        // too.
        const size_t before = Asked("/drawn").size();
        view->Load(address);
        std::string result = Next();
        if (result.starts_with("error")) {
            view->Load(address); // the browser's own process has died, as happens on busy machines: one tries again
            result = Next();
        }
        // The added words make a comparison with the plain result fail and say why.
        return RunUntil([&] { return Asked("/drawn").size() > before; }) ? result : result + ", but not drawn";
    }
    /// From the upper left corner of the page.
    void Click(float x, float y) {
        // The page counts y downwards and the screen upwards, with the page's top at 650: a click
        // at (100, 20) lands on (150, 630).
        pointer.Press(50 + x, 650 - y);
        Wait(0.05);
        pointer.Release();
        Wait(0.2);
    }
    /// Real time.
    void Wait(double seconds) {
        auto end = std::chrono::steady_clock::now() + std::chrono::duration<double>(seconds);
        // Runs the engine until the time is up instead of sleeping, so that input and answers keep
        // passing meanwhile.
        RunUntil([&] { return std::chrono::steady_clock::now() >= end; });
    }
    /// What the page has asked for, by its queries.
    std::vector<std::string> Asked(const std::string& path) {
        std::vector<std::string> queries;
        for (auto& request : server.Requests())
            if (request["path"] == path) queries.push_back(request["query"]);
        return queries;
    }
    /// Whether it says so, that often. What it asks for at once can come in any order.
    bool Tells(const std::string& what, int times = 1) {
        return RunUntil([&] { return std::ranges::count(Asked("/told"), what) >= times; });
    }
    /// To the browser's program.
    static bool Signal(int signal) {
        int told = 0;
        // Linux lists here the children started by the main thread, whose thread id equals the
        // process id.
        std::ifstream children("/proc/self/task/" + std::to_string(getpid()) + "/children");
        for (int child; children >> child;) {
            std::string name;
            std::ifstream("/proc/" + std::to_string(child) + "/comm") >> name;
            if (name == "merivo-web") told += kill(child, signal) == 0;
        }
        // Also false when several such programs run, since it would then be unclear which one the
        // test is about.
        return told == 1;
    }
    DemoServer server;
};

TEST_F(WebPageTest, ALearnerSignsInAndTheAppHearsTheFinalAddress) {
    // The form is sent by GET, so both fields end up in the final address. On each focus and input
    // the script tells the field's name and the length of its value.
    ASSERT_EQ(Load("<form action=/api/redirect><input name=name style='width:300px;height:40px'>"
                   "<input name=secret type=password><button>Go</form><script>for(let type of ['focusin','input'])"
                   "addEventListener(type,e=>fetch('/told?'+e.target.name+e.target.value.length))</script>"),
              "200 /pages/page.html");
    Click(100, 20);
    ASSERT_TRUE(Tells("name0"));
    // The é counts as one character, hence name4, but stands in the address as its two UTF-8
    // bytes, %C3%A9.
    keys.Type("José");
    ASSERT_TRUE(Tells("name4")) << testing::PrintToString(Asked("/told"));
    keys.Tap(Key::Tab);
    ASSERT_TRUE(Tells("secret0"));
    keys.Type("geheim");
    ASSERT_TRUE(Tells("secret6"));
    keys.Tap(Key::Return);
    EXPECT_EQ(Next(), "200 /api/redirect?name=Jos%C3%A9&secret=geheim");
}

TEST_F(WebPageTest, PagesScrollWithTheWheelAndUnderAFinger) {
    // It tells where it has come to rest.
    Load(
        "<div style='height:9000px'>Terms</div><script>let y=0,still=0;(function look(){still=scrollY==y?still+1:0;"
        "y=scrollY;if(still==20&&y)fetch('/told?'+Math.round(y));requestAnimationFrame(look)})()</script>");
    auto place = [&] {
        int furthest = 0;
        for (auto& told : Asked("/told")) furthest = std::max(furthest, std::stoi(told));
        return furthest;
    };
    pointer.MoveTo(450, 350);
    pointer.Scroll(-3);
    ASSERT_TRUE(RunUntil([&] { return place() > 50; }));
    const int afterWheel = place();
    auto finger = ScriptedPointer::Finger();
    finger.Press(450, 200);
    Wait(0.05);
    // The finger goes up by 15 times 15, that is 225, which moves the page further down. The 100
    // asked for below leaves room for a part that doesn't count as scrolling.
    for (int i = 0; i < 15; i++) {
        finger.MoveBy(0, 15);
        Wait(0.016);
    }
    finger.Release();
    EXPECT_TRUE(RunUntil([&] { return place() > afterWheel + 100; }));
}

TEST_F(WebPageTest, PagesReachNothingButTheWeb) {
    for (std::string address : {"file:///etc/hostname", "javascript:alert(1)", "data:text/html,hello"}) {
        view->Load(address);
        EXPECT_EQ(Next(), "error -1") << address;
    }
    // Neither by a redirect nor by a link.
    ended.clear();
    view->Load(server.Address() + "/test/redirect?to=file:///etc/hostname");
    Wait(0.5);
    // This holds for an empty list as well: the redirect may end in errors or in silence, but not
    // in a finished page.
    EXPECT_THAT(ended, testing::Each(testing::StartsWith("error")));
    EXPECT_EQ(Load("<a style='display:block;height:100px' href='file:///etc/hostname'>a file</a>"
                   "<a style='display:block;height:100px' href='/api/redirect' target=_blank>a new window</a>"),
              "200 /pages/page.html");
    // Lets late events come in before the list is emptied, as the next check expects silence.
    Wait(0.2);
    ended.clear();
    Click(30, 50);
    EXPECT_THAT(ended, testing::IsEmpty());
    Click(30, 150);
    // Click has already waited 0.2 seconds, and Next would throw away an event that came in during
    // that time.
    if (ended.empty()) Next();
    EXPECT_THAT(ended, testing::ElementsAre("200 /api/redirect"));
}

TEST_F(WebPageTest, TheNextLearnerMeetsNoCookies) {
    const std::string page = "<script>fetch('/told?'+document.cookie);document.cookie='name=ann;max-age=9999'</script>";
    // The first visit finds no cookie and sets one, the second finds it. This shows that cookies
    // do work within one view.
    Load(page);
    Load(page);
    EXPECT_TRUE(Tells("name=ann"));
    EXPECT_TRUE(Tells(""));
    DestroyNow(Ref<SceneObject>(&view->Host()));
    Open();
    Load(page);
    // The first visit of all has told this once. Had the cookie outlived its view, the page would
    // tell name=ann again and the count would stay at one.
    EXPECT_TRUE(Tells("", 2));
}

TEST_F(WebPageTest, AnEndedProgramIsAnErrorAndTheNextPageStartsAnother) {
    Load("Hello");
    ASSERT_TRUE(Signal(SIGKILL));
    EXPECT_EQ(Next(), "error -3");
    EXPECT_EQ(Load("Hello"), "200 /pages/page.html");
}

TEST_F(WebPageTest, WhatABusyProgramDoesNotTakeWaitsForIt) {
    Load("Hello");
    server.Write("pages/next.html", "<!doctype html>Next");
    ASSERT_TRUE(Signal(SIGSTOP));
    // The halted program reads nothing, yet these calls have to return. Their order matters too: a
    // StopLoading that overtook the Load below would end the new page.
    for (int i = 0; i < 2000; i++) view->StopLoading(); // more than a socket holds
    view->Load(server.Address() + "/pages/next.html");
    ASSERT_TRUE(Signal(SIGCONT));
    EXPECT_EQ(Next(), "200 /pages/next.html");
}

TEST_F(WebViewTest, ListenersMayDestroyTheView) {
    ScriptedWeb web;
    // The fixture's own listener has noted the page by the time this one destroys the view.
    view->PageFinished().AddListener([this] {
        view->Hide();
        DestroyNow(Ref<SceneObject>(&view->Host()));
    });
    view->Load("https://page.example");
    web.Finish("https://page.example/");
    // Both pages finish before the view reports either. The first report destroys the view, so the
    // second must reach nobody.
    web.Finish("https://page.example/next");
    EXPECT_EQ(Next(), "200 /");
    Step();
    EXPECT_FALSE(web.IsOpen());
    EXPECT_EQ(ended.size(), 1u);
}

TEST_F(WebViewTest, TheBackKeyAsksBeforeItCloses) {
    ScriptedWeb web;
    view->Load("https://page.example");
    pointer.Press(450, 350);
    Step();
    pointer.Release();
    Step();
    bool may = false;
    // Asked at each press of the key. It reads the variable by reference, so the same function
    // first refuses and then agrees.
    view->shouldClose = [&] { return may; };
    keys.Tap(Key::Escape);
    Run(0.1);
    EXPECT_TRUE(view);
    may = true;
    keys.Tap(Key::Escape);
    Run(0.1);
    EXPECT_FALSE(view);
    EXPECT_FALSE(web.IsOpen());
}

TEST_F(WebViewTest, APageEndsWithItsViewAlsoWhenThatWasNeverActive) {
    ScriptedWeb web;
    auto panel = Object("Panel");
    // Switched off before the view is added, so that the view is never enabled. Loading and
    // closing must not depend on that.
    panel->SetActive(false);
    auto hidden = Object("[WebView]", panel)->AddComponent<WebView>();
    hidden->Load("https://page.example");
    Step();
    EXPECT_TRUE(web.IsOpen());
    DestroyNow(panel);
    EXPECT_FALSE(web.IsOpen());
}

TEST_F(WebViewTest, WithoutABrowserCallersHearWhy) {
    // The exception doesn't leave Load. It arrives as an error event that carries its message.
    WebBrowser::SetStart([]() -> std::shared_ptr<WebBrowser> { throw InvalidOperationException("not installed"); });
    view->Load("https://page.example");
    EXPECT_EQ(Next(), "error -4");
    EXPECT_EQ(reason, "not installed");
    // The start function is shared by all views, so it is reset for the tests that follow.
    WebBrowser::SetStart({});
}

}

}
