/*
 * Ties the members of the user requests to the names they are written under; userId has none here,
 * as it goes into the path instead.
 */
#include "services/backend/requests/UserRequests.h"

namespace merivo {

void SetAvatar::Describe(TypeBuilder<SetAvatar>& type) { type.Field("user", &SetAvatar::user); }

void UserAvatarWrapper::Describe(TypeBuilder<UserAvatarWrapper>& type) {
    // Inside SetAvatar an id of 7 stands below "user", as "avatar_id": 7.
    type.Field("avatar_id", &UserAvatarWrapper::id);
}

void PatchUserRequest::Describe(TypeBuilder<PatchUserRequest>& type) {
    type.Field("anonymous", &PatchUserRequest::anonymous)
        .Field("username", &PatchUserRequest::username)
        .Field("password", &PatchUserRequest::password)
        .Field("password_confirmation", &PatchUserRequest::passwordConfirmation);
}

}
