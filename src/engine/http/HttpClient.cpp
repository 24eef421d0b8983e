#include <curl/curl.h>
#include <fcntl.h>
#include <strings.h>
#include <sys/file.h>
#include <zlib.h>

#include <cstring>
#include <deque>

#include "engine/core/Exceptions.h"
#include "engine/core/PerRun.h"
#include "engine/files/Files.h"
#include "engine/http/HttpRequest.h"
#include "engine/log/Console.h"
#include "engine/time/Clock.h"

namespace merivo {

namespace {

/// Each kind of request has a line of its own at each host, so that what the learner waits for never stands behind
/// downloads.
enum Line { Questions, Downloads, Background };
/// More wait for their turn, and their time-outs with them.
constexpr size_t TransfersPerLine[] = {8, 8, 6};
/// How long a download may bring nothing. Where one has just been given up, learners wait less for the next: a scene
/// asks for many, one after the other.
constexpr double Patience = 15, PatienceAfterSilence = 3, SilenceLasts = 60;
/// In bytes a second. A server that only drips is as good as a silent one.
constexpr double LeastSpeed = 200;
/// An announced size can be wrong. What is more than twice as large, and by this much, never ends.
constexpr double MostSurplus = 1 << 20;
/// What goes into a file may be larger.
constexpr size_t LargestBody = 256 << 20, LargestHead = 1 << 20;

struct CurlDeleter {
    void operator()(CURL* transfer) const { curl_easy_cleanup(transfer); }
    void operator()(CURLU* url) const { curl_url_cleanup(url); }
    void operator()(curl_slist* list) const { curl_slist_free_all(list); }
    void operator()(char* text) const { curl_free(text); }
    void operator()(std::FILE* file) const { std::fclose(file); }
};

struct InflateDeleter {
    void operator()(z_stream* stream) const {
        inflateEnd(stream);
        delete stream;
    }
};

/// Manifests write addresses as people do, with blanks and letters of all languages. What is escaped already stays.
std::string Escaped(std::string_view url) {
    std::string escaped;
    for (unsigned char character : url) {
        if (character > ' ' && character < 0x7f && !std::strchr("\"<>\\^`{|}", character)) {
            escaped += static_cast<char>(character);
        } else {
            char code[4];
            std::snprintf(code, sizeof code, "%%%02X", character);
            escaped += code;
        }
    }
    return escaped;
}

PerRun<std::map<std::string, double>> silences; ///< when a download was given up, by hosts that have said nothing since

/// Scheme, host and port; empty for an address that can't be read.
std::string HostOf(const std::string& url) {
    std::unique_ptr<CURLU, CurlDeleter> parts(curl_url());
    curl_url_set(parts.get(), CURLUPART_URL, url.c_str(), CURLU_NON_SUPPORT_SCHEME | CURLU_GUESS_SCHEME);
    std::string host;
    for (CURLUPart part : {CURLUPART_SCHEME, CURLUPART_HOST, CURLUPART_PORT}) {
        char* text = nullptr;
        if (curl_url_get(parts.get(), part, &text, CURLU_DEFAULT_PORT) != CURLUE_OK) return {};
        host += std::unique_ptr<char, CurlDeleter>(text).get() + std::string(" ");
    }
    return host;
}

}

/// A request on its way. Redirects are followed here, since curl would send the app's own credentials on to any host.
class Transfer {
public:
    Transfer(CURLM* multi, Ref<HttpRequest> started)
        : multi(multi),
          request(std::move(started)),
          method(request->method),
          url(Escaped(request->url)),
          firstHost(HostOf(url)) {}
    ~Transfer();

    void Begin();
    bool HasBegun() const { return curl != nullptr; }
    /// The answer came, or nothing more will.
    void End(CURLcode code);
    const Ref<HttpRequest>& Request() const { return request; }
    const std::string& Host() const { return firstHost; }
    merivo::Line Line() const {
        if (request->isInBackground) return Background;
        return request->settings.timeout > 0 ? Questions : Downloads;
    }
    /// Ends a question that has been waited for long enough, and a download that has stalled.
    void EndWhenLate(double now);

private:
    void ReadLocalFile();
    void SetHeaders(bool hasUpload);
    bool AddHeader(std::string_view line);
    bool AddBody(std::string_view data);
    void Follow(const std::string& next);
    /// Whatever else the server names beside or in place of it: some say "utf-8" or "aws-chunked", which curl refuses.
    bool IsPacked() const;
    bool Unpack(std::string_view data);
    int Status() const;
    std::string WhyFailed(CURLcode code) const;

