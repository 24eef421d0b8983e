#pragma once

#include <map>

#include "engine/http/TextureRequest.h"

namespace merivo {

/// Builds the common requests. None is started.
class HttpRequestHelper {
public:
    static Ref<HttpRequest> Get(const std::string& url);
    static Ref<HttpRequest> Post(const std::string& url, std::string_view jsonData);
    /// An empty text and "{}" are no data.
    static void AttachJsonData(HttpRequest& request, std::string_view jsonData);
    static Ref<TextureRequest> GetTexture(const std::string& url, ReadableCopy readableCopy);

    /// A hotel's network answers every question with its own page.
    static bool IsWebPage(std::string_view answer);

    static std::string Unescaped(std::string_view text);
    /// The unescaped parameters behind the first "?". False when there is none; a name that stands twice is an error.
    /// `UrlUtility` reads addresses that are not escaped.
    static bool TryGetUrlParams(std::string_view url, std::map<std::string, std::string>& parameters);
};

}
