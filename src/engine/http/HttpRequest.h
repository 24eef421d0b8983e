#pragma once

#include <map>
#include <string>

#include "engine/events/Event.h"
#include "engine/types/TypeBuilder.h"

namespace merivo {

/// One request to a server, and what came of it. Set it up, start it, and read it once `Completed` was raised.
///
/// It runs to its end even when nobody holds it. Addresses are http and https; `file:` reaches the app's own two
/// folders.
class HttpRequest : public Shared {
    TYPE(HttpRequest, Shared)
    static void Describe(TypeBuilder<HttpRequest>& type);

public:
    HttpRequest(std::string method, std::string url) : method(std::move(method)), url(std::move(url)) {}

    const std::string& Method() const { return method; }
    const std::string& Url() const { return url; }

    // Until it is started.
    bool IsModifiable() const { return stage == Stage::New; }
    void SetHeader(const std::string& name, std::string value);
    void SetUpload(std::string bytes, std::string contentType);
    /// In seconds from the moment when the transfer begins. A request without one is a download: it may take as long as
    /// it likes, but ends when next to nothing has come for 15 seconds, or for 3 where another one has just ended so.
    void SetTimeout(double seconds);
    /// For what nobody waits for yet: all others pass it. That can change until its turn comes.
    void SetInBackground(bool value) { isInBackground = value; }
    /// In bytes, as somebody has announced it. It may be wrong, but an answer that is far larger ends at once.
    void SetExpectedSize(int64_t size);
    /// With 0 the answer is the redirect itself.
    void SetRedirectLimit(int count);
    /// The body of a good answer replaces this file as a whole, and doesn't pass through memory.
    void SetFile(std::string path);

    void Start();
    /// Ends one that runs; that counts as a network failure.
    void Cancel();

    const std::string& Upload() const { return settings.upload; }

    bool IsDone() const { return stage == Stage::Done; }
    /// The server answered with a status of 400 or above.
    bool IsHttpError() const { return status >= 400; }
    /// There is no answer.
    bool IsNetworkError() const { return status < 0; }
    bool HasFailed() const { return IsHttpError() || IsNetworkError(); }
    /// -1 after a network failure, 0 before the end.
    int Status() const { return status; }
    /// Empty after a success. That of a time-out contains "timeout".
    const std::string& Error() const { return error; }
    /// From 0 to 1, as far as the size of the answer is known.
    float Progress() const;
    /// The name in any case; empty when there is none.
    std::string Header(std::string_view name) const;
    const std::string& Body() const { return body; }

    /// Once, in step 1 of a frame, never inside `Start` or `Cancel`.
    Event<Ref<HttpRequest>>& Completed() { return completed; }

private:
    friend class HttpClient;
    friend class Transfer;
    enum class Stage { New, Started, Done };
    struct Settings {
        std::map<std::string, std::string> headers;
        std::string upload, uploadType, file;
        double timeout = 0;
        int64_t expectedSize = 0;
        int redirectLimit = 32;
    };

    Settings& Change();
    void End(int status, std::string error);
    static std::string Lower(std::string_view name);

    std::string method, url;
    Settings settings;
    Stage stage = Stage::New;
    bool isInBackground = false;
    int status = 0;
    std::string error, body;
    std::map<std::string, std::string> headers; ///< names in lower case
    double received = 0, expected = 0;
    Event<Ref<HttpRequest>> completed;
};

/// The engine's part of it: moves all transfers on and raises the completions of those that ended.
class HttpClient {
public:
    static void Step();
    /// Whether it has something to move on.
    static bool IsBusy();
};

}