    bool OpenFile();
    bool IsCut() const;
    void FinishFile();
    bool FailToWrite() { return Stop("Can't write " + request->settings.file + ": " + std::strerror(errno)); }
    bool Stop(std::string reason);

    CURLM* multi;
    Ref<HttpRequest> request;
    std::string method, url, firstHost;
    std::unique_ptr<CURL, CurlDeleter> curl;
    std::unique_ptr<curl_slist, CurlDeleter> headers;
    std::unique_ptr<std::FILE, CurlDeleter> file;
    std::unique_ptr<z_stream, InflateDeleter> unpacking; ///< the answer is compressed
    bool isUnpacked = false;                             ///< to its end
    std::string partFile, statusLine, stopReason;
    char detail[CURL_ERROR_SIZE] = "";
    size_t headSize = 0;
    bool hasAnswered = false, isHeadComplete = false;
    double moved = 0, movedBefore = 0; ///< in bytes, both ways; before: when `silence` began
    double silence = 0, patience = Patience;
    int redirects = 0;
    bool isAtOtherHost = false;
    double lastLook = 0, secondsSpent = 0;
};

Transfer::~Transfer() {
    curl_multi_remove_handle(multi, curl.get());
    if (file) std::remove(partFile.c_str());
}

void Transfer::Begin() {
    if (request->url.starts_with("file:")) return ReadLocalFile();
    auto known = silences->find(firstHost);
    bool isSilent = known != silences->end() && Clock::RealTime() - known->second < SilenceLasts;
    patience = isSilent && !request->isInBackground ? PatienceAfterSilence : Patience;

    curl_multi_remove_handle(multi, curl.get());
    curl.reset(curl_easy_init());
    auto set = [this](CURLoption option, auto value) { curl_easy_setopt(curl.get(), option, value); };
    set(CURLOPT_PRIVATE, this);
    set(CURLOPT_URL, url.c_str());
    set(CURLOPT_PROTOCOLS_STR, "http,https");
    // The proxy that leads to the web doesn't know what runs on this machine.
    const std::string host = HostOf(url);
    for (auto here : {" 127.", " localhost ", " [::1] "})
        if (host.find(here) != host.npos) set(CURLOPT_PROXY, "");
    set(CURLOPT_NOSIGNAL, 1L);
    set(CURLOPT_TCP_KEEPALIVE, 1L);
    set(CURLOPT_BUFFERSIZE, 128L << 10);
    set(CURLOPT_CONNECTTIMEOUT, 30L);
    // Looking up a host's name can take 20 s, and nobody can end that: whoever gives up or leaves goes on without.
    set(CURLOPT_QUICK_EXIT, 1L);
    lastLook = Clock::RealTime();
    hasAnswered = false;
    unpacking = nullptr;
    isUnpacked = false;
    auto& settings = request->settings;
    set(CURLOPT_ERRORBUFFER, detail);
    set(CURLOPT_HEADERDATA, this);
    set(
        CURLOPT_HEADERFUNCTION, +[](char* data, size_t, size_t size, void* self) {
            return static_cast<Transfer*>(self)->AddHeader({data, size}) ? size : 0;
        });
    set(CURLOPT_WRITEDATA, this);
    set(
        CURLOPT_WRITEFUNCTION, +[](char* data, size_t, size_t size, void* self) {
            auto* transfer = static_cast<Transfer*>(self);
            const bool isGood = transfer->IsPacked() ? transfer->Unpack({data, size}) : transfer->AddBody({data, size});
            return isGood ? size : 0;
        });

    bool isRead = method == "GET" || method == "HEAD";
    bool hasUpload = !settings.upload.empty() && method == request->method;
    if (hasUpload || !isRead) {
        set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(hasUpload ? settings.upload.size() : 0));
        set(CURLOPT_POSTFIELDS, hasUpload ? settings.upload.data() : "");
    }
    if (method == "HEAD") set(CURLOPT_NOBODY, 1L);
    else set(CURLOPT_CUSTOMREQUEST, method.c_str());
    // curl repeats what it sent over a kept connection that ends without an answer; the server may have acted on it
    // already.
    if (!isRead) set(CURLOPT_FRESH_CONNECT, 1L);
    SetHeaders(hasUpload);
    curl_multi_add_handle(multi, curl.get());
}

