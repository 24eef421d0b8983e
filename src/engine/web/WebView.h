#pragma once

#include "engine/events/Event.h"
#include "engine/scene/Component.h"

namespace merivo {

class RenderTexture;
class UiRect;
class WebBrowser;
class WebPage;
struct WebMessage;

/// Shows web pages over a rectangle of the interface. They run in a process of their own, with cookies that end with
/// the view. Listeners may hide and destroy it.
class WebView final : public Component {
    TYPE(WebView, Component)
    static void Describe(TypeBuilder<WebView>& type);

public:
    /// Only http and https. Whatever goes wrong is heard as `PageError`.
    void Load(const std::string& url);
    void StopLoading();
    void ClearCookies();
    void ClearCache();

    /// Pages load all the same; only this makes them seen.
    void Show(bool fades = false, float seconds = 0.4f) { SetShown(true, fades ? seconds : 0); }
    void Hide(bool fades = false, float seconds = 0.4f) { SetShown(false, fades ? seconds : 0); }
    bool IsShown() const { return isShown; }
    /// Keys go to the page; Escape closes it. A panel that is still coming takes them away again.
    void TakeKeys();

    /// Where pages are seen. The view's own rectangle unless another one was named before the first page.
    void SetReferenceRect(const Ref<UiRect>& value);

    const std::string& UserAgent() const { return userAgent; }
    void SetUserAgent(std::string value);
    /// What pages are asked to speak: "nb-NO". Without one it is the device's language.
    void SetLanguage(std::string locale);

    /// The address, when it starts to load.
    Event<std::string>& PageStarted() { return pageStarted; }
    /// The HTTP status, and the address after all redirects.
    Event<int, std::string>& PageFinished() { return pageFinished; }
    /// A code of the browser, and what went wrong in words for the log.
    Event<int, std::string>& PageError() { return pageError; }
    Event<int>& KeyCode() { return keyCode; }
    /// Asked when the learner goes back. The view closes when nobody is there to say no.
    std::function<bool()> shouldClose;
    void AskToClose();

    /// For the log: what follows the question mark can be a password.
    static std::string WithoutQuery(std::string_view url);

    /// The engine's call. Views on inactive objects hear of their pages too.
    static void StepAll();

protected:
    void Free() override;

private:
    friend class WebPage;

    void Start();
    void End();
    void SetShown(bool value, float seconds);
    void FitSize();
    void Step();
    void Hear(const WebMessage& message);
    void Tell(const WebMessage& message);

    std::string userAgent =
        "Mozilla/5.0 (X11; Linux x86_64) AppleWebKit/605.1.15 (KHTML, like Gecko) Version/18.5 Safari/605.1.15";
    std::string language;
    Ref<UiRect> frame;
    Event<std::string> pageStarted;
    Event<int, std::string> pageFinished, pageError;
    Event<int> keyCode;

    std::shared_ptr<WebBrowser> browser;
    std::string whyNoBrowser;
    Ref<WebPage> page;
    Ref<RenderTexture> texture;
    bool isShown = false;
};

}
