/*
 * Ties the life of a web view to that of a panel. Webview() makes the view on first use, showing
 * and hiding the panel fades the view over the same time, and once the panel is hidden the view is
 * announced as going and then destroyed. The next use makes a new view, so whatever was subscribed
 * on the old one has to be subscribed again.
 */
#include "startup/web/WebViewContainer.h"

#include "engine/time/Clock.h"
#include "engine/ui/UiRect.h"
#include "engine/web/WebView.h"
#include "foundation/execution/Execute.h"
#include "services/config/App.h"
#include "services/texts/Languages.h"

namespace merivo {

void WebViewContainer::Describe(TypeBuilder<WebViewContainer>& type) {
    type.Field("webViewFrame", &WebViewContainer::webViewFrame)
        .Field("autoLoadOnStart", &WebViewContainer::autoLoadOnStart)
        .Property("IsOpening", &WebViewContainer::isOpening)
        .Property("IsClosable", &WebViewContainer::isClosable)
        .Property("Url", &WebViewContainer::url)
        .Property("CloseCommand", &WebViewContainer::CloseCommand)
        .Refers(&WebViewContainer::beforeDestroyWebView)
        .Refers(&WebViewContainer::webview)
        .Refers(&WebViewContainer::closeCommand);
}

const Ref<WebView>& WebViewContainer::Webview() {
    if (webview) return webview;
    webview = SceneObject::Create("[WebView]", &Host())->AddComponent<WebView>();
    webview->SetReferenceRect(webViewFrame);
    // A language without a known locale results in an empty string.
    webview->SetLanguage(Languages::GetLocaleFromName(App::State::Language()).value_or(""));
    webview->PageStarted().Subscribe(Bind<&WebViewContainer::OnPageStarted>(this));
    webview->PageFinished().Subscribe(Bind(this, [this](int, const std::string&) { isOpening.Set(this, false); }));
    // Stays true until a page finishes. Pages that this view loads later don't set it again.
    isOpening.Set(this, true);
    webview->KeyCode().Subscribe(Bind<&WebViewContainer::OnKeyCode>(this));
    webview->shouldClose = [this] {
        Hide();
        return false; // it ends when the panel is gone
    };
    return webview;
}

const Ref<ButtonCommand>& WebViewContainer::CloseCommand() {
    return ButtonCommand::Once(closeCommand, Bind(this, [this] { Hide(); }),
                               Bind(this, [this] { return isClosable.Value(); }), &isClosable);
}

void WebViewContainer::Created() {
    if (!autoLoadOnStart) return;
    Execute::OnCondition([] { return Clock::FrameCount() > 2; }, Bind(this, [this] {
                             // Load comes first because it makes the view: ShowInternal passes the
                             // fade on only to a view that exists.
                             Webview()->Load(url);
                             Show();
                         }));
}

void WebViewContainer::OnPageStarted(const std::string& address) { SetUrl(address); }
void WebViewContainer::OnKeyCode(int code) { Console::Log("KeyCode Recived: " + std::to_string(code), this); }

/// Follows the panel.
float WebViewContainer::FadeSeconds(Transition transition) const {
    // An instant transition, or no supervised panel, gives 0. Otherwise the transition's own
    // duration counts, and the panel's if it has none.
    auto panel = Supervised();
    return panel && !transition.IsInstant() ? transition.SecondsOr(panel->TransitionDuration()) : 0;
}

void WebViewContainer::ShowInternal(Transition transition) {
    float seconds = FadeSeconds(transition);
    // With 0 seconds the first argument is false, so the view appears without a fade, just as the
    // panel does.
    if (webview) webview->Show(seconds > 0, seconds);
    ObservablePanel::ShowInternal(transition);
}

void WebViewContainer::HideInternal(Transition transition) {
    float seconds = FadeSeconds(transition);
    if (webview) webview->Hide(seconds > 0, seconds);
    ObservablePanel::HideInternal(transition);
}

void WebViewContainer::OnBecameShown() {
    ObservablePanel::OnBecameShown();
    if (webview) webview->TakeKeys();
}

void WebViewContainer::OnBecameHidden() {
    if (!webview) return;
    // Invoked while the member is still set, so a listener that calls Webview() gets the old view
    // and doesn't cause a new one to be made.
    beforeDestroyWebView.Invoke();
    if (auto view = std::exchange(webview, nullptr)) Destroy(Ref<SceneObject>(&view->Host()));
}

// Also runs if there is no view or its end was announced before, so listeners have to bear a
// repeated call.
void WebViewContainer::OnDestroyed() { beforeDestroyWebView.Invoke(); }

}