void Transfer::ReadLocalFile() {
    std::string path = request->url.substr(std::min(request->url.size(), std::string_view("file://").size()));
    if (!Files::IsInside(Files::DataFolder(), path) && !Files::IsInside(Files::PackagedFolder(), path))
        return request->End(-1, "The file is none of the app's own");
    auto content = Files::Read(path);
    if (!content) return request->End(404, "The file is missing");
    if (request->settings.file.empty()) request->body = std::move(*content);
    else if (!Files::Write(request->settings.file, *content)) return request->End(-1, "Can't write the file");
    request->End(200, "");
}

void Transfer::SetHeaders(bool hasUpload) {
    headers.reset();
    auto add = [this](const std::string& line) { headers.reset(curl_slist_append(headers.release(), line.c_str())); };
    bool hasType = false, hasAccept = false;
    for (auto& [name, value] : request->settings.headers) {
        bool isType = strcasecmp(name.c_str(), "Content-Type") == 0;
        bool isAccept = strcasecmp(name.c_str(), "Accept") == 0;
        if (isAtOtherHost && !isType && !isAccept) continue;
        add(value.empty() ? name + ";" : name + ": " + value);
        hasType |= isType;
        hasAccept |= isAccept;
    }
    // Without a word on them curl adds values of its own, and waits a second before it sends a large body.
    if (!hasAccept) add("Accept:");
    if (!hasType) add(hasUpload ? "Content-Type: " + request->settings.uploadType : "Content-Type:");
    add("Expect:");
    add("Accept-Encoding: gzip"); // a server that isn't told may compress as it likes
    curl_easy_setopt(curl.get(), CURLOPT_HTTPHEADER, headers.get());
}

bool Transfer::Stop(std::string reason) {
    stopReason = std::move(reason);
    return false;
}

void Transfer::EndWhenLate(double now) {
    if (!curl || request->IsDone()) return;
    // The server can't help it when the app itself stood still.
    double seconds = std::min(now - std::exchange(lastLook, now), 1.0);
    if (double timeout = request->settings.timeout; timeout > 0) {
        secondsSpent += seconds;
        if (secondsSpent > timeout) request->End(-1, "Request timeout");
        return;
    }
    curl_off_t sent = 0;
    curl_easy_getinfo(curl.get(), CURLINFO_SIZE_UPLOAD_T, &sent);
    silence += seconds;
    if (double all = moved + static_cast<double>(sent); all - movedBefore >= LeastSpeed * patience) {
        movedBefore = all;
        silence = 0;
    }
    if (silence <= patience) return;
    if (patience == Patience) (*silences)[firstHost] = now;
    request->End(-1, "Request timeout: next to nothing has come for a while");
}

bool Transfer::IsPacked() const {
    auto encoding = request->headers.find("content-encoding");
    if (encoding == request->headers.end()) return false;
    const std::string name = HttpRequest::Lower(encoding->second);
    return name.find("gzip") != name.npos || name.find("deflate") != name.npos;
}

bool Transfer::Unpack(std::string_view data) {
    if (!unpacking) {
        constexpr int whicheverItIs = 32;
        unpacking.reset(new z_stream{});
        inflateInit2(unpacking.get(), MAX_WBITS + whicheverItIs);
    }
    unpacking->next_in = reinterpret_cast<Bytef*>(const_cast<char*>(data.data()));
    unpacking->avail_in = static_cast<uInt>(data.size());
    char part[64 << 10];
    do {
        if (isUnpacked && unpacking->avail_in > 0) {
            constexpr Bytef nextPart = 0x1f;
            if (*unpacking->next_in != nextPart) return true; // such as the line end that scripts leave behind theirs
            inflateReset(unpacking.get());
        }
        unpacking->next_out = reinterpret_cast<Bytef*>(part);
        unpacking->avail_out = sizeof part;
        const int result = inflate(unpacking.get(), Z_NO_FLUSH);
        isUnpacked = result == Z_STREAM_END;
        if (!isUnpacked && result != Z_OK && result != Z_BUF_ERROR) return Stop("The compressed answer is damaged");
        if (!AddBody({part, sizeof part - unpacking->avail_out})) return false;
    } while (unpacking->avail_out == 0 || unpacking->avail_in > 0);
    return true;
}

