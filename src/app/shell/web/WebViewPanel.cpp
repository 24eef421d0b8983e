/*
 * Shows one web page at a time and resolves the request for it once the page is over. ShowPage
 * ends the previous page, creates a new view from the template and loads the address; the view's
 * events then drive the flags IsOpening and HasFailed. Hiding the panel, by whatever way, answers
 * the request and destroys the view.
 */
#include "app/shell/web/WebViewPanel.h"

#include "app/shell/overlays/UiManager.h"
#include "binding/SetNotify.h"
#include "engine/ui/UiRect.h"
#include "engine/web/WebView.h"

namespace merivo {

void WebViewPanel::Describe(TypeBuilder<WebViewPanel>& type) {
    type.Field("webViewTemplate", &WebViewPanel::webViewTemplate)
        .Field("webViewContainer", &WebViewPanel::webViewContainer)
        .Property("HasFailed", &WebViewPanel::HasFailed)
        .Property("IsOpening", &WebViewPanel::IsOpening)
        .Refers(&WebViewPanel::webView)
        .Refers(&WebViewPanel::currentEvent);
}

void WebViewPanel::OnAwake() { EventBus::Subscribe(Bind<&WebViewPanel::ShowPage>(this)); }

// A request still open is answered here as well, so that nobody waits for a panel that is gone.
void WebViewPanel::Destroyed() { Answer(); }

void WebViewPanel::ShowPage(UiEvent::ShowWebPage& request) {
    if (!UiManager::IsWebPage(request.url)) return request.Reject(ArgumentException("Only web pages open.", "url"));
    // Whoever asked for the page before goes on.
    Answer();
    CloseView();
    currentEvent = &request;
    // The page before may have failed, and its message must not stand over the new one.
    SetNotify(this, hasFailed, false, "HasFailed");
    SetNotify(this, isOpening, true, "IsOpening");

    webView = Instantiate(webViewTemplate, &webViewContainer->Host());
    webView->SetReferenceRect(webViewContainer);
    webView->PageFinished().Subscribe(Bind<&WebViewPanel::OnPageFinished>(this));
    webView->PageError().Subscribe(Bind<&WebViewPanel::OnPageError>(this));
    webView->shouldClose = [this] {
        Hide();
        return false; // the panel has closed it
    };
    webView->Load(request.url);
    webView->Show();
    Show();
}

void WebViewPanel::OnPageFinished(int, const std::string& address) {
    SetNotify(this, isOpening, false, "IsOpening");
    // The start of the address decides: a closeOnUrl ending in "/redirect" also matches when
    // "?done=1" follows. If it is empty, no address closes the panel.
    if (!currentEvent || currentEvent->closeOnUrl.empty() || !address.starts_with(currentEvent->closeOnUrl)) return;
    if (Allow(DebugFilter(), DebugLevel::Info))
        Console::Log("WEB VIEW: Page Finished because it hit: " + WebView::WithoutQuery(address), this);
    Hide();
}

void WebViewPanel::OnPageError(int code, const std::string& message) {
    Console::Warning("The page can't be shown: " + std::to_string(code) + " " + message, this);
    // Only the view disappears; the panel stays to show the failure, and the request stays open
    // until the panel is hidden.
    webView->Hide();
    SetNotify(this, isOpening, false, "IsOpening");
    SetNotify(this, hasFailed, true, "HasFailed");
}

void WebViewPanel::OnHide() {
    OverlayPanel::OnHide();
    Answer();
    CloseView();
}

void WebViewPanel::Answer() {
    // Emptied before it resolves, so a second call, such as from Destroyed after OnHide, finds
    // nothing to answer.
    if (auto answered = std::exchange(currentEvent, nullptr)) answered->Resolve();
}

void WebViewPanel::CloseView() {
    auto view = std::exchange(webView, nullptr);
    if (!view) return;
    // It may still have something to tell in this step.
    view->PageFinished().RemoveListener(Bind<&WebViewPanel::OnPageFinished>(this));
    view->PageError().RemoveListener(Bind<&WebViewPanel::OnPageError>(this));
    Destroy(Ref<SceneObject>(&view->Host()));
}

}
