#pragma once

#include "engine/drawing/Sprite.h"
#include "services/backend/Api.h"

namespace merivo {

/// A profile picture that the backend offers.
class Avatar : public Shared {
    TYPE(Avatar, Shared)
    static void Describe(TypeBuilder<Avatar>& type);

public:
    int Id() const { return id; }
    const std::string& Title() const { return title; }
    /// That of the PNG form.
    std::string Url() const;
    /// None until it was loaded.
    const Ref<Sprite>& GetSprite() const { return sprite; }
    /// From the device, else from its address.
    Promise<Ref<Sprite>> LoadSprite();

private:
    const Ref<Sprite>& Show(const Ref<Texture>& texture);

    int id = 0;
    std::string title, url;
    Ref<Sprite> sprite;
};

struct AvatarSet {
    static void Describe(TypeBuilder<AvatarSet>& type);
    int id = 0;
    std::string title, description;
    std::vector<Ref<Avatar>> avatars;
};

class AvatarUtils {
public:
    /// Those that the learner may choose from; empty until they were downloaded.
    static const std::vector<AvatarSet>& AvatarSets();
    /// Resolves also when something is missing in the end: that is logged, and the rest is there.
    static Promise<> DownloadAvatarData();
    static Promise<> DownloadAvatarSprites();
    /// By the address of its picture in any of its forms; none when it isn't there.
    static Ref<Avatar> TryGetAvatar(const std::string& url);
    static Promise<ApiRequestResponse<ResponseHelper::Default>> SetLocalPlayerAvatar(int avatarId);
    /// For when nobody is signed in and the sets aren't known. From then on it is on the device.
    static Promise<Ref<Texture>> FetchPicture(const std::string& url);

    /// The backend names vector pictures and photos, and has each as PNG too.
    static std::string FixExtensions(std::string fileName);
    /// Where the pictures lie on the device.
    static std::string LocalFolder();
    static std::string GetFilePathFromId(int avatarId);
    static Ref<Texture> TryLoadAvatarTextureFromDisk(int avatarId);
    /// Throws when there is no room for it.
    static void CacheAvatarTextureToDisk(const Ref<Texture>& texture, int avatarId);
    static void DeleteAvatarCache();
};

}
