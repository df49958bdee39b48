#include "report/xml/zol-ilvo-document.h"

#include <utility>

#include "report/xml/zol-ilvo-exception.h"

namespace IlvoInternal {

cDOM_Node& cDOM_Node::LinkNode(std::unique_ptr<cDOM_Node> child) {
    if (!m_Data.empty())
        throw cTextException("Node has Data!");
    // Mostly the child belongs at the end. The map finds the right place also when it does not.
    return *m_Children.emplace_hint(m_Children.end(), child->m_Name, std::move(child))->second;
}

cDOM_Node& cDOM_Node::CreateNewNode(const std::string& name) {
    if (name.empty())
        throw cTextException("cDOM_Node::CreateNewNode(): Need an real Nodename\n");
    return LinkNode(std::make_unique<cDOM_Node>(name));
}

cDOM_Node* cDOM_Node::GetNodeByName(const std::string& name) const {
    const auto first = m_Children.lower_bound(name);
    return first != m_Children.end() && first->first == name ? first->second.get() : nullptr;
}

const cDOM_Attribute& cDOM_Node::CreateNodeAttribute(const std::string& name,
                                                     const std::string& data) {
    const auto [attribute, isNew] = m_Attributes.try_emplace(name, name, data);
    if (!isNew)
        throw cTextException("Cannot create same Attribute!");
    return attribute->second;
}

bool cDOM_Node::GetNamedAttributeValue(const std::string& name, std::string& value) const {
    const auto attribute = m_Attributes.find(name);
    const bool isThere = attribute != m_Attributes.end();
    value = isThere ? attribute->second.GetAttributeData() : "";
    return isThere;
}

cDOM_Node& cDOM_Document::CreateRootNode() {
    m_pDOM_RootNode = std::make_unique<cDOM_Node>();
    return *m_pDOM_RootNode;
}

}  // namespace IlvoInternal
