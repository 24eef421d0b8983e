#include "startup/Startup.h"

#include "startup/ApplicationQuitter.h"
#include "startup/LoginFlowDownloaderViewModel.h"
#include "startup/NotificationViewModel.h"
#include "startup/login/LoginCacheStateViewModel.h"
#include "startup/login/LoginFlowTwoFactorViewModel.h"
#include "startup/login/LoginFlowUserPassViewModel.h"
#include "startup/login/LoginRegisterUserViewModel.h"
#include "startup/login/LoginSchemeSelectionViewModel.h"
#include "startup/login/LoginScreenController.h"
#include "startup/login/LoginScreenViewModel.h"
#include "startup/login/LoginStartupViewModel.h"
#include "startup/login/ResetPasswordViewModel.h"
#include "startup/widgets/AcceptRejectPanel.h"
#include "startup/widgets/ApplicationInfoViewModel.h"
#include "startup/widgets/ProgressIndicator.h"
#include "startup/widgets/Rotator.h"

namespace merivo {

void AddStartup() {
    Types::Add<AcceptRejectPanel>();
    Types::Add<ApplicationInfoViewModel>();
    Types::Add<ApplicationQuitter>();
    Types::Add<LoginCacheStateViewModel>();
    Types::Add<LoginFlowDownloaderViewModel>();
    Types::Add<LoginFlowTwoFactorViewModel>();
    Types::Add<LoginFlowUserPassViewModel>();
    Types::Add<LoginRegisterUserViewModel>();
    Types::Add<LoginSchemeSelectionViewModel>();
    Types::Add<LoginScreenController>();
    Types::Add<LoginScreenViewModel>();
    Types::Add<LoginStartupViewModel>();
    Types::Add<NotificationViewModel>();
    Types::Add<PasswordSelectionViewModel>();
    Types::Add<ProgressIndicator>();
    Types::Add<ResetPasswordViewModel>();
    Types::Add<Rotator>();
    Types::Add<SelectableLoginScheme>();
}

}
