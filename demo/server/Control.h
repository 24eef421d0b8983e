#pragma once

#include <list>

#include "Http.h"
#include "Json.h"

namespace demo {

/// What a test orders and reads: failures, and the requests that came.
class Control {
public:
    /// `/control/failures`, `/control/held` and `/control/requests`.
    Response Answer(const Request& request);

    /// The answer of `carryOut`, or what a failure makes of it.
    Response Disturb(const Request& request, const std::function<Response()>& carryOut);

    void Log(const Request& request, const Response& response, const std::string& learner);

private:
    struct Failure {
        std::string method;
        std::string path;
        int times; // negative: for ever
        Json effect;
    };

    std::list<Failure> failures;
    std::shared_ptr<bool> isHolding = std::make_shared<bool>(true); ///< shared with the answers that wait for its end
    Json requests = Json::array();
};

/// `/test/…`: answers that an HTTP client must be able to deal with.
Response AnswerTestPath(const Request& request);

}
