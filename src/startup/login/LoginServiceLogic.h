#pragma once

#include <string>
#include <vector>

namespace merivo {

template <class T>
class Promise;
template <class T>
class Ref;
class User;

/// Signing in on the page of the login service, and signing out, which all ways out of the app have in common.
class LoginServiceLogic {
public:
    static constexpr const char* AccessTokenPrefName = "access_token";
    /// Sign-in pages end here, with their result in the query.
    static const std::string& SuccessUrl();

    /// The product lines that the page knows.
    static const std::vector<std::string>& ProductTypes();

    /// Carries tokens: not for the log.
    static std::string LoginServiceUrlWithQuery(bool shouldLogout);
    static std::string LoginUrl() { return LoginServiceUrlWithQuery(false); }
    static std::string LogoutUrl() { return LoginServiceUrlWithQuery(true); }

    /// Resolved when all is there that a learner needs. With `shouldCacheUser` the device remembers who signed in.
    static Promise<Ref<User>> LoginWithAccessToken(const std::string& accessToken, bool shouldCacheUser);
    /// Forgets the stored sign-in, and ends the session at the backend.
    static Promise<void> LogOut();

    /// What the page and the app call things.
    struct Parameters {
        static constexpr const char *ApiToken = "api_token", *AccessToken = "accessToken",
                                    *AccessTokenName = "access_token_name", *Redirect = "redirect",
                                    *Environment = "environment", *Logout = "logout", *ProductType = "product_type",
                                    *PickCompany = "pick_company", *PickProduct = "pick_product",
                                    *PickedCompany = "company_name_key", *PickedProduct = "picked_product",
                                    *RememberMe = "remember_me";
    };

    /// The company and the product that were picked on the page, where an app serves several.
    class PickerInformation {
    public:
        static void RememberLoginInformation(const std::string& companyName, const std::string& productName,
                                             const std::string& apiToken);
        static void ForgetLoginInformation();
        static bool HasPicked();
        // Empty when nothing was picked.
        static std::string PickedCompany();
        static std::string PickedProduct();
        static std::string ApiToken();
    };
};

}
