#include "startup/NetworkFailure.h"

#include "foundation/networking/EngineWebException.h"
#include "services/backend/Api.h"

namespace merivo {

bool IsNetworkFailure(const std::exception_ptr& failure) {
    if (HandleAs<FormatException>(failure, [](auto&) {})) return true; // a hotel's page in the server's place
    int status = 0;
    auto take = [&](auto& exception) { status = exception.StatusCode(); };
    HandleAs<ApiRequestException>(failure, take);
    HandleAs<EngineWebException>(failure, take);
    return IsPassing(status);
}

}
