/*
 * Keeps the demo server running as a child process on a folder of its own and speaks to it over
 * HTTP with curl. The constructor fills the folder and reserves a port, and Start launches the
 * program and waits until it names its port. After that, control orders travel through Send to
 * paths below "/control/", while passwords and codes are read straight from the files in the state
 * folder. Folder and port outlast Stop and Kill, so a later Start finds both again. The servers
 * are also kept in a shared list, through which LetAllCatchUp reaches those that run.
 */
#include "DemoServer.h"

#include <curl/curl.h>
#include <fcntl.h>
#include <gtest/gtest.h>
#include <netinet/in.h>
#include <sys/prctl.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <csignal>
#include <fstream>
#include <memory>
#include <stdexcept>
#include <thread>

namespace merivo {

namespace fs = std::filesystem;

fs::path DemoServer::DemoProduct() { return MERIVO_DEMO_PRODUCT; }

static fs::path TemporaryFolder() {
    std::string name = fs::temp_directory_path() / "merivo-server-XXXXXX";
    // mkdtemp writes the final name over the X's in place, so the same string is the result.
    if (!mkdtemp(name.data())) throw std::system_error(errno, std::generic_category(), name);
    return name;
}

/// A port of the test's own until the socket is closed: nobody else gets it while the server is away.
static int TakePort(int socket) {
    // Port 0 lets the system choose a free one; getsockname then tells which.
    sockaddr_in address{AF_INET, 0, {htonl(INADDR_LOOPBACK)}, {}};
    socklen_t size = sizeof address;
    auto* place = reinterpret_cast<sockaddr*>(&address);
    if (bind(socket, place, size) != 0 || getsockname(socket, place, &size) != 0)
        throw std::system_error(errno, std::generic_category(), "port");
    const int isShared = 1; // from now on: whoever else asks must find it taken
    // On Linux a second socket can bind the same port if both have this option and neither listens
    // yet. This one never listens, so a server that sets the option too can take the port.
    setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &isShared, sizeof isShared);
    return ntohs(address.sin_port);
}

DemoServer::DemoServer(const fs::path& product)
    : folder(TemporaryFolder()), place(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0)), port(TakePort(place)) {
    // Links spare the copies of big files; Write puts a file in the place of its link.
    for (const fs::directory_entry& file : fs::recursive_directory_iterator(fs::absolute(product))) {
        // "content/Texts.xml" becomes "product/content/Texts.xml" in the folder. The paths are
        // absolute because a relative link would be resolved from the folder it lies in.
        fs::path copy = folder / "product" / file.path().lexically_relative(fs::absolute(product));
        fs::create_directories(copy.parent_path());
        if (!file.is_directory()) fs::create_symlink(file.path(), copy);
    }
    fs::create_directory(folder / "state");
    Start();
    // Only after Start, which may throw: the list must not keep a pointer to an object that was
    // never finished.
    all.push_back(this);
}

DemoServer::~DemoServer() {
    std::erase(all, this);
    // Zero after Stop or Kill, when there is nothing left to end. The port and the folder are
    // given up only once the process is gone, as it uses both.
    if (process) End(SIGTERM);
    close(place);
    fs::remove_all(folder);
}

void DemoServer::Write(const std::string& file, const std::string& text) {
    fs::path path = folder / "product" / file;
    fs::create_directories(path.parent_path());
    // Without this the stream would follow the link and overwrite the original product.
    fs::remove(path);
    std::ofstream(path, std::ios::binary) << text;
}

void DemoServer::Remove(const std::string& file) { fs::remove_all(folder / "product" / file); }

