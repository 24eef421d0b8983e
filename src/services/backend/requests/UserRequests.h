/*
 * Requests that read the signed-in user, list the avatars, choose one, and change an account. Each
 * constructor fixes path, method and the tokens needed, and the argument of ApiRequest is the type
 * of the reply. Callers fill the public members of the two PATCH requests after construction;
 * their Describe functions say which members are written, and under which names.
 */
#pragma once

#include "services/backend/Api.h"
#include "services/backend/Avatars.h"
#include "services/backend/replies/UserInfo.h"

namespace merivo {

class UserSelfRequest : public ApiRequest<backend::UserInfo> {
    TYPE(UserSelfRequest, ApiRequest<backend::UserInfo>)
public:
    /// Of the learner who is signed in, or whose token it is.
    explicit UserSelfRequest(std::string accessToken = {})
        : ApiRequest({"/users/me", HttpMethod::Get, TokenRequirement::AccessAndApi}),
          accessToken(std::move(accessToken)) {}
    // Gives ApiRequest the token from the constructor; empty when the caller passed none.
    std::string OwnAccessToken() const override { return accessToken; }

private:
    std::string accessToken;
};

class GetAvatars : public ApiRequest<std::vector<AvatarSet>> {
    TYPE(GetAvatars, ApiRequest<std::vector<AvatarSet>>)
public:
    GetAvatars() : ApiRequest({"/avatars", HttpMethod::Get, TokenRequirement::AccessAndApi}) {}
};

struct UserAvatarWrapper {
    static void Describe(TypeBuilder<UserAvatarWrapper>& type);
    int id = 0;
};

class SetAvatar : public ApiRequest<ResponseHelper::Default> {
    TYPE(SetAvatar, ApiRequest<ResponseHelper::Default>)
    static void Describe(TypeBuilder<SetAvatar>& type);

public:
    SetAvatar() : ApiRequest({"/users/me", HttpMethod::Patch, TokenRequirement::AccessAndApi}) {}
    // No user id beside it: the path "/users/me" already says whose avatar changes.
    UserAvatarWrapper user;
};

/// Changes somebody's account; what is not given is written as null.
class PatchUserRequest : public ApiRequest<ResponseHelper::Default> {
    TYPE(PatchUserRequest, ApiRequest<ResponseHelper::Default>)
    static void Describe(TypeBuilder<PatchUserRequest>& type);

public:
    // The lambda keeps this object's address and reads userId only when it is called, so the id
    // can be set after construction: "42" makes "/users/42".
    PatchUserRequest()
        : ApiRequest({"/users/{user_id}", HttpMethod::Patch, TokenRequirement::AccessAndApi},
                     {RequestParameter::Segment("user_id", [this] { return userId; })}) {}
    std::optional<std::string> userId, username, password, passwordConfirmation;
    bool anonymous = false;
};

}
