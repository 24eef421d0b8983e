#include "engine/http/TextureRequest.h"

#include "engine/drawing/Picture.h"

namespace merivo {

const Ref<Texture>& TextureRequest::GetTexture() {
    if (!IsDone() || HasFailed() || std::exchange(isDecoded, true)) return texture;
    auto decoded = New<Texture>();
    // A good file takes less memory than its pixels, and can be stored as it came.
    if (!(IsWholePicture(Body()) ? decoded->DecodeLater(Body()) : decoded->Decode(Body()))) return texture;
    if (readableCopy == ReadableCopy::Drop) decoded->DropReadableCopy();
    return texture = decoded;
}

}
