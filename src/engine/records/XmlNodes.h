#pragma once

#include <functional>
#include <string_view>

namespace merivo {

/// The start of an element with the text up to the next tag, or a text behind the end of one.
struct XmlNode {
    std::string_view element; ///< empty for the latter
    std::string_view firstAttribute;
    std::string_view text;
};

/// For documents whose element names are no names of fields: shows every node in the order of the document, without
/// blank texts and marked sections. What stands before the first "<" is ignored. Throws an XmlException, before the
/// first call, when the text is no XML. What the nodes hold lasts until the last call has returned.
void ReadXmlNodes(std::string_view xml, const std::function<void(const XmlNode&)>& visit);

/// For a document that is no XML: blanks out the elements of this name that aren't any by themselves, and logs them. So
/// a broken tag costs one of them, and not all.
std::string WithoutBrokenElements(std::string xml, std::string_view element);

}
