#include "engine/http/TextureRequest.h"

#include "engine/drawing/Picture.h"

namespace merivo {

const Ref<Texture>& TextureRequest::GetTexture() {
    if (!IsDone() || HasFailed() || std::exchange(isDecoded, true)) return texture;
    auto decoded = New<Texture>();
    if (!decoded->Decode(Body())) return texture;
    if (readableCopy == ReadableCopy::Drop) decoded->DropReadableCopy();
    else decoded->Content()->file = Body(); // takes less memory than the pixels, and can be stored as it came
    return texture = decoded;
}

}
