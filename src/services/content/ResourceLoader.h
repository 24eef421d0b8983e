#pragma once

#include "engine/http/TextureRequest.h"
#include "engine/promises/Promise.h"

namespace merivo {

class AudioClip;
class Sprite;

/// Pictures and sounds out of files on this device. One that can't be used rejects with an `InvalidResourceException`.
class ResourceLoader {
public:
    /// The address of a file.
    static std::string EnsureFileProtocol(std::string_view path);

    static Promise<Ref<Texture>> LoadTexture(const std::string& localPath, ReadableCopy readableCopy);
    /// The whole picture, with the pivot in its lower left corner.
    static Promise<Ref<Sprite>> LoadSprite(const std::string& localPath);
    static Promise<Ref<AudioClip>> LoadAudioClip(const std::string& localPath);

    /// Of a file that was good when it came: its pixels are made when somebody needs them.
    static Ref<Texture> ToTexture(const std::string& file, const std::string& url, ReadableCopy readableCopy);
};

}
