/*
 * Looks a parameter up in the launch address; a missing name gives nothing, which differs from an
 * empty value.
 */
#include "services/config/AppArgs.h"

#include "engine/device/AppLinks.h"
#include "foundation/networking/UrlUtility.h"

namespace merivo {

std::optional<std::string> AppArgs::TryGet(std::string_view name) {
    UrlUtility::Value value;
    if (!UrlUtility::TryGetQueryParam(AppLinks::LaunchAddress(), name, value)) return {};
    return value.value_or("");
}

}
