/*
 * Lets a test order failures and read back what requests came in. Answer changes the list of
 * failures, the hold flag and the log; Disturb looks a request up in that list and either lets the
 * real work run or replaces or spoils its answer; Log adds one entry per call. Disturb only marks
 * delays, cuts and holds on the response, and Listener plays them while sending. The state has no
 * lock, so calls must come from one thread.
 */
#include "Control.h"

#include <fnmatch.h>
#include <zlib.h>

#include <ctime>
#include <set>

namespace demo {

Response Control::Answer(const Request& request) {
    if (request.path == "/control/failures" && request.method == "POST") {
        Json effect = Json::parse(request.body);
        // Left-out members widen the order: it then matches any method or path, and -1 never runs
        // out. The whole document is kept as well, since Disturb reads the remaining members from
        // it.
        failures.push_back({effect.value("method", "*"), effect.value("path", "*"), effect.value("times", -1), effect});
        return {};
    }
    if (request.path == "/control/failures" && request.method == "DELETE") {
        failures.clear();
        return {};
    }
    // Answers already held share the old flag and go out once it is false. Later ones need a fresh
    // flag: setting the old one back to true would catch the waiting answers again before they had
    // looked.
    if (request.path == "/control/held" && request.method == "DELETE") {
        *isHolding = false;
        isHolding = std::make_shared<bool>(true);
        return {};
    }
    if (request.path == "/control/requests" && request.method == "GET") {
        // Logged bodies may hold bytes that aren't UTF-8. By default dump would throw on them;
        // here they are replaced.
        return {.body = requests.dump(-1, ' ', false, Json::error_handler_t::replace)};
    }
    if (request.path == "/control/requests" && request.method == "DELETE") {
        requests.clear();
        return {};
    }
    return {.status = 404};
}

// Fractions count: 0.25 gives 250 milliseconds, and an absent member gives 0.
static std::chrono::milliseconds Seconds(const Json& effect, const char* name) {
    return std::chrono::milliseconds(static_cast<int64_t>(effect.value(name, 0.0) * 1000));
}

static std::string Compressed(std::string text) {
    z_stream stream{};
    constexpr int gzip = 16;
    deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, MAX_WBITS + gzip, MAX_MEM_LEVEL, Z_DEFAULT_STRATEGY);
    // deflateBound gives the largest size the result can have, so a single call with Z_FINISH is
    // enough. total_out then tells how much of it was used.
    std::string packed(deflateBound(&stream, text.size()), '\0');
    stream.next_in = reinterpret_cast<Bytef*>(text.data());
    stream.avail_in = static_cast<uInt>(text.size());
    stream.next_out = reinterpret_cast<Bytef*>(packed.data());
    stream.avail_out = static_cast<uInt>(packed.size());
    deflate(&stream, Z_FINISH);
    packed.resize(stream.total_out);
    deflateEnd(&stream);
    return packed;
}

/// In two parts, as tools do it that compress large files on several processors, and with the line end of a script.
static void Compress(Response& response) {
    // A body of 5 bytes is split into 2 and 3, each a complete gzip member. A client has to read
    // on after the first member and cope with the line end after the last.
    const size_t half = response.body.size() / 2;
    response.body = Compressed(response.body.substr(0, half)) + Compressed(response.body.substr(half)) + "\n";
}

static void Encode(Response& response, const std::string& encoding) {
    // Any other encoding is only claimed in the header, while the body stays as it was.
    if (encoding.ends_with("gzip")) Compress(response);
    response.headers.emplace_back("Content-Encoding", encoding);
}

Response Control::Disturb(const Request& request, const std::function<Response()>& carryOut) {
    auto failure = failures.begin();
    while (failure != failures.end() && (fnmatch(failure->method.c_str(), request.method.c_str(), 0) != 0 ||
                                         fnmatch(failure->path.c_str(), request.path.c_str(), 0) != 0)) {
        ++failure;
    }
    if (failure == failures.end()) return carryOut();

    // A copy, because the next line may erase the failure it comes from.
    Json effect = failure->effect;
    // With "times" 2, the first match leaves 1, the second leaves 0 and removes the entry, and a
    // third request no longer meets it.
    if (failure->times > 0 && --failure->times == 0) failures.erase(failure);

    // A status or silence comes in place of the real answer: the request has then had no effect.
    if (effect.value("silent", false)) return {.status = 0, .silent = true};
    Response response = effect.contains("status") || effect.contains("body")
                            ? Response{.status = effect.value("status", 200), .body = effect.value("body", "")}
                            : carryOut();
    // Encoding comes before the cuts are set, so "cutAfter" and "stallAfter" count bytes of the
    // compressed body.
    if (effect.contains("encoding")) Encode(response, effect["encoding"]);
    response.delay = Seconds(effect, "delay");
    if (effect.value("held", false)) response.isHeld = isHolding;
    if (effect.contains("cutAfter")) response.cutAfter = effect["cutAfter"].get<size_t>();
    if (effect.contains("stallAfter")) response.stallAfter = effect["stallAfter"].get<size_t>();
    response.cutsHead = effect.value("cutsHead", false);
    return response;
}

static std::string Now() {
    auto time = std::chrono::system_clock::now().time_since_epoch();
    time_t seconds = std::chrono::duration_cast<std::chrono::seconds>(time).count();
    char text[40];
    size_t length = strftime(text, sizeof text, "%Y-%m-%dT%H:%M:%S.", gmtime(&seconds));
    // The remainder gives the milliseconds within the second: 12345 since the epoch ends in
    // "345Z".
    snprintf(text + length, sizeof text - length, "%03dZ",
             static_cast<int>(time / std::chrono::milliseconds(1) % 1000));
    return text;
}

/// Bodies of forms are left out, since a password may stand anywhere in them.
static std::string WithoutSecrets(const Request& request) {
    if (request.path.starts_with("/test/")) return request.body;
    // Without exceptions, a body that isn't JSON comes back as discarded, and nothing of it is
    // logged.
    Json body = Json::parse(request.body, nullptr, false);
    if (body.is_discarded()) return "";
    if (!body.is_object()) return request.body;
    bool isSecret = false;
    for (const char* name :
         {"password", "password_confirmation", "reset_password_token", "token", "code", "authorization_code"}) {
        if (!body.contains(name)) continue;
        body[name] = "***";
        isSecret = true;
    }
    // A body without such members is logged exactly as it came, not written anew.
    return isSecret ? body.dump() : request.body;
}

void Control::Log(const Request& request, const Response& response, const std::string& learner) {
    // Header names are compared without regard to case, so "api-token" is masked too.
    static const std::set<std::string, IgnoringCase> secrets = {"API-Token", "Authorization", "x-api-key"};
    Json headers = Json::object();
    for (const auto& [name, value] : request.headers) headers[name] = secrets.contains(name) ? "***" : value;
    requests.push_back({{"time", Now()},
                        {"method", request.method},
                        {"path", request.path},
                        {"query", request.query},
                        {"headers", headers},
                        {"body", WithoutSecrets(request)},
                        {"status", response.status},
                        {"learner", learner}});
}

}