void DemoServer::Start() {
    const std::vector<std::string> words = {MERIVO_SERVER,      "--port",  std::to_string(port), "--content",
                                            folder / "product", "--state", folder / "state",     "--control"};
    // These point into the words, which therefore have to live until execv. The list ends with a
    // null pointer, as execv demands.
    std::vector<char*> arguments;
    for (const std::string& word : words) arguments.push_back(const_cast<char*>(word.c_str()));
    arguments.push_back(nullptr);

    int output[2];
    // Both ends close by themselves in the new program; only the copy that dup2 makes as its
    // standard output stays open.
    if (pipe2(output, O_CLOEXEC) != 0) throw std::system_error(errno, std::generic_category(), "pipe");
    process = fork();
    if (process == 0) {
        // If the test dies without running the destructor, the server goes with it.
        prctl(PR_SET_PDEATHSIG, SIGKILL);
        dup2(output[1], STDOUT_FILENO);
        execv(arguments[0], arguments.data());
        // Reached only if execv fails. _exit skips the exit handlers and buffers that the child
        // has inherited from the test.
        _exit(127);
    }
    // As long as this end were open here, the loop below would wait forever for a server that died
    // without a word.
    close(output[1]);
    std::string line;
    // Blocks until the server has printed its first line, the port, so nobody sends a request too
    // early. Reading stops at the line's end or when the output closes.
    for (char character; read(output[0], &character, 1) == 1 && character != '\n';) line += character;
    close(output[0]);
    if (line.empty()) throw std::runtime_error("The demo server did not start");

    address = "http://127.0.0.1:" + line;
}

// Read anew at each call, so it shows what the file holds at that moment.
DemoServer::Json DemoServer::Settings() const { return Json::parse(std::ifstream(folder / "state/settings.json")); }

std::string DemoServer::Password(const std::string& username) const { return Settings()["passwords"][username]; }

std::string DemoServer::Code(const std::string& receiver) const {
    std::ifstream messages(folder / "state/messages.txt");
    std::string newest;
    // The file holds pairs of receiver and code, and the last match wins. Without one the result
    // is empty, which lets a test poll until the code arrives.
    for (std::string to, code; messages >> to >> code;) {
        if (to == receiver) newest = code;
    }
    return newest;
}

void DemoServer::End(int signal) {
    kill(process, signal);
    int status = 0;
    // Collects the ended process, so that it's really gone before the port or the folder is used
    // again.
    waitpid(process, &status, 0);
    process = 0;
    // After SIGKILL no orderly end can be expected; otherwise the server has to exit by itself
    // with 0. A failed check is reported without throwing, as the destructor comes through here
    // too.
    bool isExpected = signal == SIGKILL || (WIFEXITED(status) && WEXITSTATUS(status) == 0);
    EXPECT_TRUE(isExpected) << "The demo server ended with status " << status;
}

void DemoServer::Stop() {
    isMissed = true;
    End(SIGTERM);
}

void DemoServer::Kill() {
    isMissed = true;
    End(SIGKILL);
}

void DemoServer::LetAllCatchUp() {
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
    // It deals with one request after another.
    for (auto* server : all)
        if (server->process) server->Send("GET", "/control/");
}

// A request that got no answer has the status 0 and so throws as well.
static DemoServer::Answer Expect(int status, DemoServer::Answer answer) {
    if (answer.status != status) throw std::runtime_error("The demo server answered " + std::to_string(answer.status));
    return answer;
}

std::string DemoServer::SignIn(const std::string& username) const {
    Json body = {{"grant_type", "password"},
                 {"company_name_key", "Acme"},
                 {"username", username},
                 {"password", Password(username)}};
    return Expect(200, Send("POST", "/api/v1/oauth/token", body.dump(), {"API-Token: " + ApiToken()}))
        .Content()["access_token"];
}

void DemoServer::Fail(const Failure& failure) {
    Json order = {{"method", failure.method},
                  {"path", failure.path},
                  {"times", failure.times},
                  {"silent", failure.silent},
                  {"delay", failure.delay}};
    // Optional parts are sent only if they are set, since absent and zero differ: a cutAfter of 0
    // is an order of its own.
    if (failure.status) order["status"] = *failure.status;
    if (failure.body) order["body"] = *failure.body;
    if (failure.cutAfter) order["cutAfter"] = *failure.cutAfter;
    if (failure.stallAfter) order["stallAfter"] = *failure.stallAfter;
    if (failure.cutsHead) order["cutsHead"] = true;
    if (!failure.encoding.empty()) order["encoding"] = failure.encoding;
    if (failure.held) order["held"] = true;
    Expect(200, Send("POST", "/control/failures", order.dump()));
}

