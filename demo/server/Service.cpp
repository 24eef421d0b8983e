#include "Service.h"

#include <iostream>

namespace demo {

Service::Service(const Options& options, const std::string& address)
    : logs(options.logs), settings(options.state / "settings.json", address), product(options.content, address) {
    if (options.isControlled) control.emplace();
}

Response Service::Answer(const Request& request) {
    Response response;
    try {
        if (control && request.path.starts_with("/control/")) return control->Answer(request);
        response = control ? control->Disturb(request, [&] { return CarryOut(request); }) : CarryOut(request);
    } catch (const std::exception& problem) {
        std::cerr << request.method << " " << request.path << ": " << problem.what() << std::endl;
        response = {.status = 500, .body = problem.what(), .type = "text/plain"};
    }
    if (control) control->Log(request, response, "");
    if (logs) std::cerr << request.method << " " << request.path << " " << response.status << std::endl;
    return response;
}

Response Service::CarryOut(const Request& request) {
    // The app compares the whole body.
    if (request.path == "/api/v1/health") return {.body = R"({"status":"ok"})"};
    if (control && request.path.starts_with("/test/")) return AnswerTestPath(request);
    if (request.method == "GET" || request.method == "HEAD") return product.File(request.path);
    return {.status = 404};
}

}