bool Transfer::AddHeader(std::string_view line) {
    if (!std::exchange(hasAnswered, true)) silence = 0; // it may have had to think
    moved += static_cast<double>(line.size());
    headSize += line.size();
    if (headSize > LargestHead) return Stop("The headers of the answer are too large");
    line = line.substr(0, line.find_last_not_of("\r\n ") + 1);
    isHeadComplete |= line.empty();
    if (line.starts_with("HTTP/")) { // also after an interim answer
        isHeadComplete = false;
        statusLine = line;
        request->headers.clear();
    } else if (size_t colon = line.find(':'); colon != line.npos) {
        std::string_view value = line.substr(std::min(line.find_first_not_of(' ', colon + 1), line.size()));
        auto& known = request->headers[HttpRequest::Lower(line.substr(0, colon))];
        if (!known.empty()) known += ", ";
        known += value;
    }
    return true;
}

bool Transfer::AddBody(std::string_view data) {
    moved += static_cast<double>(data.size());
    if (request->received == 0) {
        curl_off_t size = 0;
        curl_easy_getinfo(curl.get(), CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &size);
        if (unpacking) size = 0; // that of the compressed answer
        request->expected = static_cast<double>(size > 0 ? size : request->settings.expectedSize);
    }
    request->received += static_cast<double>(data.size());
    auto announced = static_cast<double>(request->settings.expectedSize);
    if (announced > 0 && request->received > 2 * announced + MostSurplus)
        return Stop("The answer is far larger than announced");

    // The page of an error doesn't go into the file: it tells why there is none.
    if (request->settings.file.empty() || Status() >= 300) {
        if (request->body.size() + data.size() > LargestBody) return Stop("The answer is too large");
        request->body += data;
        return true;
    }
    if (!file && !OpenFile()) return false;
    if (std::fwrite(data.data(), 1, data.size(), file.get()) != data.size()) return FailToWrite();
    // So that little is left to do when the end of the file waits for the disk.
    sync_file_range(fileno(file.get()), 0, 0, SYNC_FILE_RANGE_WRITE);
    return true;
}

bool Transfer::OpenFile() {
    Files::MakeFolderFor(request->settings.file);
    // The lock tells a part that another transfer writes from one that a killed run left.
    for (int number = 1;; number++) {
        partFile = request->settings.file + ".part" + std::to_string(number);
        int part = open(partFile.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC, 0600);
        if (part < 0) return FailToWrite();
        file.reset(fdopen(part, "w"));
        if (flock(part, LOCK_EX | LOCK_NB) == 0) return ftruncate(part, 0) == 0 || FailToWrite();
        if (errno != EWOULDBLOCK) return FailToWrite(); // such as a disk that knows no locks
    }
}

/// An answer whose end is the end of the connection doesn't tell by itself whether it is whole.
bool Transfer::IsCut() const {
    if (unpacking) return !isUnpacked;
    curl_off_t size = 0;
    curl_easy_getinfo(curl.get(), CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &size);
    return size < 0 && statusLine.starts_with("HTTP/1") && !request->headers.contains("transfer-encoding") &&
           request->received < static_cast<double>(request->settings.expectedSize);
}

void Transfer::FinishFile() {
    if (!file && !OpenFile()) return; // a good answer can be empty
    if (std::fflush(file.get()) != 0) FailToWrite();
    else if (!Files::Replace(request->settings.file, partFile, Survives::Kills))
        Stop("Can't replace " + request->settings.file);
    else file.reset();
}

int Transfer::Status() const {
    long status = 0;
    curl_easy_getinfo(curl.get(), CURLINFO_RESPONSE_CODE, &status);
    return static_cast<int>(status);
}

std::string Transfer::WhyFailed(CURLcode code) const {
    if (!stopReason.empty()) return stopReason;
    if (code == CURLE_OPERATION_TIMEDOUT) return "Request timeout";
    return *detail ? detail : curl_easy_strerror(code);
}

