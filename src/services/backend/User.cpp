#include "services/backend/User.h"

#include "engine/core/PerRun.h"
#include "engine/files/Files.h"
#include "engine/files/Preferences.h"
#include "services/backend/ApiTokens.h"
#include "services/backend/Crypto.h"
#include "services/backend/OfflineUserCopy.h"
#include "services/backend/OnlineVariablesClient.h"
#include "services/backend/PrivateFile.h"
#include "services/backend/requests/LoginRequests.h"
#include "services/backend/requests/ProductRequests.h"
#include "services/backend/requests/UserRequests.h"
#include "services/config/App.h"
#include "services/config/DeploymentSettings.h"

namespace merivo {

namespace {

struct State {
    Ref<User> user;
    Ref<OnlineVariablesClient> variables;
    Promise<Ref<User>> signIn{nullptr}; ///< none unless one runs
    int attempt = 0;                    ///< a sign-in that was overtaken by another one changes nothing any more
    Event<> loggedIn, loggedOut;

    bool isOfflineUserEnabled = false, isOfflineUserInUse = false;
    std::optional<User::OfflineUser::Copy> offlineUser;
};
PerRun<State> state;

void ForgetLearner() {
    if (auto variables = std::exchange(state->variables, nullptr)) variables->TearDown();
    state->user = nullptr;
    state->isOfflineUserInUse = false;
    API::SetSession({});
}

/// Who signs in, and for which schedule: 0 when that is still to be asked.
struct Learner {
    backend::UserInfo info;
    int scheduleId = 0;
};

/// Only who holds the very token of the copy gets in with it.
Learner UseOfflineUserIfNetworkError(const std::exception_ptr& failure) {
    // A backend under repair is as good as none, and so is one in whose place somebody else answers.
    bool isAway = HandleAs<FormatException>(failure, [](auto&) {}), isRefused = false;
    HandleAs<ApiRequestException>(failure, [&](const ApiRequestException& exception) {
        if (!exception.WebRequest()) return;
        const bool saysWhy = !exception.WebRequest()->Body().empty() || exception.StatusCode() == 401;
        const bool isItsOwn = exception.IsFromBackend() && saysWhy && !ApiTokens::IsFromLaunch();
        isAway = IsPassing(exception.StatusCode()) || !isItsOwn;
        isRefused = !isAway && exception.StatusCode() == 401;
    });
    if ((isAway || isRefused) && User::OfflineUser::IsEnabled() && User::OfflineUser::IsAvailable()) {
        const auto& copy = User::OfflineUser::Retrieve();
        if (copy.accessToken == User::AccessToken()) {
            state->isOfflineUserInUse = isAway;
            // The product may have got another schedule since that sign-in.
            auto product = App::Info::Product();
            const bool isKnown = product && product->schedule;
            if (isAway) return {copy.userInfo, isKnown ? product->schedule->id : copy.scheduleId};
            User::OfflineUser::Clear();
        }
    }
    std::rethrow_exception(failure);
}

Promise<int> GetCurrentScheduleId() {
    return API::RequestCache::RequestOrCached(New<ProductInfoRequest>()).Then([](const auto& answer) {
        if (!answer.response || !answer.response->schedule)
            throw InvalidOperationException("The product has no current schedule.");
        return answer.response->schedule->id;
    });
}

/// It is named after the learner's name too, and whatever waits in it must outlive a new one.
void KeepFolderOf(int learner) {
    const std::string& salt = Settings::Get<DeploymentSettings>().userHashSalt;
    const std::string key = "FolderOf" + Crypto::ComputeSHA256Hash(salt + std::to_string(learner)).substr(0, 16);
    const std::string now = User::Hash().substr(16), before = Preferences::Text(key, now);
    auto pathOf = [](const std::string& folder) { return Files::DataFolder() + "/" + folder; };
    if (Files::Exists(pathOf(before)) && !Files::Exists(pathOf(now))) Files::Replace(pathOf(now), pathOf(before));
    Preferences::SetText(key, now);
}

Promise<> InitializeUser(const backend::UserInfo& userInfo, int scheduleId) {
    if (scheduleId <= 0)
        throw ArgumentOutOfRangeException("scheduleId", "Invalid schedule id", std::to_string(scheduleId));

    std::string token = User::AccessToken();
    if (User::OfflineUser::IsEnabled()) User::OfflineUser::Cache(token, userInfo, scheduleId);
    else User::OfflineUser::Clear();

    state->user = New<User>(userInfo);
    KeepFolderOf(userInfo.id);
    std::string folder = User::CachePath();
    folder.pop_back();
    API::SetSession({token, folder});
    state->variables = OnlineVariablesClient::ForLearner(scheduleId);
    Promise<> refreshed = state->variables->RefreshAll().Catch([](const std::exception_ptr& failure) {
        bool wasOvertaken = HandleAs<CancelledException>(failure, [](auto&) {});
        if (!wasOvertaken) Console::Exception(failure);
    });
    // Who has just waited in vain for the backend needn't do it again.
    return User::OfflineUser::IsInUse() ? Promise<>::Resolved() : refreshed;
}

/// A backend that has just been silent is asked again, but not waited for as long when the learner can get in without
/// it.
int Patience() {
    bool canDoWithout = User::OfflineUser::IsEnabled() && User::OfflineUser::IsAvailable();
    return API::IsSilent() && canDoWithout ? 3 : API::Timeout;
}

void SignIn(int attempt) {
    auto expectCurrent = [attempt] {
        if (attempt != state->attempt) throw CancelledException("Another sign-in has begun.");
    };
    API::Request(New<UserSelfRequest>(), Patience())
        .Then([](const auto& answer) {
            if (!answer.response || answer.response->id <= 0) throw FormatException("The backend sent no profile.");
            return Learner{*answer.response};
        })
        .Catch([expectCurrent](const std::exception_ptr& failure) {
            expectCurrent();
            return UseOfflineUserIfNetworkError(failure);
        })
        .Then([expectCurrent](const Learner& learner) {
            auto schedule = learner.scheduleId ? Promise<int>::Resolved(learner.scheduleId) : GetCurrentScheduleId();
            return schedule.Then([expectCurrent, info = learner.info](int scheduleId) {
                expectCurrent();
                return InitializeUser(info, scheduleId);
            });
        })
        .Then(
            [attempt] {
                if (attempt != state->attempt) return;
                Console::Log("OnUserLoginComplete");
                std::exchange(state->signIn, nullptr).Resolve(state->user);
                state->loggedIn.Invoke();
            },
            [attempt](const std::exception_ptr& failure) {
                if (attempt != state->attempt) return;
                Console::Error("OnUserLoginFailed " + TypeNameOf(failure) + ": " + MessageOf(failure));
                std::exchange(state->signIn, nullptr).Reject(failure);
            });
}

}

User::User(const backend::UserInfo& userInfo) : userInfo(std::make_unique<backend::UserInfo>(userInfo)) {}
User::~User() = default;
User::operator backend::IUserInfo&() const { return *userInfo; }

Promise<Ref<User>> User::Initialize(const std::string& accessToken) {
    if (accessToken.empty()) return Promise<Ref<User>>::Rejected(ArgumentNullException("accessToken"));
    bool isSameToken = accessToken == AccessToken();
    if (state->signIn && isSameToken) return state->signIn;
    if (!state->signIn && IsLoggedIn()) {
        if (isSameToken) {
            Console::Log("Already logged in with the supplied token.");
            return Promise<Ref<User>>::Resolved(state->user);
        }
        Console::Warning("Already logged in, supplied token differs from the current token.");
    }

    // Nothing of one learner may go out with the token of the next.
    ForgetLearner();
    API::SetSession({accessToken, {}});
    if (!state->signIn) state->signIn = Promise<Ref<User>>("User.Initialize");
    Promise<Ref<User>> signIn = state->signIn; // it may be over when SignIn returns
    SignIn(++state->attempt);
    return signIn;
}

Promise<> User::LogOut() {
    std::string token = AccessToken();
    return API::RequestRetry(New<LogoutRequest>(token), 2).Then([token](const auto&) {
        bool isSomebodyElseIn = !AccessToken().empty() && AccessToken() != token;
        if (isSomebodyElseIn) return;
        OfflineUser::Clear();
        ApiRequestDefinition::ClearAllCachedResponses();
        ForgetLearner();
        state->loggedOut.Invoke();
    });
}

bool User::IsLoggedIn() { return merivo::IsAlive(state->user); }
int User::Id() { return IsLoggedIn() ? Info()->id : -1; }
backend::UserInfo* User::Info() { return IsLoggedIn() ? &state->user->UserInfo() : nullptr; }
const std::string& User::AccessToken() { return API::CurrentSession().accessToken; }
Promise<bool> User::IsOfAnother(const std::string& accessToken) {
    if (accessToken == AccessToken()) return Promise<bool>::Resolved(false);
    return API::Request(New<UserSelfRequest>(accessToken))
        .Then([](const auto& answer) { return answer.response && answer.response->id != Id(); })
        .Catch([] { return false; }); // it is nobody's
}
Ref<IPersistentVariables> User::Variables() { return state->variables; }
std::string User::Hash() {
    if (!IsLoggedIn()) return "0";
    std::string& hash = state->user->hash;
    if (hash.empty())
        hash = Crypto::ComputeSHA256Hash(Settings::Get<DeploymentSettings>().userHashSalt + std::to_string(Id()) +
                                         Info()->username);
    return hash;
}

std::string User::CachePath() {
    if (!IsLoggedIn()) throw InvalidOperationException("Nobody is signed in.");
    return Files::DataFolder() + "/" + Hash().substr(16) + "/";
}

IEngineEvent<>& User::LoggedIn() { return state->loggedIn; }
IEngineEvent<>& User::LoggedOut() { return state->loggedOut; }

void User::OfflineUser::Copy::Describe(TypeBuilder<Copy>& type) {
    type.Field("AccessToken", &Copy::accessToken)
        .Field("UserInfo", &Copy::userInfo)
        .Field("ScheduleId", &Copy::scheduleId);
}

bool User::OfflineUser::IsEnabled() { return state->isOfflineUserEnabled; }
void User::OfflineUser::SetEnabled(bool value) { state->isOfflineUserEnabled = value; }
bool User::OfflineUser::IsInUse() { return state->isOfflineUserInUse; }
bool User::OfflineUser::IsAvailable() { return Files::Exists(CachingFile()); }
std::string User::OfflineUser::CachingFile() { return Files::DataFolder() + "/Cache/User.json"; }

void User::OfflineUser::Cache(const std::string& accessToken, const backend::UserInfo& userInfo, int scheduleId) {
    Console::Log("Caching user " + userInfo.firstName + ".");
    state->offlineUser.reset();
    auto json = JsonConverter::Serialize(Copy{accessToken, userInfo, scheduleId});
    if (PrivateFile::Read(CachingFile()) != json) PrivateFile::Write(CachingFile(), json);
}

const User::OfflineUser::Copy& User::OfflineUser::Retrieve() {
    if (!state->offlineUser) {
        if (auto json = PrivateFile::Read(CachingFile())) state->offlineUser = JsonConverter::Deserialize<Copy>(*json);
        if (!state->offlineUser) throw FormatException("The copy of the sign-in can't be read.");
    }
    return *state->offlineUser;
}

void User::OfflineUser::RemoveOnboardingStep(const std::string& name) {
    if (auto* profile = Info()) std::erase(profile->requiredOnboardingSteps, name);
    KeepProfile();
}

void User::OfflineUser::KeepProfile() {
    if (!IsLoggedIn() || !IsEnabled() || !IsAvailable()) return;
    try {
        const Copy copy = Retrieve();
        if (copy.userInfo.id == Id()) Cache(copy.accessToken, *Info(), copy.scheduleId);
    } catch (const Exception& damage) {
        Console::Warning(damage.Message());
    }
}

void User::OfflineUser::Clear() {
    state->offlineUser.reset();
    Console::Log("Clearing User Cache!");
    SetEnabled(false);
    if (IsAvailable()) Files::Delete(CachingFile());
}

}
