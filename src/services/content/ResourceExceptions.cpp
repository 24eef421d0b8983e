/*
 * Decides whether a failure may pass by unwrapping it: a missing resource, the web exception
 * inside it, then its status code.
 */
#include "services/content/ResourceExceptions.h"

#include "foundation/networking/EngineWebException.h"

namespace merivo {

bool IsHeldUp(const std::exception_ptr& failure) {
    bool isHeldUp = false;
    HandleAs<MissingResourceException>(failure, [&](auto& missing) {
        if (missing.Inner())
            HandleAs<EngineWebException>(missing.Inner(), [&](auto& web) { isHeldUp = IsPassing(web.StatusCode()); });
    });
    return isHeldUp;
}

}
