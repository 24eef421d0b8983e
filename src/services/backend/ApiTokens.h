#pragma once

#include <string>

namespace merivo {

/// The tokens by which the backend knows the app, one for each platform. They never appear in the log.
class ApiTokens {
public:
    /// That of the launch argument "apiToken", else the packaged one. Throws when there is none.
    static const std::string& GetTokenForCurrentPlatform();
    /// Whoever sent the address may have made it up.
    static bool IsFromLaunch();
};

}
