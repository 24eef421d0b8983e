#pragma once

#include "startup/login/LoginSchemeHandler.h"

namespace merivo {

class WebViewContainer;

/// Signs in on the page of the company's own directory. The page ends with a code, for which the backend gives an
/// access token.
class LoginViaActiveDirectory final : public LoginSchemeHandler {
    TYPE(LoginViaActiveDirectory, LoginSchemeHandler)
    static void Describe(TypeBuilder<LoginViaActiveDirectory>& type);

public:
    bool IsWaiting() const { return isWaiting; }
    std::string StatusMessage() const { return statusMessage; }
    bool CanRetryOpenAzure() const { return canRetryOpenAzure; }
    const Ref<ButtonCommand>& RetryOpenAzureCommand();

protected:
    std::vector<LoginFlow::Type> SupportedSchemes() const override {
        return {LoginFlow::Type::AzureActiveDirectory, LoginFlow::Type::AzureADFS};
    }
    void HandleLoginScheme(LoginFlow::Type scheme) override;
    void OnAbort() override;

private:
    /// Where the directory asks who the learner is.
    std::string GetRequestUrl() const;
    void OpenPage();
    void RetryOpenAzure();

    void OnPageStarted(const std::string& address);
    void OnPageFinished(int status, const std::string& address);
    void OnPageError(int code, const std::string& message);
    void OnPageClosed();
    void OnRefused(const std::string& error, const std::string& description);
    void ExchangeCode(const std::string& code);
    /// There is no page any more.
    void OfferRetry();

    Ref<WebViewContainer> webViewContainer;
    bool simulateError = false;
    BoolObservable isWaiting;
    StringObservable statusMessage;
    BoolObservable canRetryOpenAzure;
    Ref<ButtonCommand> retryOpenAzureCommand;
    LoginFlow::Type currentScheme{};
    /// Comes back with the code, and with no other page's. None while no code is expected.
    std::string state;
};

}
