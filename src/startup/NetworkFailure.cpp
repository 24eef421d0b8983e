/*
 * Takes the status from the two exception types that carry one, and counts a failure as the
 * network's by that status or by its being a `FormatException`.
 */
#include "startup/NetworkFailure.h"

#include "foundation/networking/EngineWebException.h"
#include "services/backend/Api.h"

namespace merivo {

int StatusOf(const std::exception_ptr& failure) {
    // Remains 0 for other exceptions.
    int status = 0;
    auto take = [&](auto& exception) { status = exception.StatusCode(); };
    HandleAs<ApiRequestException>(failure, take);
    HandleAs<EngineWebException>(failure, take);
    return status;
}

bool IsNetworkFailure(const std::exception_ptr& failure) {
    if (HandleAs<FormatException>(failure, [](auto&) {})) return true; // a hotel's page in the server's place
    return IsPassing(StatusOf(failure));
}

}
