#pragma once

#include "engine/types/TypeBuilder.h"

namespace merivo {

/// A piece of an article. Texts may have tags, such as <b>.
class WikiElement : public Shared {
    TYPE(WikiElement, Shared)
};

struct WikiElementTitle final : WikiElement {
    TYPE(WikiElementTitle, WikiElement)
public:
    explicit WikiElementTitle(std::string text) : text(std::move(text)) {}
    std::string text;
};

struct WikiElementSubTitle final : WikiElement {
    TYPE(WikiElementSubTitle, WikiElement)
public:
    explicit WikiElementSubTitle(std::string text) : text(std::move(text)) {}
    std::string text;
};

struct WikiElementText final : WikiElement {
    TYPE(WikiElementText, WikiElement)
public:
    explicit WikiElementText(std::string text) : text(std::move(text)) {}
    std::string text;
};

enum class MediaAlignment { Stretch = 0, Center = 1, Left = 2, Right = 3 };

struct WikiElementImage final : WikiElement {
    TYPE(WikiElementImage, WikiElement)
public:
    std::string imageName, imageText;
    MediaAlignment alignment = MediaAlignment::Stretch;
};

struct WikiElementVideo final : WikiElement {
    TYPE(WikiElementVideo, WikiElement)
public:
    std::string videoName, videoText;
};

struct WikiElementLink final : WikiElement {
    TYPE(WikiElementLink, WikiElement)
public:
    std::string url, text;
};

using WikiElements = std::vector<Ref<WikiElement>>;

/// Whether a text begins with an element rather than with words.
bool IsWikiMarkup(std::string_view text);
/// What is read of a text with elements and tags.
std::string WithoutTags(std::string_view markup);
/// Adds the elements to the list. Throws when the markup is broken, with those before the fault in the list.
void ParseWikiMarkup(std::string_view markup, WikiElements& list);
/// **Words** between two pairs of stars in one line get a <b>.
std::string ConvertBold(std::string_view text);

}