void DemoServer::Heal() { Expect(200, Send("DELETE", "/control/failures")); }

void DemoServer::Release() { Expect(200, Send("DELETE", "/control/held")); }

std::vector<DemoServer::Json> DemoServer::Requests() const {
    return Expect(200, Send("GET", "/control/requests")).Content();
}

void DemoServer::ForgetRequests() { Expect(200, Send("DELETE", "/control/requests")); }

// curl passes the element size, which is 1, and then the count. Returning any other number than
// was received would abort the transfer.
static size_t Append(char* data, size_t, size_t size, void* text) {
    static_cast<std::string*>(text)->append(data, size);
    return size;
}

// Called for each line of the head. The status line "HTTP/1.1 200 OK" has no colon and is passed
// over; "Location: /a\r\n" is stored as "location" with "/a". If a name comes twice, the later
// value stays.
static size_t AddHeader(char* data, size_t, size_t size, void* headers) {
    std::string line(data, size);
    size_t colon = line.find(':');
    if (colon != std::string::npos) {
        std::string name = line.substr(0, colon);
        std::transform(name.begin(), name.end(), name.begin(), ::tolower);
        size_t start = line.find_first_not_of(' ', colon + 1);
        (*static_cast<std::map<std::string, std::string>*>(headers))[name] =
            line.substr(start, line.find_last_not_of("\r\n") + 1 - start);
    }
    return size;
}

DemoServer::Answer DemoServer::Send(const std::string& method, const std::string& path, const std::string& body,
                                    const std::vector<std::string>& headers, double patience) const {
    Answer answer;
    std::unique_ptr<CURL, decltype(&curl_easy_cleanup)> transfer(curl_easy_init(), curl_easy_cleanup);
    std::unique_ptr<curl_slist, decltype(&curl_slist_free_all)> lines(nullptr, curl_slist_free_all);
    // Appending returns the head of the list. Releasing it first keeps reset from freeing the very
    // list that was just extended.
    for (const std::string& header : headers) lines.reset(curl_slist_append(lines.release(), header.c_str()));

    CURL* curl = transfer.get();
    curl_easy_setopt(curl, CURLOPT_URL, (address + path).c_str());
    // Otherwise curl would resolve "../" itself, and the server would never see the path as the
    // test wrote it.
    curl_easy_setopt(curl, CURLOPT_PATH_AS_IS, 1L);
    curl_easy_setopt(curl, CURLOPT_HTTPHEADER, lines.get());
    curl_easy_setopt(curl, CURLOPT_TIMEOUT_MS, static_cast<long>(patience * 1000));
    // Timeouts work without signals then, which matters in a process with several threads.
    curl_easy_setopt(curl, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(curl, CURLOPT_WRITEFUNCTION, Append);
    curl_easy_setopt(curl, CURLOPT_WRITEDATA, &answer.body);
    curl_easy_setopt(curl, CURLOPT_HEADERFUNCTION, AddHeader);
    curl_easy_setopt(curl, CURLOPT_HEADERDATA, &answer.headers);
    if (!body.empty()) {
        // The size is given apart, so a body may contain zero bytes. curl doesn't copy the data;
        // it has to stay alive until the transfer is over, as the parameter does.
        curl_easy_setopt(curl, CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(body.size()));
        curl_easy_setopt(curl, CURLOPT_POSTFIELDS, body.data());
    }
    // CUSTOMREQUEST changes only the word that is sent. Without this, curl would wait for a body
    // that an answer to HEAD doesn't have.
    if (method == "HEAD") curl_easy_setopt(curl, CURLOPT_NOBODY, 1L);
    curl_easy_setopt(curl, CURLOPT_CUSTOMREQUEST, method.c_str());

    // After a timeout or a broken connection the status stays 0, even if a part of the body or the
    // headers has already been stored.
    if (curl_easy_perform(curl) == CURLE_OK) {
        long status = 0;
        curl_easy_getinfo(curl, CURLINFO_RESPONSE_CODE, &status);
        answer.status = static_cast<int>(status);
    }
    return answer;
}

}
