#include "engine/records/XmlNodes.h"

#include <pugixml.hpp>

#include "engine/records/XmlConverter.h"

namespace merivo {

static pugi::xml_node Next(pugi::xml_node node) {
    if (auto child = node.first_child()) return child;
    while (node && !node.next_sibling()) node = node.parent();
    return node.next_sibling();
}

void ReadXmlNodes(std::string_view xml, const std::function<void(const XmlNode&)>& visit) {
    xml.remove_prefix(std::min(xml.find('<'), xml.size()));
    pugi::xml_document document;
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
