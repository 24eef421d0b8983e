#pragma once

#include "Call.h"
#include "Database.h"
#include "Product.h"
#include "Settings.h"

namespace demo {

/// Who learners are and how they prove it: passwords, codes, access tokens and profiles.
class Accounts {
public:
    /// Codes that a real backend would send by mail or text message are added to the file `messages`.
    Accounts(Database& database, const Product& product, Settings& settings, std::filesystem::path messages);

    /// The learner whose access token the request carries, or 0.
    int64_t LearnerOf(const Request& request);
    std::string UsernameOf(int64_t learner);

    Json Profile(int64_t learner);
    /// What other learners see.
    Json PublicProfile(int64_t learner);

    Json SignIn(const Call& call);
    Json SendSignInCode(const Call& call);
    Json SignInThroughDirectory(const Call& call);
    Json SignOut(const Call& call);

    Json Register(const Call& call);
    Json ConfirmRegistration(const Call& call);

    Json SendPasswordCode(const Call& call);
    Json SetPasswordWithCode(const Call& call);

    Json ChangeProfile(const Call& call);
    Json CheckUsername(const Call& call);

    /// The page of a company's own directory, which gives the app a code to sign in with.
    Response DirectoryPage(const Request& request);
    /// The page of the login service, which gives the app an access token.
    Response LoginServicePage(const Request& request);

private:
    void AddLearnersOfTheProduct(Settings& settings);
    Json AddressOfAvatar(int id) const;
    int64_t FindByLogin(const std::string& login);
    int64_t FindByNumber(const std::string& number);
    int64_t FindByForm(const Request& request);
    bool IsOurs(const std::string& companyKey) const;
    int64_t FindByPassword(const std::string& login, const std::string& password);
    Json OpenSession(int64_t learner);
    void SetPassword(int64_t learner, const std::string& password);
    std::string ProblemWithUsername(const std::string& username, int64_t learner);

    /// A short code counts only together with its receiver, a ticket is long enough to stand for itself.
    void SendCode(const std::string& purpose, const std::string& receiver, const Json& details);
    Json UseCode(const std::string& purpose, const std::string& receiver, const std::string& code);
    std::string MakeTicket(const std::string& purpose, const Json& details);
    Json UseTicket(const std::string& purpose, const std::string& ticket);
    void StoreCode(const std::string& purpose, const std::string& receiver, const std::string& code,
                   const Json& details);
    void Send(const std::string& receiver, const std::string& code);

    Database& database;
    const Product& product;
    std::string redirectAddress, apiToken;
    std::filesystem::path messages;
};

}
