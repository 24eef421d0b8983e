/*
 * Holds the settings and the outcome of a request, while the transfer itself runs elsewhere.
 * Setters pass through `Change`, which refuses them once the request has started; `End` then
 * records the result.
 */
#include "engine/http/HttpRequest.h"

#include "engine/core/Exceptions.h"

namespace merivo {

void HttpRequest::Describe(TypeBuilder<HttpRequest>& type) { type.Refers(&HttpRequest::completed); }

// `Start` calls this too, so a second start throws as well.
HttpRequest::Settings& HttpRequest::Change() {
    if (!IsModifiable()) throw InvalidOperationException("Request already sent");
    return settings;
}

void HttpRequest::SetHeader(const std::string& name, std::string value) {
    // Values come from launch addresses and documents too. A line break would end the header and begin another one.
    std::erase_if(value, [](unsigned char character) { return character < ' ' || character == 0x7f; });
    // A value of "a\r\nb: c" arrives here as "ab: c". The same name again replaces the earlier
    // value.
    Change().headers[name] = std::move(value);
}

void HttpRequest::SetUpload(std::string bytes, std::string contentType) {
    Change().upload = std::move(bytes);
    settings.uploadType = std::move(contentType);
}

void HttpRequest::SetTimeout(double seconds) { Change().timeout = seconds; }
void HttpRequest::SetExpectedSize(int64_t size) { Change().expectedSize = size; }
void HttpRequest::SetRedirectLimit(int count) { Change().redirectLimit = count; }
void HttpRequest::SetFile(std::string path) { Change().file = std::move(path); }

float HttpRequest::Progress() const {
    // `expected` is 0 until the first bytes of a body come, and can be too small: 300 of 200 bytes
    // still gives 1.
    if (IsDone()) return 1;
    return expected > 0 ? static_cast<float>(std::min(received / expected, 1.0)) : 0;
}

std::string HttpRequest::Lower(std::string_view name) {
    std::string lower(name);
    // `tolower` is undefined for negative values, which a plain `char` can have.
    for (char& letter : lower) letter = static_cast<char>(std::tolower(static_cast<unsigned char>(letter)));
    return lower;
}

std::string HttpRequest::Header(std::string_view name) const {
    auto found = headers.find(Lower(name));
    return found == headers.end() ? std::string() : found->second;
}

// Raises nothing itself: `HttpClient::Step` finds the request done and invokes `completed`.
void HttpRequest::End(int endStatus, std::string endError) {
    stage = Stage::Done;
    status = endStatus;
    error = std::move(endError);
}

}
