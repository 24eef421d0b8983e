#pragma once

#include "services/backend/Api.h"
#include "services/backend/replies/UserInfo.h"

namespace merivo {

class UserSelfRequest : public ApiRequest<backend::UserInfo> {
    TYPE(UserSelfRequest, ApiRequest<backend::UserInfo>)
public:
    UserSelfRequest() : ApiRequest({"/users/me", HttpMethod::Get, TokenRequirement::AccessAndApi}) {}
};

class SetAvatar : public ApiRequest<DefaultResponse> {
    TYPE(SetAvatar, ApiRequest<DefaultResponse>)
    static void Describe(TypeBuilder<SetAvatar>& type);

public:
    struct UserAvatarWrapper {
        static void Describe(TypeBuilder<UserAvatarWrapper>& type);
        int id = 0;
    };
    explicit SetAvatar(int avatarId)
        : ApiRequest({"/users/me", HttpMethod::Patch, TokenRequirement::AccessAndApi}), user{avatarId} {}

private:
    UserAvatarWrapper user;
};

/// Changes somebody's account; what is not given is written as null.
class PatchUserRequest : public ApiRequest<DefaultResponse> {
    TYPE(PatchUserRequest, ApiRequest<DefaultResponse>)
    static void Describe(TypeBuilder<PatchUserRequest>& type);

public:
    PatchUserRequest() : ApiRequest({"/users/{user_id}", HttpMethod::Patch, TokenRequirement::AccessAndApi}) {}
    std::optional<std::string> userId, username, password, passwordConfirmation;
    bool anonymous = false;

protected:
    void FillUrl(UrlParameters& url) const override { url.Segment("user_id", userId); }
};

}
