#include "engine/http/TextureRequest.h"

namespace merivo {

const Ref<Texture>& TextureRequest::GetTexture() {
    if (!IsDone() || HasFailed() || std::exchange(isDecoded, true)) return texture;
    auto decoded = New<Texture>();
    if (!decoded->Decode(Body())) return texture;
    if (readableCopy == ReadableCopy::Drop) decoded->DropReadableCopy();
    return texture = decoded;
}

}
