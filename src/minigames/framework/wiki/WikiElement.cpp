/*
 * Reads the markup of articles into elements. ParseWikiMarkup wraps the markup into one document,
 * lets pugixml parse it and hands each top element to ReadElement, which picks the type by the
 * tag's name. InnerXml keeps nested tags for texts that are shown with formatting, while InnerText
 * flattens captions to plain characters. IsWikiMarkup and WithoutTags work on the raw string and
 * need no parsing.
 */
#include "minigames/framework/wiki/WikiElement.h"

#include <pugixml.hpp>

#include "engine/records/XmlConverter.h"
#include "foundation/extensions/Strings.h"

namespace merivo {

// Only the very start counts: a leading blank or a "<b>" makes it plain text. Names are compared
// as prefixes, which lets attributes follow.
bool IsWikiMarkup(std::string_view text) {
    static constexpr std::string_view knownTags[]{"Title", "SubTitle", "Text", "Image", "Video", "Link"};
    return text.starts_with('<') &&
           std::ranges::any_of(knownTags, [&](auto tag) { return text.substr(1).starts_with(tag); });
}

std::string WithoutTags(std::string_view markup) {
    std::string text;
    bool isTag = false;
    // A tag runs from "<" to the next ">", so "<Text>Ice</Text>" leaves "Ice". A ">" outside of a
    // tag is kept, and a "<" that is never closed swallows the rest.
    for (char c : markup) {
        if (c == '<') isTag = true;
        if (!isTag) text += c;
        else if (c == '>') isTag = false;
    }
    return text;
}

// "a **b** c" becomes "a <b>b</b> c". Each round shortens the text by at least one character, so
// the loop ends, and a mark without a partner is copied as it is.
std::string ConvertBold(std::string_view text) {
    constexpr std::string_view mark = "**";
    std::string result;
    while (true) {
        size_t start = text.find(mark);
        size_t end = start == text.npos ? text.npos : text.find(mark, start + mark.size());
        if (end == text.npos) return result.append(text);
        auto words = text.substr(start + mark.size(), end - start - mark.size());
        // With "**", a line break and "**x**", the first pair spans two lines. One star is passed
        // on and the search starts again, so that "x" still becomes bold.
        if (words.find('\n') != words.npos) {
            result.append(text.substr(0, start + 1)); // a later star may begin it
            text.remove_prefix(start + 1);
            continue;
        }
        result.append(text.substr(0, start)).append("<b>").append(words).append("</b>");
        text.remove_prefix(end + mark.size());
    }
}

/// An ampersand stands for itself, even where it looks like the start of a character's name.
static std::string ToDocument(std::string_view markup) {
    // XML allows a single root only, while the markup of an article is a row of elements.
    std::string document = "<Article>";
    for (char c : markup) c == '&' ? document += "&amp;" : document += c;
    return document + "</Article>";
}

static std::string InnerXml(pugi::xml_node element) {
    struct Text : pugi::xml_writer {
        void write(const void* data, size_t size) override { text.append(static_cast<const char*>(data), size); }
        std::string text;
    } writer;
    // Prints the children without the element's own tag, and raw, so that no indentation gets into
    // the text. Printing escapes characters: a ">" comes out as "&gt;", which whoever shows the
    // text has to turn back.
    for (auto child : element) child.print(writer, "", pugi::format_raw);
    return std::move(writer.text);
}

static std::string InnerText(pugi::xml_node element) {
    struct Walker : pugi::xml_tree_walker {
        bool for_each(pugi::xml_node& node) override {
            // Nodes of elements have an empty value, so only the text within them adds up: "Ice
            // <b>cold</b>" gives "Ice cold", without escapes.
            text += node.value();
            return true;
        }
        std::string text;
    } walker;
    element.traverse(walker);
    return std::move(walker.text);
}

// A missing attribute arrives as an empty name and, like an unknown one, means Stretch.
static MediaAlignment AlignmentFrom(std::string_view name) {
    const std::string lower = ToLower(name);
    return lower == "center"  ? MediaAlignment::Center
           : lower == "left"  ? MediaAlignment::Left
           : lower == "right" ? MediaAlignment::Right
                              : MediaAlignment::Stretch;
}

static Ref<WikiElement> ReadElement(pugi::xml_node node) {
    const std::string_view name = node.name();
    // Turns a missing attribute into an exception, where pugixml itself would give an empty value.
    auto attribute = [&](pugi::xml_attribute found) -> std::string {
        if (!found) throw XmlException("<" + std::string(name) + "> has no attributes.");
        return found.value();
    };
    if (name == "Title") return New<WikiElementTitle>(InnerXml(node));
    if (name == "SubTitle") return New<WikiElementSubTitle>(InnerXml(node));
    if (name == "Text") return New<WikiElementText>(ConvertBold(InnerXml(node)));
    if (name == "Image") {
        auto image = New<WikiElementImage>();
        image->imageName = node.attribute("name").value();
        image->imageText = InnerText(node);
        image->alignment = AlignmentFrom(node.attribute("alignment").value());
        return image;
    }
    if (name == "Video") {
        auto video = New<WikiElementVideo>();
        video->videoName = attribute(node.first_attribute());
        video->videoText = InnerText(node.child("VideoText"));
        return video;
    }
    if (name == "Link") {
        auto link = New<WikiElementLink>();
        // Attributes are taken by position and not by name: the first is the address, the last the
        // text. With a single attribute both are the same.
        link->url = attribute(node.first_attribute());
        link->text = attribute(node.last_attribute());
        return link;
    }
    // Unknown elements give null, which the caller skips, so they don't spoil the article.
    return {};
}

void ParseWikiMarkup(std::string_view markup, WikiElements& list) {
    pugi::xml_document document;
    const std::string text = ToDocument(markup);
    // Keeps text nodes of blanks only, or the space between two bold words would be lost. Broken
    // syntax throws before the list has changed, while a missing attribute throws between
    // elements.
    if (auto result = document.load_buffer(text.data(), text.size(), pugi::parse_default | pugi::parse_ws_pcdata,
                                           pugi::encoding_utf8);
        !result)
        throw XmlException(result.description());
    for (auto node : document.document_element().children())
        if (node.type() == pugi::node_element)
            if (auto element = ReadElement(node)) list.push_back(element);
}

}
