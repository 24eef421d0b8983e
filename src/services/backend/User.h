#pragma once

#include "engine/events/Event.h"
#include "engine/types/TypeBuilder.h"

namespace merivo {

template <class T>
class Promise;
class IPersistentVariables;
class PrivateFile;
namespace backend {
class IUserInfo;
struct UserInfo;
}

/// The learner who is signed in.
///
///     User::Initialize(accessToken).Then(this, [this](const Ref<User>& user) { Greet(user->UserInfo().firstName); });
class User : public Shared {
    TYPE(User, Shared)
public:
    explicit User(const backend::UserInfo& userInfo);
    ~User() override;
    /// The learner's profile, which outlives the sign-in here. Include services/backend/replies/UserInfo.h.
    backend::UserInfo& UserInfo() const { return *userInfo; }
    operator backend::IUserInfo&() const;

    /// Resolved when the profile and the variables are there. While a sign-in runs all get the same promise; the token
    /// given last is the one that counts.
    static Promise<Ref<User>> Initialize(const std::string& accessToken);
    /// Ends the session at the backend, and with it everything that this run knows of the learner. What the learner did
    /// and the backend hasn't heard of waits on the device for the next sign-in.
    static Promise<void> LogOut();

    static bool IsLoggedIn();
    /// -1 when nobody is signed in.
    static int Id();
    /// None when nobody is. Changes to it stay in memory. Include services/backend/replies/UserInfo.h.
    static backend::UserInfo* Info();
    static const std::string& AccessToken();
    /// Whether the backend knows the token as that of another learner than the one who is signed in.
    static Promise<bool> IsOfAnother(const std::string& accessToken);
    /// None when nobody is signed in. Include services/backend/IPersistentVariables.h.
    static Ref<IPersistentVariables> Variables();

    /// Names the learner on this device without telling who it is; "0" when nobody is signed in.
    static std::string Hash();
    /// The folder of the learner's own files, with a "/" at its end.
    static std::string CachePath();

    static IEngineEvent<>& LoggedIn();
    static IEngineEvent<>& LoggedOut();

    // The learner's tables of variables. Include services/backend/OnlineVariablesClient.h.
    class UserGlobalVariablesClient;
    class UserScheduleVariablesClient;

    /// A copy of the sign-in, with which a returning learner gets in without a network.
    class OfflineUser {
    public:
        struct Copy;
        using EncryptionHelper = PrivateFile;

        /// The learner wants to stay signed in on this device. Set anew in each run.
        static bool IsEnabled();
        static void SetEnabled(bool value);

        static bool IsAvailable();
        /// The learner got in with it, since there was no network.
        static bool IsInUse();
        static std::string CachingFile();
        static void Cache(const std::string& accessToken, const backend::UserInfo& userInfo, int scheduleId);
        /// Throws a FormatException when it can't be read. Include services/backend/OfflineUserCopy.h.
        static const Copy& Retrieve();
        /// The learner has just done it, and must not be asked again without a network.
        static void RemoveOnboardingStep(const std::string& name);
        /// What the learner has changed in `Info` holds without a network too.
        static void KeepProfile();
        static void Clear();
    };

private:
    const std::unique_ptr<backend::UserInfo> userInfo;
    std::string hash; ///< once somebody has asked for it
};

}
