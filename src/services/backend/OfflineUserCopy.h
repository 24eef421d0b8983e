/*
 * Keeps an access token, the user's info and a schedule id in one record.
 */
#pragma once

#include "services/backend/User.h"
#include "services/backend/replies/UserInfo.h"

namespace merivo {

struct User::OfflineUser::Copy {
    static void Describe(TypeBuilder<Copy>& type);
    std::string accessToken;
    backend::UserInfo userInfo;
    int scheduleId = 0;
};

}
