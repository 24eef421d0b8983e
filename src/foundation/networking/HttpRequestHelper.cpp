/*
 * Builds requests without starting them and reads escaped addresses and answers. Post goes through
 * AttachJsonData, which leaves out a body that holds nothing. TryGetUrlParams cuts an address into
 * pieces first and hands names and values to Unescaped afterwards, so an escaped "&" or "=" cannot
 * split a parameter.
 */
#include "foundation/networking/HttpRequestHelper.h"

#include <charconv>

#include "engine/core/Exceptions.h"
#include "engine/records/Scalars.h"
#include "engine/text/Utf8.h"

namespace merivo {

Ref<HttpRequest> HttpRequestHelper::Get(const std::string& url) { return New<HttpRequest>("GET", url); }

Ref<HttpRequest> HttpRequestHelper::Post(const std::string& url, std::string_view jsonData) {
    auto request = New<HttpRequest>("POST", url);
    AttachJsonData(*request, jsonData);
    return request;
}

static bool IsJsonDataEmpty(std::string_view jsonData) {
    static constexpr std::string_view blanks = " \n\r";
    // For " {}\n" first is 1 and the last character that is no blank is 2, so the two characters
    // "{}" are compared. Held to the size, first can't make substr throw on a text of blanks.
    size_t first = std::min(jsonData.find_first_not_of(blanks), jsonData.size());
    return jsonData.empty() || jsonData.substr(first, jsonData.find_last_not_of(blanks) + 1 - first) == "{}";
}

void HttpRequestHelper::AttachJsonData(HttpRequest& request, std::string_view jsonData) {
    if (!IsJsonDataEmpty(jsonData)) request.SetUpload(std::string(jsonData), "application/json");
}

Ref<TextureRequest> HttpRequestHelper::GetTexture(const std::string& url, ReadableCopy readableCopy) {
    return New<TextureRequest>(url, readableCopy);
}

std::string HttpRequestHelper::Unescaped(std::string_view text) {
    std::string plain;
    for (size_t i = 0; i < text.size(); i++) {
        unsigned char code = 0;
        if (text[i] == '+') {
            // Both characters must be hexadecimal digits: "%41" becomes "A", while "%4g" and a "%"
            // at the end stay as they are.
            plain += ' ';
        } else if (text[i] == '%' && i + 2 < text.size() &&
                   std::from_chars(&text[i + 1], &text[i + 1] + 2, code, 16).ptr == &text[i + 1] + 2) {
            plain += static_cast<char>(code);
            i += 2;
        } else {
            plain += text[i];
        }
    }
    return ToUtf8(ToCharacters(plain)); // an address can name any bytes
}

bool HttpRequestHelper::IsWebPage(std::string_view answer) {
    constexpr std::string_view blanks = " \t\r\n\xef\xbb\xbf";
    auto skip = [&](size_t end) { answer.remove_prefix(std::min(end, answer.size())); };
    auto beginsWith = [&](std::string_view begin) { return EqualsIgnoringCase(answer.substr(0, begin.size()), begin); };
    skip(answer.find_first_not_of(blanks));
    while (answer.starts_with("<?") || answer.starts_with("<!--")) {
        std::string_view end = answer[1] == '?' ? "?>" : "-->";
        size_t at = answer.find(end);
        // Without its closing mark the rest is dropped, and the empty text left over is no page.
        skip(at == answer.npos ? at : answer.find_first_not_of(blanks, at + end.size()));
    }
    return beginsWith("<!doctype html") || beginsWith("<html");
}

bool HttpRequestHelper::TryGetUrlParams(std::string_view url, std::map<std::string, std::string>& parameters) {
    if (url.empty()) throw ArgumentNullException("url");
    parameters.clear();
    for (size_t start = url.find('?'); start != url.npos;) {
        size_t end = url.find_first_of("?&", ++start);
        std::string_view piece = url.substr(start, end - start);
        start = end;
        if (piece.empty()) continue;
        std::string_view name = piece.substr(0, piece.find('='));
        // A piece without "=" gets an empty value: for "b" the start is held to 1, the end of the
        // piece.
        std::string_view value = piece.substr(std::min(name.size() + 1, piece.size()));
        // Names are compared unescaped, so "a+b" and "a%20b" clash. The parameters read before the
        // error stay in the map.
        if (!parameters.emplace(Unescaped(name), Unescaped(value.substr(0, value.find('=')))).second)
            throw ArgumentException("The parameter " + Unescaped(name) + " stands twice in the address.");
    }
    return !parameters.empty();
}

}
