#pragma once

#include <functional>
#include <string_view>

namespace merivo {

/// The start of an element, or a piece of text between two tags.
struct XmlNode {
    std::string_view element; ///< empty for text
    std::string_view firstAttribute;
    std::string_view text;
};

/// For documents whose element names are no names of fields: shows every node in the order of the document, without
/// blank texts and marked sections. What stands before the first "<" is ignored. Throws an XmlException, before the
/// first call, when the text is no XML.
void ReadXmlNodes(std::string_view xml, const std::function<void(const XmlNode&)>& visit);

}
