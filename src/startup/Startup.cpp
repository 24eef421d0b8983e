#include "startup/Startup.h"

#include "startup/login/LoginSchemeSelectionViewModel.h"
#include "startup/login/LoginStartupViewModel.h"
#include "startup/widgets/AcceptRejectPanel.h"
#include "startup/widgets/ApplicationInfoViewModel.h"
#include "startup/widgets/ProgressIndicator.h"
#include "startup/widgets/Rotator.h"

namespace merivo {

void AddStartup() {
    Types::Add<AcceptRejectPanel>();
    Types::Add<ApplicationInfoViewModel>();
    Types::Add<LoginSchemeSelectionViewModel>();
    Types::Add<LoginStartupViewModel>();
    Types::Add<ProgressIndicator>();
    Types::Add<Rotator>();
    Types::Add<SelectableLoginScheme>();
}

}
