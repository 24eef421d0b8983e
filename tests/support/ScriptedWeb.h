#pragma once

#include "engine/web/WebBrowser.h"

namespace merivo {

/// The web as a test wants it. While it lives, web views open no real pages: the test says what comes of each address.
///
///     web.Finish("https://signin.example/api/redirect?code=1");
class ScriptedWeb {
public:
    ScriptedWeb();
    ~ScriptedWeb();
    ScriptedWeb(const ScriptedWeb&) = delete;

    /// Whether a view has a page, and the address that it was last told to load.
    bool IsOpen() const { return !browser.expired(); }
    const std::string& Address() const { return address; }
    std::string UserAgent() const { return userAgent; }

    // They reach the view with the next step.
    void Start(const std::string& url);
    void Finish(const std::string& url, int status = 200);
    void Fail(int code, const std::string& text);
    void Crash();

private:
    class Browser;
    std::weak_ptr<Browser> browser;
    std::string address, userAgent;
};

}
