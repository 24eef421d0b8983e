#include "engine/records/XmlNodes.h"

#include <pugixml.hpp>

#include "engine/records/XmlConverter.h"

namespace merivo {

namespace {

struct Walker : pugi::xml_tree_walker {
    explicit Walker(const std::function<void(const XmlNode&)>& visit) : visit(visit) {}
    bool for_each(pugi::xml_node& node) override {
        if (node.type() == pugi::node_element) visit({node.name(), node.first_attribute().value(), {}});
        if (node.type() == pugi::node_pcdata) visit({{}, {}, node.value()});
        return true;
    }
    const std::function<void(const XmlNode&)>& visit;
};

}

void ReadXmlNodes(std::string_view xml, const std::function<void(const XmlNode&)>& visit) {
    xml.remove_prefix(std::min(xml.find('<'), xml.size()));
    pugi::xml_document document;
    auto result = document.load_buffer(xml.data(), xml.size(), pugi::parse_default, pugi::encoding_utf8);
    if (!result) {
        auto line = std::ranges::count(xml.substr(0, std::max<ptrdiff_t>(result.offset, 0)), '\n') + 1;
        throw XmlException("XML line " + std::to_string(line) + ": " + result.description());
    }
    Walker walker(visit);
    document.traverse(walker);
}

}
