/*
 * Judges a failed request by its status and puts it into words for the text of an exception.
 */
#include "foundation/networking/EngineWebException.h"

#include "engine/http/TextureRequest.h"
#include "engine/text/Utf8.h"

namespace merivo {

bool IsPassing(int status) {
    constexpr int requestTimeout = 408, tooManyRequests = 429;
    // Without an answer the status is -1; 408 and 503 pass too, while 404 does not.
    return status == -1 || status >= 500 || status == requestTimeout || status == tooManyRequests;
}

std::string DescribeFailure(const HttpRequest& request) {
    std::string text = "[" + request.Error() + "] " + request.Method() + " " + request.Url() + " ";
    // Where a picture was asked for, the answer has no text form.
    if (!request.IsNetworkError() && !dynamic_cast<const TextureRequest*>(&request))
        text += "\n(Response-Body START)\n" + ToUtf8(ToCharacters(request.Body())) + "\n(Response-Body END)";
    return text;
}

}
