#include "foundation/networking/EngineWebException.h"

#include "engine/text/Utf8.h"

namespace merivo {

std::string DescribeFailure(const HttpRequest& request) {
    std::string text = "[" + request.Error() + "] " + request.Method() + " " + request.Url() + " ";
    if (!request.IsNetworkError())
        text += "\n(Response-Body START)\n" + ToUtf8(ToCharacters(request.Body())) + "\n(Response-Body END)";
    return text;
}

}
