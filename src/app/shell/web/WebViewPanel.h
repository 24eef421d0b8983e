#pragma once

#include "app/shell/UiEvent.h"
#include "app/shell/overlays/OverlayPanel.h"

namespace merivo {

class UiRect;
class WebView;

/// Shows a web page over the app: legal texts, links and surveys.
class WebViewPanel final : public OverlayPanel {
    TYPE(WebViewPanel, OverlayPanel)
    static void Describe(TypeBuilder<WebViewPanel>& type);

public:
    /// The page couldn't be loaded.
    bool HasFailed() const { return hasFailed; }
    /// Nothing of it can be seen yet.
    bool IsOpening() const { return isOpening; }

protected:
    void OnAwake() override;
    void OnHide() override;
    void Destroyed() override;

private:
    void ShowPage(UiEvent::ShowWebPage& request);
    void OnPageFinished(int status, const std::string& address);
    void OnPageError(int code, const std::string& message);
    void Answer();
    void CloseView();

    Ref<WebView> webViewTemplate, webView;
    Ref<UiRect> webViewContainer;
    Ref<UiEvent::ShowWebPage> currentEvent;
    bool hasFailed = false, isOpening = false;
};

}
