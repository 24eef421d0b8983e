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

void AddStartup() {
    Types::Add<AcceptRejectPanel>();
    Types::Add<ApplicationInfoViewModel>();
    Types::Add<ApplicationQuitter>();
    Types::Add<ApplicationVersionViewModel>();
    Types::Add<AwaitedServers>();
    Types::Add<ContactHint>();
    Types::Add<CountryCodeProgressiveDropdown>();
    Types::Add<DemoLearnerRow>();
    Types::Add<DropdownHelper>();
    Types::Add<LoginCacheStateViewModel>();
    Types::Add<LoginFlowDownloaderViewModel>();
    Types::Add<LoginFlowTwoFactorViewModel>();
    Types::Add<LoginFlowUserPassViewModel>();
    Types::Add<LoginRegisterUserViewModel>();
    Types::Add<LoginSchemeSelectionViewModel>();
    Types::Add<LoginScreenController>();
    Types::Add<LoginScreenViewModel>();
    Types::Add<LoginServiceScreen>();
    Types::Add<LoginStartupViewModel>();
    Types::Add<LoginViaActiveDirectory>();
    Types::Add<NotificationViewModel>();
    Types::Add<OnboardingUserAnonimityViewModel>();
    Types::Add<OnboardingUserDepartmentAndPosition>();
    Types::Add<OnboardingUserPrivacy>();
    Types::Add<OnboardingUsername>();
    Types::Add<PasswordSelectionViewModel>();
    Types::Add<PrivacyPolicyViewModel>();
    Types::Add<ProgressIndicator>();
    Types::Add<ResetPasswordViewModel>();
    Types::Add<Rotator>();
    Types::Add<SelectableCountryCode>();
    Types::Add<SelectableLoginScheme>();
    Types::Add<SplashScreen>();
    Types::Add<StringListChangedEventHandler>();
    Types::Add<SystemInformationViewModel>();
    Types::Add<VersionedResourceCache>();
    Types::Add<WebViewContainer>();
}

}
