/*
 * Turns files on the device into textures, sprites and audio clips, reading them as HTTP requests
 * with a file address. The loaders chain on `Read`, and what they throw in the continuation
 * rejects their promise. `LoadSprite` builds on `LoadTexture`, which ends in `ToTexture`.
 */
#include "services/content/ResourceLoader.h"

#include "engine/audio/AudioClip.h"
#include "engine/drawing/Picture.h"
#include "engine/drawing/Sprite.h"
#include "foundation/extensions/Strings.h"
#include "foundation/networking/HttpRequestHelper.h"
#include "foundation/networking/WebRequestPromiseExtensions.h"
#include "services/content/ResourceExceptions.h"

namespace merivo {

// A path shorter than the protocol is fine: `substr` cuts at its end, and the comparison fails.
static bool BeginsWith(std::string_view path, std::string_view protocol) {
    return EqualsIgnoringCase(path.substr(0, protocol.size()), protocol);
}

std::string ResourceLoader::EnsureFileProtocol(std::string_view path) {
    constexpr std::string_view file = "file://", web = "http://";
    if (BeginsWith(path, file)) return std::string(path);
    if (BeginsWith(path, web)) path.remove_prefix(web.size());
    return std::string(file).append(path);
}

static Promise<Ref<HttpRequest>> Read(const std::string& localPath) {
    return WebRequestPromiseExtensions::Promise(HttpRequestHelper::Get(ResourceLoader::EnsureFileProtocol(localPath)));
}

Ref<Texture> ResourceLoader::ToTexture(const std::string& file, const std::string& url, ReadableCopy readableCopy) {
    auto texture = New<Texture>();
    // The pixels come later, but the size must be known now, so a width or height of 0 is refused
    // here.
    if (!texture->DecodeLater(file) || texture->Width() == 0 || texture->Height() == 0)
        throw InvalidResourceException("Texture invalid: " + url);
    if (readableCopy == ReadableCopy::Drop) texture->DropReadableCopy();
    return texture;
}

Promise<Ref<Texture>> ResourceLoader::LoadTexture(const std::string& localPath, ReadableCopy readableCopy) {
    return Read(localPath).Then([readableCopy](const Ref<HttpRequest>& read) {
        // `ToTexture` doesn't check this itself and puts off decoding, so a file that was cut
        // short has to be caught before.
        if (!IsWholePicture(read->Body())) throw InvalidResourceException("Texture invalid: " + read->Url());
        return ToTexture(read->Body(), read->Url(), readableCopy);
    });
}

Promise<Ref<Sprite>> ResourceLoader::LoadSprite(const std::string& localPath) {
    return LoadTexture(localPath, ReadableCopy::Keep).Then([](const Ref<Texture>& texture) {
        return New<Sprite>(texture, Vector2());
    });
}

Promise<Ref<AudioClip>> ResourceLoader::LoadAudioClip(const std::string& localPath) {
    return Read(localPath).Then([](const Ref<HttpRequest>& read) {
        auto clip = New<AudioClip>();
        if (!clip->Decode(read->Body())) throw InvalidResourceException("Invalid AudioClip:" + read->Url());
        return clip;
    });
}

}
