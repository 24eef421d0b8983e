#pragma once

#include "engine/drawing/Texture.h"
#include "engine/http/HttpRequest.h"

namespace merivo {

enum class ReadableCopy { Keep, Drop };

/// A request whose answer is a picture.
class TextureRequest : public HttpRequest {
    TYPE(TextureRequest, HttpRequest)
public:
    explicit TextureRequest(std::string url, ReadableCopy readableCopy = ReadableCopy::Keep)
        : HttpRequest("GET", std::move(url)), readableCopy(readableCopy) {}

    /// Decoded when first asked for; none after a failure, or when the answer was no picture.
    const Ref<Texture>& GetTexture();

private:
    ReadableCopy readableCopy;
    bool isDecoded = false;
    Ref<Texture> texture;
};

}
