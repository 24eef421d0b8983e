/*
 * Gives fixed answers below "/test/" that exercise a client: plain ones, errors, silence, large or
 * slow bodies and redirects. Service calls it only when control is switched on, and a name that
 * isn't known gets 404.
 */
#include <string_view>

#include "Control.h"

namespace demo {

using namespace std::chrono_literals;

/// A red and a blue pixel.
static const std::string_view picture(
    "\x89PNG\r\n\x1a\n\0\0\0\rIHDR\0\0\0\2\0\0\0\1\b\2\0\0\0\x7b\x40\xe8\xdd"
    "\0\0\0\rIDAT\x78\xda\x63\xf8\xcf\0\4\xff\1\7\0\1\xff\x3d\x7d\x8c\x49\0\0\0\0IEND\xae\x42\x60\x82",
    70);

Response AnswerTestPath(const Request& request) {
    // Relies on the caller having checked that the path starts with "/test/".
    const std::string name = request.path.substr(std::string_view("/test/").size());
    if (name == "text") return {.body = "hello", .type = "text/plain"};
    if (name == "echo") {
        return {.body = Json{{"type", request.Header("Content-Type")}, {"length", request.body.size()}}.dump()};
    }
    if (name == "fail") return {.status = 500, .body = "boom", .type = "text/plain"};
    if (name == "gateway") return {.status = 504};
    if (name == "slow") return {.status = 0, .silent = true};
    // The picture contains zero bytes, so its length is given explicitly; without it the text
    // would end at the first of them.
    if (name == "pixel.png") return {.body = std::string(picture), .type = "image/png"};
    if (name == "big") return {.body = std::string(1 << 20, 'x'), .type = "text/plain", .pauseInTheMiddle = 200ms};
    if (name == "huge") return {.body = std::string(4 << 20, 'x'), .type = "text/plain"};
    // 5000 pauses of 20 ms add up to about 100 seconds.
    if (name == "drip") return {.body = std::string(5000, '.'), .type = "text/plain", .pauseBetweenBytes = 20ms};
    if (name == "redirect") {
        const std::string status = request.Parameter("status");
        // A status that isn't a number makes stoi throw, which Service::Answer turns into a 500.
        return {.status = status.empty() ? 302 : std::stoi(status), .headers = {{"Location", request.Parameter("to")}}};
    }
    return {.status = 404};
}

}
