/*
 * Takes the place of the browser behind web views. The constructor installs a function that makes
 * a Browser for whoever starts one; the test's calls queue messages in it, and Receive hands them
 * out one at a time. What the view sends goes the other way, into the address and user agent. Only
 * a weak reference to the browser is kept here, so its owner decides when the page is gone.
 */
#include "support/ScriptedWeb.h"

#include <deque>

#include "engine/core/Exceptions.h"

namespace merivo {

class ScriptedWeb::Browser final : public WebBrowser {
public:
    explicit Browser(ScriptedWeb& web) : web(web) {}

    void Send(const WebMessage& message) override {
        if (message.kind == WebMessage::Load) web.address = message.text;
        if (message.kind == WebMessage::SetUserAgent) web.userAgent = message.text;
    }
    WebChannel::Result Receive(WebMessage& message) override {
        // The queue is emptied before Gone is told, so messages from before a crash still arrive.
        if (coming.empty()) return isGone ? WebChannel::Result::Gone : WebChannel::Result::Nothing;
        message = std::move(coming.front());
        coming.pop_front();
        return WebChannel::Result::Message;
    }
    void Resize(int newWidth, int newHeight, float) override {
        width = newWidth;
        height = newHeight;
        pixels.assign(static_cast<size_t>(width) * height, Color32(255, 255, 255));
        // The page is plain white, and this message announces all of it as new.
        coming.push_back({WebMessage::Frame, 0, 0, width, height});
    }
    int Width() const override { return width; }
    int Height() const override { return height; }
    std::span<const Color32> Pixels() const override { return pixels; }

    std::deque<WebMessage> coming;
    bool isGone = false;

private:
    ScriptedWeb& web;
    std::vector<Color32> pixels;
    int width = 0, height = 0;
};

ScriptedWeb::ScriptedWeb() {
    WebBrowser::SetStart([this] {
        auto started = std::make_shared<Browser>(*this);
        // A later start replaces the reference, and from then on messages go to the newest
        // browser.
        browser = started;
        return started;
    });
}
// The installed function holds a pointer to this object, so it has to go first.
ScriptedWeb::~ScriptedWeb() { WebBrowser::SetStart({}); }

// The parameter is auto because Browser is private to ScriptedWeb and can't be named here.
static void Tell(auto browser, WebMessage message) {
    if (!browser) throw InvalidOperationException("No view has a page.");
    browser->coming.push_back(std::move(message));
}
void ScriptedWeb::Start(const std::string& url) { Tell(browser.lock(), {.kind = WebMessage::Started, .text = url}); }
void ScriptedWeb::Finish(const std::string& url, int status) {
    Start(url);
    Tell(browser.lock(), {.kind = WebMessage::Finished, .a = status, .text = url});
}
void ScriptedWeb::Fail(int code, const std::string& text) {
    Tell(browser.lock(), {.kind = WebMessage::Failed, .a = code, .text = text});
}
void ScriptedWeb::Crash() {
    if (auto open = browser.lock()) open->isGone = true;
}

}
