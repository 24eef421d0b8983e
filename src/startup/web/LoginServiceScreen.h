#pragma once

#include "engine/scene/Component.h"

namespace merivo {

class AcceptRejectPanel;
class WebView;

/// Signs the learner in on the page of the login service, where a build has that in place of the app's own sign-in. Who
/// was here before gets in without it.
class LoginServiceScreen final : public Component {
    TYPE(LoginServiceScreen, Component)
    static void Describe(TypeBuilder<LoginServiceScreen>& type);

public:
    /// Shows what learners see when the sign-in fails.
    void TestErrorMessage(const std::string& message);

protected:
    void Started() override;

private:
    void OfferStoredSignIn();
    void ShowLoginPage();
    void CloseLoginPage();
    void OnPageFinished(const std::string& address);
    void OnPageError(int code, const std::string& message);
    void LogInAndProceedToStartSimulation(const std::string& accessToken, bool shouldCacheUser);
    void OnLoginFailed(const std::exception_ptr& error);

    Ref<WebView> webViewTemplate, webView;
    bool isInitializing = true; ///< the page is seen once it is there
    Ref<AcceptRejectPanel> offlineLoginPanel, loginErrorPanel;
};

}
