/*
 * Registers the component types of the startup folder and its subfolders by handing them to
 * Types::Add as template arguments. Nothing is created or run here: the one function is called for
 * its effect on the registry and has no result. The includes go folder by folder, and the calls
 * below follow in the same order, one for each folder.
 */
#include "startup/Startup.h"

#include "startup/ApplicationQuitter.h"
#include "startup/AwaitedServers.h"
#include "startup/NotificationViewModel.h"
#include "startup/SplashScreen.h"
#include "startup/content/LoginFlowDownloaderViewModel.h"
#include "startup/content/VersionedResourceCache.h"
#include "startup/login/ContactHint.h"
#include "startup/login/CountryCodeProgressiveDropdown.h"
#include "startup/login/DemoLearners.h"
#include "startup/login/LoginCacheStateViewModel.h"
#include "startup/login/LoginFlowTwoFactorViewModel.h"
#include "startup/login/LoginFlowUserPassViewModel.h"
#include "startup/login/LoginRegisterUserViewModel.h"
#include "startup/login/LoginSchemeSelectionViewModel.h"
#include "startup/login/LoginScreenController.h"
#include "startup/login/LoginScreenViewModel.h"
#include "startup/login/LoginStartupViewModel.h"
#include "startup/login/ResetPasswordViewModel.h"
#include "startup/onboarding/OnboardingUserAnonimityViewModel.h"
#include "startup/onboarding/OnboardingUserDepartmentAndPosition.h"
#include "startup/onboarding/OnboardingUserPrivacy.h"
#include "startup/onboarding/OnboardingUsername.h"
#include "startup/onboarding/PrivacyPolicyViewModel.h"
#include "startup/onboarding/StringListChangedEventHandler.h"
#include "startup/web/LoginServiceScreen.h"
#include "startup/web/LoginViaActiveDirectory.h"
#include "startup/web/WebViewContainer.h"
#include "startup/widgets/AcceptRejectPanel.h"
#include "startup/widgets/ApplicationInfoViewModel.h"
#include "startup/widgets/ApplicationVersionViewModel.h"
#include "startup/widgets/DropdownHelper.h"
#include "startup/widgets/ProgressIndicator.h"
#include "startup/widgets/Rotator.h"

namespace merivo {

// A new component needs its header among the includes and its name in the call for its folder; an
// include alone registers nothing. Within a call the names are in alphabetical order.
void AddStartup() {
    Types::Add<ApplicationQuitter, AwaitedServers, NotificationViewModel, SplashScreen>();
    Types::Add<LoginFlowDownloaderViewModel, VersionedResourceCache>();
    // Four of these have no header of their own name above: DemoLearnerRow,
    // PasswordSelectionViewModel, SelectableCountryCode and SelectableLoginScheme. They come in
    // through the headers of other types.
    Types::Add<ContactHint, CountryCodeProgressiveDropdown, DemoLearnerRow, LoginCacheStateViewModel,
               LoginFlowTwoFactorViewModel, LoginFlowUserPassViewModel, LoginRegisterUserViewModel,
               LoginSchemeSelectionViewModel, LoginScreenController, LoginScreenViewModel, LoginStartupViewModel,
               PasswordSelectionViewModel, ResetPasswordViewModel, SelectableCountryCode, SelectableLoginScheme>();
    Types::Add<OnboardingUserAnonimityViewModel, OnboardingUserDepartmentAndPosition, OnboardingUserPrivacy,
               OnboardingUsername, PrivacyPolicyViewModel, StringListChangedEventHandler>();
    Types::Add<LoginServiceScreen, LoginViaActiveDirectory, WebViewContainer>();
    // SystemInformationViewModel likewise comes in through another type's header.
    Types::Add<AcceptRejectPanel, ApplicationInfoViewModel, ApplicationVersionViewModel, DropdownHelper,
               ProgressIndicator, Rotator, SystemInformationViewModel>();
}

}
