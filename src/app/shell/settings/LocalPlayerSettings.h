#pragma once

#include "services/backend/Api.h"

namespace merivo {

/// What learners have set for themselves. Sounds and the language stay on the device, the rest follows the learner.
class LocalPlayerSettings {
public:
    // Each learner of a device has these apart; they are on until switched off.
    static bool UseVoice();
    static void SetUseVoice(bool value);
    static bool UseMenuMusic();
    static void SetUseMenuMusic(bool value);
    static bool UseSoundFx();
    static void SetUseSoundFx(bool value);

    /// None before the learner has chosen one.
    static std::optional<std::string> Language();
    static void SetLanguage(std::string_view value);
    /// From the first scene on, also where nobody can be asked yet.
    static void SpeakChosenLanguage();

    static bool HasSeenTutorial();
    static void SetHasSeenTutorial(bool value);

    /// Whether others see the learner's name.
    static bool UseAnonymity();
    /// Told to the backend too. When that fails the learner hears of it, and the profile keeps what was chosen.
    static void SetUseAnonymity(bool value);

    /// After a change of the profile that seems to have failed: the backend may have taken it, and only its answer was
    /// lost.
    static void AskWhatHolds();

    // The keys under which all this lies.
    static std::string VoiceSetting();
    static std::string MenuMusicSetting();
    static std::string SoundFxSetting();
    static std::string SelectedLanguageToken();
    static std::string SeenTutorialToken();
};

/// Base of the requests that change the learner's own account.
class OwnAccountRequest : public ApiRequest<ResponseHelper::Default> {
    TYPE(OwnAccountRequest, ApiRequest<ResponseHelper::Default>)
protected:
    OwnAccountRequest();
};

class UserOnboardAnonymityRequest final : public OwnAccountRequest {
    TYPE(UserOnboardAnonymityRequest, OwnAccountRequest)
    static void Describe(TypeBuilder<UserOnboardAnonymityRequest>& type);

public:
    explicit UserOnboardAnonymityRequest(bool desiresAnonymity) : desiresAnonymity(desiresAnonymity) {}
    bool desiresAnonymity;
};

}
