#pragma once

#include <string>

namespace merivo {

class ApiRequestDefinition;
class HttpRequest;

/// Writes requests so that they can be sent again from a shell, but for their secrets.
class ApiRequestCurlLogger {
public:
    static void Log(const ApiRequestDefinition& definition, const HttpRequest& request, const std::string& url);
};

}
