// The document tree of the XML library. Users of the library work with Ilvo::cXML_Utility, which
// stands on it.
//
// An element has either a text or children. Children and attributes are sorted by name, byte by
// byte; children of the same name keep their order.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

namespace IlvoInternal {

class cDOM_Node {
public:
    using NodeList = std::vector<std::unique_ptr<cDOM_Node>>;
    // From the name to the value.
    using AttributeList = std::map<std::string, std::string>;

    explicit cDOM_Node(const std::string& name) : m_Name(name) {}

    const std::string& GetNodeName() const { return m_Name; }
    const std::string& GetData() const { return m_Data; }
    void SetData(const std::string& data) { m_Data = data; }
    const NodeList& GetNodeList() const;
    const AttributeList& GetAttributeList() const { return m_Attributes; }

    // An element with a text refuses children.
    cDOM_Node& LinkNode(std::unique_ptr<cDOM_Node> child);
    cDOM_Node& CreateNewNode(const std::string& name);
    // The first child of that name, or null.
    cDOM_Node* GetNodeByName(const std::string& name) const;
    // Where the children of that name begin in the list, if there are any.
    std::size_t FindPosition(const std::string& name) const;
    // The child at a position of the list, or null when it is none of that name.
    cDOM_Node* GetNodeAt(std::size_t position, const std::string& name) const;

    // A second attribute of the same name is refused.
    void CreateNodeAttribute(const std::string& name, const std::string& data);
    // The value is empty when there is no such attribute.
    bool GetNamedAttributeValue(const std::string& name, std::string& value) const;

    // Nodes are equal when their names are.
    bool operator==(const cDOM_Node& other) const { return m_Name == other.m_Name; }
    bool operator!=(const cDOM_Node& other) const { return m_Name != other.m_Name; }

private:
    const std::string m_Name;
    std::string m_Data;
    // Sorted when somebody looks at them.
    mutable NodeList m_Children;
    mutable bool m_IsSorted = true;
    AttributeList m_Attributes;
};

class cDOM_Document {
public:
    // Replaces the root.
    cDOM_Node& CreateRootNode(const std::string& name) {
        m_pDOM_RootNode = std::make_unique<cDOM_Node>(name);
        return *m_pDOM_RootNode;
    }
    // Null until a root is created.
    cDOM_Node* GetRootNode() const { return m_pDOM_RootNode.get(); }

    // The declaration. A parsed document has this one too, whatever stood in its text.
    const std::string& GetDocumentTyp() const { return m_DocumentTyp; }
    void SetDocumentTyp(const std::string& text) { m_DocumentTyp = text; }

private:
    std::string m_DocumentTyp = "<?xml version='1.0' encoding='ISO-8859-1' ?>";
    std::unique_ptr<cDOM_Node> m_pDOM_RootNode;
};

}  // namespace IlvoInternal
