#pragma once

#include "engine/scene/Component.h"

namespace merivo {

/// Asks for the overlays of the main scene, and asks the learner before something ends.
class UiManager final : public Component {
    TYPE(UiManager, Component)
    static void Describe(TypeBuilder<UiManager>& type);

public:
    static void RequestGameSettingsWindow();
    static void RequestPlayerSettingsWindow();
    static void RequestTutorial();
    static void RequestLogout();
    /// Ends the run when the learner agrees. For links, which some follow twice: it asks once.
    static void AskToLeave();
    /// Closes by itself at the address `fallback`. Only web addresses open.
    static void RequestWebPage(const std::string& url, const std::string& fallback);
    static bool IsWebPage(std::string_view url) { return url.starts_with("https://") || url.starts_with("http://"); }
    /// Where the backend sends those who are done with a page.
    static std::string RedirectAddress();

    // For buttons.
    void RequestViewTermsOfService();
    void RequestViewPrivacyPolicy();
    void RequestAvatarSelectionWindow();
    void RequestLanguageSelectionWindow();
    void RequestReturnToMenu();

protected:
    void Created() override;

private:
    /// A run that is under way ends only when the learner wants that.
    static void HandleClosing();
};

}