void Transfer::End(CURLcode code) {
    int status = Status();
    if (code == CURLE_OK) silences->erase(firstHost);
    // For curl a connection that closes there ends an answer without a body.
    if (code == CURLE_OK && !isHeadComplete) Stop("The answer ends within its headers");
    else if (code == CURLE_OK) {
        char* next = nullptr;
        curl_easy_getinfo(curl.get(), CURLINFO_REDIRECT_URL, &next);
        if (next && redirects < request->settings.redirectLimit) return Follow(next);
        if (next && redirects > 0) Stop("Redirect limit exceeded");
        if (status < 300 && IsCut()) Stop("The answer ends before its end");
        if (status < 300 && stopReason.empty() && !request->settings.file.empty()) FinishFile();
    }
    if (code != CURLE_OK || !stopReason.empty()) request->End(-1, WhyFailed(code));
    else request->End(status, status >= 400 ? statusLine : "");
}

void Transfer::Follow(const std::string& next) {
    int status = Status();
    if ((status == 303 && method != "HEAD") || (status <= 302 && method == "POST")) method = "GET";
    url = Escaped(next);
    isAtOtherHost |= HostOf(url) != firstHost;
    // What was sent can hold a password, and was meant for the first host.
    if (isAtOtherHost && method == request->method && !request->settings.upload.empty())
        return request->End(-1, "The answer leads what was sent to another host");
    redirects++;
    request->body.clear();
    request->received = 0;
    Begin();
}

namespace {

struct MultiDeleter {
    void operator()(CURLM* multi) const { curl_multi_cleanup(multi); }
};

struct Client {
    std::unique_ptr<CURLM, MultiDeleter> multi{curl_multi_init()};
    std::vector<std::unique_ptr<Transfer>> transfers; ///< in the order of their start
    std::deque<Ref<HttpRequest>> ended;               ///< of which nobody has heard yet

    // Who waits for an answer often holds the request; nothing comes any more.
    ~Client() {
        for (auto& transfer : transfers) DropReferences(*transfer->Request());
        for (auto& request : ended) DropReferences(*request);
    }
    void BeginWaiting();
    void Move();
    void MoveEnded();
};
PerRun<Client> client;

void Client::BeginWaiting() {
    std::map<std::string_view, size_t> busy[std::size(TransfersPerLine)];
    for (auto& transfer : transfers)
        if (transfer->HasBegun()) busy[transfer->Line()][transfer->Host()]++;
    for (auto& transfer : transfers) {
        if (transfer->HasBegun()) continue;
        size_t& count = busy[transfer->Line()][transfer->Host()];
        if (count >= TransfersPerLine[transfer->Line()]) continue;
        count++;
        transfer->Begin();
    }
}

void Client::Move() {
    int count = 0;
    curl_multi_perform(multi.get(), &count);
    while (CURLMsg* message = curl_multi_info_read(multi.get(), &count)) {
        CURLcode code = message->data.result;
        Transfer* transfer = nullptr;
        curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &transfer);
        transfer->End(code);
    }
}

void Client::MoveEnded() {
    std::erase_if(transfers, [&](auto& transfer) {
        if (transfer->Request()->IsDone()) ended.push_back(transfer->Request());
        return transfer->Request()->IsDone();
    });
}

}

void HttpRequest::Start() {
    Change();
    stage = Stage::Started;
    client->transfers.push_back(std::make_unique<Transfer>(client->multi.get(), this));
}

void HttpRequest::Cancel() {
    if (stage == Stage::Started) End(-1, "Request aborted");
}

bool HttpClient::IsBusy() { return client.Exists() && !(client->transfers.empty() && client->ended.empty()); }

void HttpClient::Step() {
    if (!IsBusy()) return;
    client->MoveEnded(); // the cancelled ones
    client->BeginWaiting();
    client->Move();
    for (double now = Clock::RealTime(); auto& transfer : client->transfers) transfer->EndWhenLate(now);
    client->MoveEnded();
    // Many answers are pictures that have to be decoded. When several come together, some wait for the next frame.
    constexpr double secondsPerFrame = 0.006;
    const double end = Clock::RealTime() + secondsPerFrame;
    for (size_t count = client->ended.size(); count > 0; count--) {
        auto request = std::move(client->ended.front());
        client->ended.pop_front();
        Console::Guard(request, [&] { request->completed.Invoke(request); });
        request->completed.Clear();
        if (Clock::RealTime() > end) break;
    }
}

}
