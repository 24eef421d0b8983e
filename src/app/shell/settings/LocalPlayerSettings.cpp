/*
 * Keeps the learner's choices in three places: sounds and language in the device's Preferences,
 * the tutorial mark in the backend's variables, and anonymity in the profile. Sound keys carry the
 * learner's id, the language key only the product name. Anonymity is changed in the profile first
 * and sent afterwards, so the two can differ for a while; AskWhatHolds brings them together by
 * fetching the profile. Answers that arrive after another learner has signed in are dropped by
 * comparing ids.
 */
#include "app/shell/settings/LocalPlayerSettings.h"

#include "app/shell/UiEvent.h"
#include "engine/files/Preferences.h"
#include "foundation/events/EventBus.h"
#include "foundation/execution/Execute.h"
#include "foundation/extensions/Strings.h"
#include "model/notifications/Notification.h"
#include "services/backend/IPersistentVariables.h"
#include "services/backend/User.h"
#include "services/backend/replies/UserInfo.h"
#include "services/backend/requests/UserRequests.h"
#include "services/config/App.h"
#include "services/texts/Texts.h"
#include "startup/NetworkFailure.h"

namespace merivo {

namespace {

// Learner 7 gets "Voice_7" from "Voice_".
std::string OfLearner(const char* name) { return name + std::to_string(User::Id()); }
// A key that was never written reads as 1, so a setting is on by default.
bool IsOn(const std::string& key) { return Preferences::Number(key, 1) == 1; }
/// Before the next sign-in the device sounds as somebody set it last.
void Set(const char* name, bool value) {
    constexpr int nobody = -1;
    // For learner 7 this writes both "Voice_7" and "Voice_-1"; the second is overwritten by
    // whoever changes the setting last.
    for (int id : {User::Id(), nobody}) Preferences::SetNumber(name + std::to_string(id), value);
}

}

std::string LocalPlayerSettings::VoiceSetting() { return OfLearner("Voice_"); }
std::string LocalPlayerSettings::MenuMusicSetting() { return OfLearner("MenuMusic_"); }
std::string LocalPlayerSettings::SoundFxSetting() { return OfLearner("SoundFx_"); }
std::string LocalPlayerSettings::SelectedLanguageToken() { return "Language_" + App::Info::ProductName(); }
std::string LocalPlayerSettings::SeenTutorialToken() { return "SeenTutorial_" + App::Info::ProductName(); }

bool LocalPlayerSettings::UseVoice() { return IsOn(VoiceSetting()); }
void LocalPlayerSettings::SetUseVoice(bool value) { Set("Voice_", value); }
bool LocalPlayerSettings::UseMenuMusic() { return IsOn(MenuMusicSetting()); }
void LocalPlayerSettings::SetUseMenuMusic(bool value) { Set("MenuMusic_", value); }
bool LocalPlayerSettings::UseSoundFx() { return IsOn(SoundFxSetting()); }
void LocalPlayerSettings::SetUseSoundFx(bool value) { Set("SoundFx_", value); }

std::optional<std::string> LocalPlayerSettings::Language() {
    auto language = Preferences::Text(SelectedLanguageToken());
    // Preferences give an empty text for a missing key, which counts as no choice.
    if (language.empty()) return {};
    return language;
}
void LocalPlayerSettings::SetLanguage(std::string_view value) {
    Preferences::SetText(SelectedLanguageToken(), ToLower(value));
}
void LocalPlayerSettings::SpeakChosenLanguage() {
    if (auto chosen = Language()) App::State::SetLanguage(*chosen);
}

bool LocalPlayerSettings::HasSeenTutorial() {
    return User::IsLoggedIn() && User::Variables()->Global()->GetBool(SeenTutorialToken());
}
void LocalPlayerSettings::SetHasSeenTutorial(bool value) {
    // Without a sign-in the mark is not kept, and HasSeenTutorial answers false.
    if (User::IsLoggedIn()) User::Variables()->Global()->SetBool(SeenTutorialToken(), value);
}

bool LocalPlayerSettings::UseAnonymity() { return User::Info() && User::Info()->isAnonymous; }

void LocalPlayerSettings::SetUseAnonymity(bool value) {
    if (!User::Info()) return;
    // True only if the value differs from the one in the profile: false to true is new, while
    // sending true again is a mere repetition and fails without a message.
    const bool isNew = std::exchange(User::Info()->isAnonymous, value) != value;
    API::Request(New<UserOnboardAnonymityRequest>(value))
        .Then(
            [id = User::Id()](const auto&) {
                // Another learner may have signed in while the request was under way, and the
                // profile at hand would then be theirs.
                if (User::Id() != id) return;
                User::OfflineUser::KeepProfile();
                EventBus::Publish(New<UiEvent::UserInfoUpdated>());
            },
            [isNew](const std::exception_ptr& failure) {
                // Others may go on seeing the name.
                if (isNew) ErrorNotification::Tell(Texts::Get("connection_problem"), 5);
                std::rethrow_exception(failure);
            });
}

void LocalPlayerSettings::AskWhatHolds() {
    if (!User::Info()) return;
    // Returns references rather than copies, so the same function serves to compare two profiles
    // and to write into one.
    auto changeable = [](backend::UserInfo& user) {
        return std::tie(user.username, user.isAnonymous, user.avatarImageUrl);
    };
    auto isCurrent = [id = User::Id()] { return User::Id() == id; };
    API::Request(New<UserSelfRequest>())
        .Then([=, before = *User::Info()](const auto& answer) mutable {
            if (!answer.response) throw FormatException("The backend sent no profile.");
            if (!isCurrent()) return;
            // What was changed meanwhile may be newer than the answer.
            if (changeable(before) != changeable(*User::Info())) return AskWhatHolds();
            backend::UserInfo known = *answer.response;
            // Assigning through the references replaces these three fields of the live profile and
            // leaves its other fields alone.
            changeable(*User::Info()) = changeable(known);
            User::OfflineUser::KeepProfile();
            EventBus::Publish(New<UiEvent::UserInfoUpdated>());
        })
        .Catch([isCurrent](const std::exception_ptr& failure) {
            constexpr double untilTheNetworkMayBeBack = 10;
            // Other failures end the asking. Network failures lead to another try after the delay,
            // without a limit on their number, as long as the same learner is signed in.
            if (!IsNetworkFailure(failure)) return;
            Execute::Delayed(
                untilTheNetworkMayBeBack,
                [isCurrent] {
                    if (isCurrent()) AskWhatHolds();
                },
                TimeScale::Ignore)
                ->MakeStatic();
        });
}

// Derived requests add only the fields to be changed; for learner 7 they go to "/users/7".
OwnAccountRequest::OwnAccountRequest()
    : ApiRequest({"/users/{user_id}", HttpMethod::Patch, TokenRequirement::AccessAndApi},
                 {RequestParameter::Segment("user_id", [] { return std::to_string(User::Id()); })}) {}

void UserOnboardAnonymityRequest::Describe(TypeBuilder<UserOnboardAnonymityRequest>& type) {
    type.Field("anonymous", &UserOnboardAnonymityRequest::desiresAnonymity);
}

}
