/*
 * Shows a document to a visitor as one flat run of elements and texts, and blanks out single
 * broken elements in a text. The reading parses everything with pugixml first and then walks the
 * tree depth first. The repair works on the raw text instead and parses each candidate by itself,
 * so its result can go to the reader afterwards.
 */
#include "engine/records/XmlNodes.h"

#include <pugixml.hpp>

#include "engine/log/Console.h"
#include "engine/records/XmlConverter.h"

namespace merivo {

// Parents come before their children. Behind the last node the climb ends in a null node, whose
// sibling is null too, and that ends the walk.
static pugi::xml_node Next(pugi::xml_node node) {
    if (auto child = node.first_child()) return child;
    while (node && !node.next_sibling()) node = node.parent();
    return node.next_sibling();
}

std::string WithoutBrokenElements(std::string xml, std::string_view element) {
    const std::string start = "<" + std::string(element), end = "</" + std::string(element) + ">";
    // Skips longer names that begin alike: a search for "Item" passes over "Items", as a letter
    // follows the match.
    auto next = [&](size_t at) {
        do at = xml.find(start, at + 1);
        while (at != xml.npos && std::isalnum(static_cast<unsigned char>(xml.c_str()[at + start.size()])));
        return at;
    };
    for (size_t at = next(0), following; at != xml.npos; at = following) {
        following = next(at);
        size_t close = xml.find(end, at);
        bool isClosed = close != xml.npos && close < following;
        // An end tag behind the next start belongs to a later element, so an unclosed one is cut
        // off at that start.
        size_t last = isClosed ? close + end.size() : following;
        if (last == xml.npos) last = xml.rfind("</"); // it has nothing behind it but the end of the list
        if (last == xml.npos || last < at) last = xml.size();
        auto piece = std::span(xml).subspan(at, last - at);
        auto result = pugi::xml_document().load_buffer(piece.data(), piece.size());
        if (result && isClosed) continue;
        std::string_view tag = std::string_view(xml).substr(at, xml.find('>', at) + 1 - at);
        Console::Error(std::string(tag) + " in line " +
                       std::to_string(std::ranges::count(xml.substr(0, at), '\n') + 1) +
                       " is left out: " + (isClosed ? result.description() : "It has no end."));
        std::ranges::replace_if(piece, [](char c) { return c != '\n'; }, ' '); // lines keep their numbers
    }
    return xml;
}

void ReadXmlNodes(std::string_view xml, const std::function<void(const XmlNode&)>& visit) {
    xml.remove_prefix(std::min(xml.find('<'), xml.size()));
    pugi::xml_document document;
    // Embedding puts the first text of an element into its own value. A text behind a child
    // element stays a node of its own, which the loop shows without a name.
    constexpr unsigned options = pugi::parse_default | pugi::parse_embed_pcdata;
    auto result = document.load_buffer(xml.data(), xml.size(), options, pugi::encoding_utf8);
    if (!result) {
        auto line = std::ranges::count(xml.substr(0, std::max<ptrdiff_t>(result.offset, 0)), '\n') + 1;
        throw XmlException("XML line " + std::to_string(line) + ": " + result.description());
    }
    for (auto node = document.first_child(); node; node = Next(node)) {
        if (node.type() == pugi::node_element) visit({node.name(), node.first_attribute().value(), node.value()});
        if (node.type() == pugi::node_pcdata) visit({{}, {}, node.value()});
    }
}

}
