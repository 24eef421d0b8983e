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
    WebViewTest() : ScreenTest(900, 700) {
        frame = ShowImage("Frame", {}, {}, {800, 600});
        Open();
    }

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
    std::string Load(const std::string& html) {
        server.Write("pages/page.html",
                     "<!doctype html><meta charset=utf-8><body style='margin:0;font:16px sans-serif'>" + html);
        const std::string address = server.Address() + "/pages/page.html";
        view->Load(address);
        std::string result = Next();
        if (!result.starts_with("error")) return result;
        view->Load(address); // the browser's own process has died, as happens on busy machines: one tries again
        return Next();
    }
    /// From the upper left corner of the page.
    void Click(float x, float y) {
        pointer.Press(50 + x, 650 - y);
        Wait(0.05);
        pointer.Release();
        Wait(0.2);
    }
    /// Real time.
    void Wait(double seconds) {
        auto end = std::chrono::steady_clock::now() + std::chrono::duration<double>(seconds);
        RunUntil([&] { return std::chrono::steady_clock::now() >= end; });
    }
    /// What the page has fetched.
    std::string Told() {
        std::string all;
        for (auto& request : server.Requests())
            if (request["path"] == "/told") all += request["query"].get<std::string>() + "\n";
        return all;
    }
    /// To the browser's program.
    static bool Signal(int signal) {
        int told = 0;
        std::ifstream children("/proc/self/task/" + std::to_string(getpid()) + "/children");
        for (int child; children >> child;) {
            std::string name;
            std::ifstream("/proc/" + std::to_string(child) + "/comm") >> name;
            if (name == "merivo-web") told += kill(child, signal) == 0;
        }
        return told == 1;
    }
    DemoServer server;
};

TEST_F(WebPageTest, ALearnerSignsInAndTheAppHearsTheFinalAddress) {
    ASSERT_EQ(Load("<form action=/api/redirect><input name=name style='width:300px;height:40px'>"
                   "<input name=secret type=password><button>Go"),
              "200 /pages/page.html");
    Wait(0.2);
    Click(100, 20);
    keys.Type("José");
    keys.Tap(Key::Tab);
    keys.Type("geheim");
    Wait(0.2);
    keys.Tap(Key::Return);
    EXPECT_EQ(Next(), "200 /api/redirect?name=Jos%C3%A9&secret=geheim");
}

TEST_F(WebPageTest, PagesScrollWithTheWheelAndUnderAFinger) {
    Load(
        "<div style='height:9000px'>Terms</div><script>addEventListener('scroll',()=>{clearTimeout(window.t);"
        "t=setTimeout(()=>fetch('/told?'+Math.round(scrollY)),50)})</script>");
    auto place = [&] { return std::atoi(Told().substr(Told().rfind('\n', Told().size() - 2) + 1).c_str()); };
    pointer.MoveTo(450, 350);
    Wait(0.2);
    for (int i = 0; i < 3; i++) {
        pointer.Scroll(-1);
        Wait(0.05);
    }
    ASSERT_TRUE(RunUntil([&] { return !Told().empty(); }));
    Wait(0.3);
    int afterWheel = place();
    EXPECT_GT(afterWheel, 50);
    auto finger = ScriptedPointer::Finger();
    finger.Press(450, 200);
    Wait(0.05);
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
    EXPECT_THAT(ended, testing::Each(testing::StartsWith("error")));
    EXPECT_EQ(Load("<a style='display:block;height:100px' href='file:///etc/hostname'>a file</a>"
                   "<a style='display:block;height:100px' href='/api/redirect' target=_blank>a new window</a>"),
              "200 /pages/page.html");
    Wait(0.2);
    ended.clear();
    Click(30, 50);
    EXPECT_THAT(ended, testing::IsEmpty());
    Click(30, 150);
    if (ended.empty()) Next();
    EXPECT_THAT(ended, testing::ElementsAre("200 /api/redirect"));
}

TEST_F(WebPageTest, TheNextLearnerMeetsNoCookies) {
    const std::string page = "<script>fetch('/told?'+document.cookie);document.cookie='name=ann;max-age=9999'</script>";
    Load(page);
    Load(page);
    EXPECT_TRUE(RunUntil([&] { return Told() == "\nname=ann\n"; }));
    DestroyNow(Ref<SceneObject>(&view->Host()));
    Open();
    Load(page);
    EXPECT_TRUE(RunUntil([&] { return Told() == "\nname=ann\n\n"; })) << Told();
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
    for (int i = 0; i < 2000; i++) view->StopLoading(); // more than a socket holds
    view->Load(server.Address() + "/pages/next.html");
    ASSERT_TRUE(Signal(SIGCONT));
    EXPECT_EQ(Next(), "200 /pages/next.html");
}

TEST_F(WebViewTest, ListenersMayDestroyTheView) {
    ScriptedWeb web;
    view->PageFinished().AddListener([this] {
        view->Hide();
        DestroyNow(Ref<SceneObject>(&view->Host()));
    });
    view->Load("https://page.example");
    web.Finish("https://page.example/");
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
    panel->SetActive(false);
    auto hidden = Object("[WebView]", panel)->AddComponent<WebView>();
    hidden->Load("https://page.example");
    Step();
    EXPECT_TRUE(web.IsOpen());
    DestroyNow(panel);
    EXPECT_FALSE(web.IsOpen());
}

TEST_F(WebViewTest, WithoutABrowserCallersHearWhy) {
    WebBrowser::SetStart([]() -> std::shared_ptr<WebBrowser> { throw InvalidOperationException("not installed"); });
    view->Load("https://page.example");
    EXPECT_EQ(Next(), "error -4");
    EXPECT_EQ(reason, "not installed");
    WebBrowser::SetStart({});
}

}

}
