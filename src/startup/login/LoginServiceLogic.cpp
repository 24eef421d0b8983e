/*
 * Builds the address of the login page, signs a user in with an access token, and signs out again.
 * The address carries what is known so far: the stored access token, the api token, and for a
 * picker app the company and product picked before. These picks live in the preferences, their api
 * token in a file of its own, and PickerInformation writes, reads and forgets them together.
 */
#include "startup/login/LoginServiceLogic.h"

#include "engine/files/Files.h"
#include "engine/files/Preferences.h"
#include "services/backend/Api.h"
#include "services/backend/OfflineUserCopy.h"
#include "services/backend/Playthrough.h"
#include "services/backend/PrivateFile.h"
#include "services/config/App.h"
#include "services/config/DeploymentSettings.h"
#include "services/content/ResourceProvider.h"

namespace merivo {

// Picks already stored on a device are found by these keys, so changing one loses them.
static const std::string c_pickerHasPickedPlayerPrefName = "picker_has_picked";
static const std::string c_pickedCompany = "pick_company", c_pickedProduct = "pick_product";

const std::string& LoginServiceLogic::SuccessUrl() { return Settings::Get<DeploymentSettings>().signInRedirectUrl; }

const std::vector<std::string>& LoginServiceLogic::ProductTypes() { return App::Config::ProductTypes(); }

/// Empty when there is none, or none that can be read.
static std::string StoredAccessToken() {
    try {
        return User::OfflineUser::IsAvailable() ? User::OfflineUser::Retrieve().accessToken : "";
    } catch (const Exception& damage) {
        Console::Warning(damage.Message());
        return "";
    }
}

std::string LoginServiceLogic::LoginServiceUrlWithQuery(bool shouldLogout) {
    auto& deployment = Settings::Get<DeploymentSettings>();
    BackendEnvironment environment = API::Environment();
    // Only Staging has an address of its own; all other environments share loginUrl.
    std::string url = environment == BackendEnvironment::Staging ? deployment.stagingLoginUrl : deployment.loginUrl;
    char joint = '?';
    // The joint is a question mark for the first parameter and an ampersand afterwards, so a=1 and
    // b=2 become ?a=1&b=2. The configured url must therefore bring no query of its own.
    auto add = [&](const std::string& name, const std::string& value) {
        url += std::exchange(joint, '&') + name + "=" + UrlUtils::Escape(value);
    };
    add(Parameters::Redirect, SuccessUrl());
    add(Parameters::Environment, Value(environment).ToText());
    add(Parameters::AccessTokenName, Parameters::AccessToken);
    if (std::string token = StoredAccessToken(); !token.empty()) add(AccessTokenPrefName, token);
    if (App::Config::IsPickerApp()) {
        add(Parameters::ProductType, App::Config::ProductType());
        add(Parameters::PickCompany, "true");
        add(Parameters::PickProduct, "true");
        // Without an earlier pick these are left out altogether, and not sent empty.
        if (PickerInformation::HasPicked()) {
            add(Parameters::PickedCompany, PickerInformation::PickedCompany());
            add(Parameters::PickedProduct, PickerInformation::PickedProduct());
            add(Parameters::ApiToken, PickerInformation::ApiToken());
        }
    } else {
        add(Parameters::ApiToken, API::Token());
        add(Parameters::PickedCompany, App::Info::ClientCompanyName());
    }
    if (shouldLogout) {
        add(Parameters::Logout, "true");
        // Forgotten only after the picks have been added above, so the logout address still names
        // them, while later ones don't until something is picked again.
        PickerInformation::ForgetLoginInformation();
    }
    return url;
}

Promise<Ref<User>> LoginServiceLogic::LoginWithAccessToken(const std::string& accessToken, bool shouldCacheUser) {
    // With false the setting is left as it is, not turned off.
    if (shouldCacheUser) User::OfflineUser::SetEnabled(true);
    return User::Initialize(accessToken)
        .Then([](const Ref<User>& user) {
            Console::Log("Welcome user: " + user->UserInfo().firstName);
            // What didn't come after one sign-in is tried again after the next.
            if (ResourceProvider::WhenCompleted(AccessMoment::OnLoggedIn).MarkHandled().IsRejected())
                ResourceProvider::ResetMoment(AccessMoment::OnLoggedIn);
            // The user is handed on only when the content is there; content that fails rejects the
            // sign-in as well.
            return ResourceProvider::WhenCompleted(AccessMoment::OnLoggedIn).Then([user] { return user; });
        })
        .Catch([](const std::exception_ptr& failure) -> Ref<User> {
            Console::Exception(failure);
            std::rethrow_exception(failure);
        });
}

Promise<> LoginServiceLogic::LogOut() {
    if (App::Config::IsPickerApp()) PickerInformation::ForgetLoginInformation();
    User::OfflineUser::Clear();
    // User::LogOut waits for Hurry, while the offline copy is cleared before either.
    return Playthrough::Hurry().Then(&User::LogOut);
}

/// It opens the backend, so it isn't among the preferences.
static std::string FileOfApiToken() { return Files::DataFolder() + "/Cache/api_token"; }

void LoginServiceLogic::PickerInformation::RememberLoginInformation(const std::string& companyName,
                                                                    const std::string& productName,
                                                                    const std::string& apiToken) {
    PrivateFile::Write(FileOfApiToken(), apiToken);
    Preferences::SetText(c_pickedCompany, companyName);
    Preferences::SetText(c_pickedProduct, productName);
    // The flag is set last, as HasPicked looks at nothing else: if a step before it throws on a
    // first pick, nothing claims that the pick is complete.
    Preferences::SetNumber(c_pickerHasPickedPlayerPrefName, 1);
}

void LoginServiceLogic::PickerInformation::ForgetLoginInformation() {
    for (auto& key : {c_pickerHasPickedPlayerPrefName, c_pickedCompany, c_pickedProduct}) Preferences::Delete(key);
    if (Files::Exists(FileOfApiToken())) Files::Delete(FileOfApiToken());
}

bool LoginServiceLogic::PickerInformation::HasPicked() {
    return Preferences::Number(c_pickerHasPickedPlayerPrefName) > 0;
}
std::string LoginServiceLogic::PickerInformation::PickedCompany() { return Preferences::Text(c_pickedCompany); }
std::string LoginServiceLogic::PickerInformation::PickedProduct() { return Preferences::Text(c_pickedProduct); }
std::string LoginServiceLogic::PickerInformation::ApiToken() {
    // A file that can't be read gives an empty token and no error.
    return PrivateFile::Read(FileOfApiToken()).value_or("");
}

}
