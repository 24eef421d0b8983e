#include "startup/login/LoginCacheStateViewModel.h"

#include "services/backend/User.h"

namespace merivo {

void LoginCacheStateViewModel::Describe(TypeBuilder<LoginCacheStateViewModel>& type) {
    type.Property("KeepUserLoggedInOnDevice", &LoginCacheStateViewModel::KeepUserLoggedInOnDevice,
                  &LoginCacheStateViewModel::SetKeepUserLoggedInOnDevice);
}

bool LoginCacheStateViewModel::KeepUserLoggedInOnDevice() const { return User::OfflineUser::IsEnabled(); }

void LoginCacheStateViewModel::SetKeepUserLoggedInOnDevice(bool value) {
    if (value == User::OfflineUser::IsEnabled()) return;
    User::OfflineUser::SetEnabled(value);
    NotifyPropertyChanged("KeepUserLoggedInOnDevice", value);
}

}
