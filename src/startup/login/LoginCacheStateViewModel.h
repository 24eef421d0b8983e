#pragma once

#include "gui/panels/ObservablePanel.h"

namespace merivo {

/// The switch for learners who want to stay signed in on this device.
class LoginCacheStateViewModel final : public ObservablePanel {
    TYPE(LoginCacheStateViewModel, ObservablePanel)
    static void Describe(TypeBuilder<LoginCacheStateViewModel>& type);

public:
    bool KeepUserLoggedInOnDevice() const;
    void SetKeepUserLoggedInOnDevice(bool value);
};

}
