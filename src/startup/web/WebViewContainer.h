#pragma once

#include "binding/Command.h"
#include "gui/panels/ObservablePanel.h"

namespace merivo {

class UiRect;
class WebView;

/// A panel with web pages in it. The view lives from its first use until the panel is hidden.
class WebViewContainer final : public ObservablePanel {
    TYPE(WebViewContainer, ObservablePanel)
    static void Describe(TypeBuilder<WebViewContainer>& type);

public:
    /// Made when there is none.
    const Ref<WebView>& Webview();
    /// The address to begin with, then that of the page that has started last.
    std::string Url() const { return url; }
    void SetUrl(std::string value) { url.Set(this, std::move(value), "Url"); }
    bool IsClosable() const { return isClosable; }
    void SetIsClosable(bool value) { isClosable.Set(this, value, "IsClosable"); }
    const Ref<ButtonCommand>& CloseCommand();
    IEngineEvent<>& BeforeDestroyWebView() { return beforeDestroyWebView; }

protected:
    void Created() override;
    void OnDestroyed() override;
    void ShowInternal(Transition transition) override;
    void HideInternal(Transition transition) override;
    void OnBecameShown() override;
    void OnBecameHidden() override;

private:
    float FadeSeconds(Transition transition) const;
    void OnPageStarted(const std::string& address);
    void OnKeyCode(int code);

    Ref<UiRect> webViewFrame;
    BoolObservable isOpening; ///< the first page isn't there yet
    BoolObservable isClosable;
    StringObservable url;
    Event<> beforeDestroyWebView;
    Ref<WebView> webview;
    Ref<ButtonCommand> closeCommand;
    bool autoLoadOnStart = false;
};

}
