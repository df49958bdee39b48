/*
 * Walks the tree from the root down, each element writing its children through the same operator,
 * and passes texts and attribute values through TranscodeString, while names go out as they are.
 */
#include "report/xml/zol-ilvo-writer.h"

#include <ostream>

namespace IlvoInternal {

std::ostream& operator<<(std::ostream& stream, const cDOM_Document& document) {
    stream << document.GetDocumentTyp() << '\n';
    if (document.GetRootNode())
        stream << *document.GetRootNode();
    return stream << std::flush;
}

std::ostream& operator<<(std::ostream& stream, const cDOM_Node& node) {
    stream << '<' << node.GetNodeName();
    for (const auto& [name, value] : node.GetAttributeList())
        stream << ' ' << name << "=\"" << TranscodeString(value) << '"';
    if (node.GetNodeList().empty() && node.GetData().empty())
        return stream << "/>\n";
    stream << '>';
    // Children decide the form: a text is written only for an element that has none.
    if (node.GetNodeList().empty())
        stream << TranscodeString(node.GetData());
    else
        stream << '\n';
    for (const auto& child : node.GetNodeList())
        stream << *child;
    return stream << "</" << node.GetNodeName() << ">\n";
}

std::string TranscodeString(const std::string& text) {
    std::string result;
    // Each character is looked at once, so the '&' of a reference just made is not replaced again:
    // "a<b" gives "a&lt;b".
    for (const char c : text) {
        switch (c) {
            case '&':
                result += "&amp;";
                break;
            case '<':
                result += "&lt;";
                break;
            case '>':
                result += "&gt;";
                break;
            case '"':
                result += "&quot;";
                break;
            default:
                result += c;
        }
    }
    return result;
}

}  // namespace IlvoInternal
