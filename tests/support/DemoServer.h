#pragma once

#include <sys/types.h>

#include <filesystem>
#include <map>
#include <nlohmann/json.hpp>
#include <optional>
#include <string>
#include <vector>

namespace merivo {

/// The demo server in a process of its own, on a free port, with state of its own and a copy of the demo product that a
/// test may change. It ends with the test.
///
/// Below `/test/` it has answers for HTTP clients: `text`, `echo`, `fail`, `gateway`, `slow`, `drip`, `huge`,
/// `pixel.png`, `big` and `redirect?to=ADDRESS&status=302`.
class DemoServer {
public:
    using Json = nlohmann::ordered_json;

    /// What happens to the requests that it fits. "*" in method and path stands for anything; the path has no query.
    struct Failure {
        std::string method = "*";
        std::string path = "*";
        int times = -1; // negative: until Heal

        // In place of the real answer; the request is not carried out.
        std::optional<int> status = {};
        std::optional<std::string> body = {};
        bool silent = false; // no answer at all, the connection stays open

        // The request is carried out, but its answer comes in another form, late, or only in part.
        std::string encoding = {};             // ending in "gzip", it is compressed; others are only named
        double delay = 0;                      // seconds
        bool held = false;                     // until Release, however slow the machine is
        std::optional<size_t> cutAfter = {};   // bytes of the body; with 0 not even the status arrives
        std::optional<size_t> stallAfter = {}; // the same, but the connection stays open
        bool cutsHead = false;                 // the connection ends behind the status line
    };

    struct Answer {
        int status = 0; // 0: none came, or only a part
        std::string body = {};
        std::map<std::string, std::string> headers = {}; // names in lower case

        Json Content() const { return Json::parse(body); }
    };

    explicit DemoServer(const std::filesystem::path& product = DemoProduct());
    ~DemoServer();
    DemoServer(const DemoServer&) = delete;
    DemoServer& operator=(const DemoServer&) = delete;

    static std::filesystem::path DemoProduct();

    /// `http://127.0.0.1:PORT`, the API host.
    const std::string& Address() const { return address; }
    std::string ContentRoot() const { return address + "/content"; }
    /// For `Resources::AddFolder`: with it the app talks to this server.
    std::string ConfigFolder() const { return folder / "state"; }
    std::string ApiToken() const { return Setting("apiToken"); }
    std::string EventKey() const { return Setting("eventKey"); }

    /// Learners of the demo product: kari, olah and grace.
    std::string Password(const std::string& username) const;
    /// The newest code that was sent to a mail address, a phone number ("+4740000001") or a login.
    std::string Code(const std::string& receiver) const;
    /// An access token.
    std::string SignIn(const std::string& username) const;

    /// Changes the product while the server runs: `Write("content/Texts.xml", …)`.
    void Write(const std::string& file, const std::string& text);
    void Remove(const std::string& file);

    void Fail(const Failure& failure);
    void Heal();
    void Release();

    /// What came since the start or the last ForgetRequests, oldest first: time, method, path, query, headers, body,
    /// status, learner. Tokens and passwords are "***".
    std::vector<Json> Requests() const;
    void ForgetRequests();

    Answer Send(const std::string& method, const std::string& path, const std::string& body = "",
                const std::vector<std::string>& headers = {}, double patience = 60) const;

    /// Stop ends it in order, Kill at once. Start brings it back with the same state and port.
    void Start();
    void Stop();
    void Kill();
    /// Returns once all that run have dealt with what had reached them before, some milliseconds later at least.
    static void LetAllCatchUp();
    /// The test has ended one, so the app may complain of that at any later moment. Each test begins without.
    static inline bool isMissed = false;

private:
    Json Settings() const;
    std::string Setting(const char* name) const { return Settings()[name]; }
    void End(int signal);

    static inline std::vector<DemoServer*> all;
    std::filesystem::path folder;
    std::string address;
    int place = -1, port = 0;
    pid_t process = 0;
};

}
