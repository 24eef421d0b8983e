/*
 * Fetches the avatar sets offered to the signed-in learner, loads their pictures and keeps those
 * on the device. DownloadAvatarData fills the shared download and then has each avatar load its
 * sprite, from the stored file if that is whole, else from the network. AvatarSets hands the sets
 * out only while the learner they were offered to is still the current one. FetchPicture works
 * without any sets and stores its files in the same folder under other names.
 */
#include "services/backend/Avatars.h"

#include "engine/core/PerRun.h"
#include "engine/drawing/Picture.h"
#include "engine/files/Files.h"
#include "engine/log/Console.h"
#include "foundation/networking/WebRequest.h"
#include "services/backend/Crypto.h"
#include "services/backend/User.h"
#include "services/backend/requests/UserRequests.h"

namespace merivo {

namespace {

// The sets and their learner are replaced together, so that AvatarSets can tell whose they are.
struct Download {
    std::vector<AvatarSet> sets;
    int learner = -1; ///< who was offered them
};
PerRun<Download> download;

// A file that is missing, damaged or refused by the decoder gives none in each case; the callers
// then fetch the picture again and write it over the old file.
Ref<Texture> ReadPicture(const std::string& path) {
    auto file = Files::Read(path);
    if (!file) return {};
    if (!IsWholePicture(*file)) { // it would be seen as nothing, and stay
        Console::Error("The picture " + path + " is damaged.");
        return {};
    }
    auto texture = New<Texture>();
    return texture->DecodeLater(std::move(*file)) ? texture : Ref<Texture>();
}

}

void Avatar::Describe(TypeBuilder<Avatar>& type) {
    type.Field("id", &Avatar::id).Field("title", &Avatar::title).Field("url", &Avatar::url);
}

void AvatarSet::Describe(TypeBuilder<AvatarSet>& type) {
    type.Field("id", &AvatarSet::id)
        .Field("title", &AvatarSet::title)
        .Field("description", &AvatarSet::description)
        .Field("avatars", &AvatarSet::avatars);
}

std::string Avatar::Url() const { return AvatarUtils::FixExtensions(url); }

// Makes a new sprite at each call and returns a reference to the field, so a later load changes
// what that reference shows.
const Ref<Sprite>& Avatar::Show(const Ref<Texture>& texture) {
    return sprite = New<Sprite>(texture, Vector2{0.5f, 0.5f}, 1);
}

Promise<Ref<Sprite>> Avatar::LoadSprite() {
    if (auto texture = AvatarUtils::TryLoadAvatarTextureFromDisk(id))
        return Promise<Ref<Sprite>>::Resolved(Show(texture));
    // The captured Ref keeps the avatar alive until the picture arrives, even if a new download
    // has replaced the sets by then.
    return WebRequest<>::Media::FetchTexture2D(Url()).Then([self = Ref<Avatar>(this)](const auto& result) {
        AvatarUtils::CacheAvatarTextureToDisk(result.value, self->id);
        return self->Show(result.value);
    });
}

const std::vector<AvatarSet>& AvatarUtils::AvatarSets() {
    // The result is a reference, so the empty answer needs an object that outlives the call.
    static const std::vector<AvatarSet> none;
    return download->learner == User::Id() ? download->sets : none;
}

Promise<> AvatarUtils::DownloadAvatarData() {
    // The learner is noted when the request starts and compared when the answer comes, because
    // someone else may have signed in between.
    return API::RequestCache::RequestOrCached(New<GetAvatars>())
        .Then([learner = User::Id()](const auto& answer) {
            if (learner != User::Id()) return Promise<>::Resolved(); // the next one was offered others
            *download = {answer.response.value_or(std::vector<AvatarSet>()), learner};
            for (auto& set : download->sets) std::erase(set.avatars, nullptr); // a hole in the list is none
            return DownloadAvatarSprites();
        })
        .Catch([](const std::exception_ptr& failure) {
            Console::Error("Failed to get Avatars -> " + MessageOf(failure));
        });
}

Promise<> AvatarUtils::DownloadAvatarSprites() {
    std::vector<Promise<>> loads;
    for (auto& set : AvatarSets())
        for (auto& avatar : set.avatars) loads.push_back(avatar->LoadSprite().AsNonValue());
    return Promises::All(loads);
}

Ref<Avatar> AvatarUtils::TryGetAvatar(const std::string& url) {
    // Both addresses go through FixExtensions, so "fox.svg" finds an avatar listed as "fox.jpg".
    // The first match wins.
    for (auto& set : AvatarSets())
        for (auto& avatar : set.avatars)
            if (avatar->Url() == FixExtensions(url)) return avatar;
    return {};
}

Promise<ApiRequestResponse<ResponseHelper::Default>> AvatarUtils::SetLocalPlayerAvatar(int avatarId) {
    auto request = New<SetAvatar>();
    request->user.id = avatarId;
    return API::Request(request);
}

Promise<Ref<Texture>> AvatarUtils::FetchPicture(const std::string& url) {
    const std::string address = FixExtensions(url);
    // The name is the first 16 hex digits of the hash of the fixed address, so "a.svg" and "a.png"
    // share one file. Another way of hashing would leave the files already stored unfound.
    const std::string path = LocalFolder() + "/" + Crypto::ComputeSHA256Hash(address).substr(0, 16) + ".png";
    if (auto texture = ReadPicture(path)) return Promise<Ref<Texture>>::Resolved(texture);
    return WebRequest<>::Media::FetchTexture2D(address).Then([path](const auto& result) {
        // The result of the write is not looked at: the caller gets the picture even when it could
        // not be stored.
        Files::Write(path, result.value->EncodePng(), Survives::Kills);
        return result.value;
    });
}

std::string AvatarUtils::FixExtensions(std::string fileName) {
    // Replaces the endings wherever they stand, not just the last one: "a.svg?b=c.jpg" becomes
    // "a.png?b=c.png". The step of 4 passes over the ending just written.
    for (const char* ending : {".svg", ".jpg"})
        for (size_t at = 0; (at = fileName.find(ending, at)) != fileName.npos; at += 4) fileName.replace(at, 4, ".png");
    return fileName;
}

std::string AvatarUtils::LocalFolder() { return Files::DataFolder() + "/Avatars"; }

std::string AvatarUtils::GetFilePathFromId(int avatarId) {
    return LocalFolder() + "/" + std::to_string(avatarId) + ".png";
}

Ref<Texture> AvatarUtils::TryLoadAvatarTextureFromDisk(int avatarId) {
    return ReadPicture(GetFilePathFromId(avatarId));
}

void AvatarUtils::CacheAvatarTextureToDisk(const Ref<Texture>& texture, int avatarId) {
    if (!Files::Write(GetFilePathFromId(avatarId), texture->EncodePng(), Survives::Kills))
        throw InvalidOperationException("The picture of avatar " + std::to_string(avatarId) + " can't be stored.");
}

// Pictures stored by id and those stored by address lie in this one folder, so both go. Sprites
// already loaded stay in memory.
void AvatarUtils::DeleteAvatarCache() { Files::Delete(LocalFolder()); }

}
