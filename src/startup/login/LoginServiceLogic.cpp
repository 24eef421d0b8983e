#include "startup/login/LoginServiceLogic.h"

#include "engine/promises/Promise.h"
#include "services/backend/User.h"

namespace merivo {

Promise<> LoginServiceLogic::LogOut() {
    User::OfflineUser::Clear();
    return User::LogOut();
}

}
