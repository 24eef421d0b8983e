#pragma once

#include <chrono>
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

namespace demo {

struct IgnoringCase {
    bool operator()(const std::string& left, const std::string& right) const;
};

/// The decoded value of a name in `a=1&b=2`; empty when there is none.
std::string FormValue(const std::string& pairs, const std::string& name);

struct Request {
    std::string method;
    std::string path; // still percent-encoded, without the query
    std::string query;
    std::map<std::string, std::string, IgnoringCase> headers;
    std::string body = {};

    std::string Header(const std::string& name) const;
    std::string Parameter(const std::string& name) const { return FormValue(query, name); }
};

struct Response {
    int status = 200;
    std::string body = {};
    std::string type = "application/json";
    std::vector<std::pair<std::string, std::string>> headers = {};

    // How the answer travels. These play a bad network.
    std::chrono::milliseconds delay{0};
    std::shared_ptr<const bool> isHeld = {}; // it waits while that is true
    std::chrono::milliseconds pauseInTheMiddle{0};
    std::chrono::milliseconds pauseBetweenBytes{0};
    std::optional<size_t> cutAfter = {};   // bytes of the body; with 0 not even the head arrives
    std::optional<size_t> stallAfter = {}; // the same, but the connection stays open and nothing more comes
    bool cutsHead = false;                 // the connection ends within the headers
    bool silent = false;                   // the connection stays open, and nothing comes
};

/// Undoes percent-encoding. A "%" without two digits stays as it is.
std::string Decode(const std::string& text);
/// Makes any text fit into an address.
std::string Encode(const std::string& text);

/// Answers HTTP requests on a port of 127.0.0.1, one after another, in the thread that calls Run.
class Listener {
public:
    /// Port 0 takes a free one.
    explicit Listener(uint16_t port);
    ~Listener();

    uint16_t Port() const;

    /// Returns on SIGTERM and SIGINT.
    void Run(std::function<Response(const Request&)> answer);

private:
    struct Sockets;
    std::unique_ptr<Sockets> sockets;
};

}
