#include "report/xml/zol-ilvo-document.h"

#include <algorithm>
#include <utility>

#include "report/xml/zol-ilvo-exception.h"

namespace IlvoInternal {

const cDOM_Node::NodeList& cDOM_Node::GetNodeList() const {
    if (!std::exchange(m_IsSorted, true))
        std::stable_sort(
            m_Children.begin(), m_Children.end(),
            [](const auto& left, const auto& right) { return left->m_Name < right->m_Name; });
    return m_Children;
}

cDOM_Node& cDOM_Node::LinkNode(std::unique_ptr<cDOM_Node> child) {
    if (!m_Data.empty())
        throw cTextException("Node has Data!");
    if (!m_Children.empty() && child->m_Name < m_Children.back()->m_Name)
        m_IsSorted = false;
    return *m_Children.emplace_back(std::move(child));
}

cDOM_Node& cDOM_Node::CreateNewNode(const std::string& name) {
    if (name.empty())
        throw cTextException("cDOM_Node::CreateNewNode(): Need an real Nodename\n");
    return LinkNode(std::make_unique<cDOM_Node>(name));
}

cDOM_Node* cDOM_Node::GetNodeByName(const std::string& name) const {
    return GetNodeAt(FindPosition(name), name);
}

std::size_t cDOM_Node::FindPosition(const std::string& name) const {
    const NodeList& children = GetNodeList();
    return std::lower_bound(
               children.begin(), children.end(), name,
               [](const auto& child, const auto& name) { return child->m_Name < name; }) -
           children.begin();
}

cDOM_Node* cDOM_Node::GetNodeAt(std::size_t position, const std::string& name) const {
    const NodeList& children = GetNodeList();
    const bool isThere = position < children.size() && children[position]->m_Name == name;
    return isThere ? children[position].get() : nullptr;
}

void cDOM_Node::CreateNodeAttribute(const std::string& name, const std::string& data) {
    if (!m_Attributes.try_emplace(name, data).second)
        throw cTextException("Cannot create same Attribute!");
}

bool cDOM_Node::GetNamedAttributeValue(const std::string& name, std::string& value) const {
    const auto attribute = m_Attributes.find(name);
    const bool isThere = attribute != m_Attributes.end();
    value = isThere ? attribute->second : "";
    return isThere;
}

}  // namespace IlvoInternal
