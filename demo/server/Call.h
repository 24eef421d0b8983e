#pragma once

#include <string>
#include <vector>

#include "Http.h"
#include "Json.h"

namespace demo {

/// One request to the learning backend, after its tokens were checked.
struct Call {
    const Request& request;
    std::vector<std::string> names; // what stood in the place of each "{}" of the path
    Json body;
    int64_t learner; // 0 where none is needed
};

/// Thrown in place of an answer.
struct Refusal {
    int status;
    Json content;

    /// A plain text becomes the "message".
    Refusal(int status, const Json& content)
        : status(status), content(content.is_string() ? Json{{"message", content}} : content) {}
};

/// Empty when the member is absent or null, as the app writes what has no value.
std::string Text(const Json& body, const char* name);

}
