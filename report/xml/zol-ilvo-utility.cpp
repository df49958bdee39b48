// Reading: the cursor and its way through a document.
#include <utility>

#include "report/xml/zol-ilvo-parser.h"
#include "report/xml/zol-ilvo.h"

namespace Ilvo {

using IlvoInternal::cDOM_Document;
using IlvoInternal::cDOM_Node;

// The copy takes over the position and the way back, but not the document. A document that this
// utility owned is freed here, so the source must not stand in it.
cXML_Utility& cXML_Utility::operator=(const cXML_Utility& other) {
    const cXML_UtilityData& data =
        other.Data("cXML_Utility::operator= : operator failed to copy an empty class!");
    // A copy holds no document, so assigning a utility to itself would free its own one and leave
    // m_pRootNode pointing into it.
    if (this != &other)
        m_Data = cXML_UtilityData(data);
    return *this;
}

// Two empty utilities are equal, and so are two that stand on no element. An empty one and one
// that is not empty differ.
bool cXML_Utility::operator==(const cXML_Utility& other) const {
    if (!m_Data || !other.m_Data)
        return !m_Data && !other.m_Data;
    const cDOM_Node* const left = m_Data->m_pRootNode;
    const cDOM_Node* const right = other.m_Data->m_pRootNode;
    return left && right ? *left == *right : left == right;
}

bool cXML_Utility::Parse(const std::string& fileName, bool) {
    return ParseWith(fileName, IlvoInternal::READ_FILE);
}

bool cXML_Utility::ParseString(const std::string& text, bool) {
    return ParseWith(text, IlvoInternal::READ_TEXT);
}

bool cXML_Utility::ParseString(std::string&& text) {
    return ParseWith(std::move(text), IlvoInternal::READ_TEXT);
}

bool cXML_Utility::ParseStream(std::istream&, bool) {
    return false;
}

bool cXML_Utility::ParseWith(std::string text, IlvoInternal::ScannerMode mode) {
    if (!m_Data || m_Data->m_Mode != READ)
        return false;
    auto document = std::make_unique<cDOM_Document>();
    IlvoInternal::cParser().Parse(std::move(text), *document, mode);
    if (!document->GetRootNode())
        throw cTextException("cXML_Utility::Parse(): File is empty!");
    // Only now: what cannot be parsed leaves the utility as it was.
    Init(READ);
    // Init has freed the previous document, so whatever pointed into it is invalid from here on.
    // The root must be fetched before the move empties the local pointer; it stays valid, because
    // only the ownership changes hands.
    m_Data->m_pRootNode = document->GetRootNode();
    m_Data->m_pDocument = std::move(document);
    return true;
}

bool cXML_Utility::ActivateNode(const std::string& name) {
    cDOM_Node* const current = m_Data ? m_Data->m_pRootNode : nullptr;
    cDOM_Node* const child = current ? current->GetNodeByName(name) : nullptr;
    if (!child)
        return false;
    // Reached only with a child at hand, so a failed step changes neither the position nor the way
    // back. Each step down adds one entry, and DeactivateNode takes the last one off again.
    m_Data->m_Activated.push_back(current);
    m_Data->m_pRootNode = child;
    return true;
}

bool cXML_Utility::DeactivateNode() {
    if (!m_Data || m_Data->m_Activated.empty())
        return false;
    m_Data->m_pRootNode = m_Data->m_Activated.back();
    m_Data->m_Activated.pop_back();
    return true;
}

cXML_Utility cXML_Utility::GetNodeByName(const std::string& name) const {
    const cXML_UtilityData& data =
        Data("cXML_Utility::GetNodeByName(): cannot read a node from empty class!");
    cDOM_Node* const child = data.m_pRootNode ? data.m_pRootNode->GetNodeByName(name) : nullptr;
    // The result borrows the document. Its way back has a single step, to this element, however
    // deep the utility stands. That step is there even when no child was found, so DeactivateNode
    // leads back from a failed search.
    cXML_UtilityData result(child, data);
    result.m_Activated.push_back(data.m_pRootNode);
    return cXML_Utility(std::move(result));
}

// Unlike the methods that take a default, this one throws when the utility stands on no element,
// as after a GetNodeByName without a match.
std::string cXML_Utility::GetNodeName() const {
    return Node("cXML_Utility::GetNodeName(): cannot read from empty class!").GetNodeName();
}

std::vector<cXML_Utility> cXML_Utility::getAllChildNodes() const {
    const auto& children =
        Node("cXML_Utility::getAllChildNodes(): cannot read from empty class!").GetNodeList();
    std::vector<cXML_Utility> result;
    result.reserve(children.size());
    // Each view starts with an empty way back, so DeactivateNode cannot lead from it to this
    // element.
    for (const auto& child : children)
        result.emplace_back(cXML_UtilityData(child.get()));
    return result;
}

bool cXML_Utility::ReadNodeData(std::string& text, const std::string& defaultText) const {
    const cDOM_Node* const node =
        Data("cXML_Utility::ReadNodeData(): cannot read from empty class!").m_pRootNode;
    // An element whose text is empty still counts as read: the text becomes empty instead of the
    // default, and the result is true.
    text = node ? node->GetData() : defaultText;
    return node != nullptr;
}

bool cXML_Utility::ReadNodeDataFrom(const std::string& childName, std::string& text,
                                    const std::string& defaultText) const {
    const cDOM_Node* const node =
        Data("cXML_Utility::ReadNodeData(): cannot read from empty class!").m_pRootNode;
    const cDOM_Node* const child = node ? node->GetNodeByName(childName) : nullptr;
    text = child ? child->GetData() : defaultText;
    return child != nullptr;
}

bool cXML_Utility::ReadNodeAttribute(const std::string& name, std::string& value,
                                     const std::string& defaultValue) const {
    const cDOM_Node* const node =
        Data("cXML_Utility::ReadNodeAttribute(): cannot read from empty class!").m_pRootNode;
    const bool isThere = node && node->GetNamedAttributeValue(name, value);
    // Sets the default whatever the lookup left in the value.
    if (!isThere)
        value = defaultValue;
    return isThere;
}

const cXML_UtilityData& cXML_Utility::Data(const char* otherwise) const {
    if (!m_Data)
        throw cTextException("%s", otherwise);
    return *m_Data;
}

// Data runs first, so m_Data holds something when it is dereferenced at the end; both failures
// raise the same text. A const utility still gives a changeable element, since const covers the
// cursor and not the document.
cDOM_Node& cXML_Utility::Node(const char* otherwise) const {
    if (!Data(otherwise).m_pRootNode)
        throw cTextException("%s", otherwise);
    return *m_Data->m_pRootNode;
}

bool ReadNodeData(const cXML_Utility& node, std::string& text, const std::string& defaultText) {
    return node.ReadNodeData(text, defaultText);
}

bool ReadNodeData(const cXML_Utility& node, const std::string& childName, std::string& text,
                  const std::string& defaultText) {
    return node.ReadNodeDataFrom(childName, text, defaultText);
}

bool ReadNodeAttribute(const cXML_Utility& node, const std::string& name, std::string& value,
                       const std::string& defaultValue) {
    return node.ReadNodeAttribute(name, value, defaultValue);
}

}  // namespace Ilvo
